#pragma once

#include <QStringList>

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class QWidget;

enum class EFileDialog {
    Open, // a file that exists
    OpenSeveral,
    Save, // asks before a file is overwritten
};

// The file dialog of every open, save, import and export.
class CSafeFileDialog {
  public:
    // The filter is a numbered text like "Spectra (*.wyv)|*.wyv|All files|*.*||". The extension, in any of the forms
    // "wyv", ".wyv" and "*.wyv", is added to a name typed without one. The file may have a folder, where the dialog
    // then starts; a name that cannot stand is left out.
    CSafeFileDialog(EFileDialog kind, std::string_view defaultExtension, std::filesystem::path file,
                    std::string_view filter, QWidget* parent);

    void SetTitle(std::string_view title) { m_title = title; }
    void SetFolder(const std::filesystem::path& folder) { m_folder = folder; }
    void SetFilterIndex(int index) { m_filterIndex = index; } // from 1
    int GetFilterIndex() const { return m_filterIndex; }

    int DoModal(); // IDOK or IDCANCEL

    std::filesystem::path GetPathName() const { return m_paths.empty() ? std::filesystem::path() : m_paths.front(); }
    const std::vector<std::filesystem::path>& GetPathNames() const { return m_paths; }

  private:
    EFileDialog m_kind;
    std::string m_extension;
    std::filesystem::path m_file;
    std::string m_filter;
    QWidget* m_parent;
    std::string m_title;
    std::filesystem::path m_folder;
    int m_filterIndex = 1;
    std::vector<std::filesystem::path> m_paths;
};

// The folder that the user chooses, beginning with the given one; none when cancelled.
std::optional<std::filesystem::path> BrowseForFolder(QWidget* owner, const std::filesystem::path& folder,
                                                     std::string_view title);

// The pairs of a numbered filter text as Qt has them.
QStringList NameFilters(std::string_view filter);
