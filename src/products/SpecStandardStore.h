#pragma once

#include "platform/Questions.h"
#include "products/SpecStandard.h"

#include <filesystem>
#include <string_view>
#include <vector>

struct TSpecStandardEntry {
    TSpecStandard standard;
    std::filesystem::path filePath; // empty: never saved
    bool readOnly = false;          // cannot be changed, renamed or deleted
    bool modified = true;           // written by the next save
};

// The specification standards of the installation, one file each in a folder. Files change only when the store is
// saved; a copy of the store, put back, undoes everything before that.
class CSpecStandardStore {
  public:
    explicit CSpecStandardStore(std::filesystem::path folder) : m_folder(std::move(folder)) {}

    // A file that cannot be read is left alone, with a message.
    void LoadStandardsFolder(CQuestions& questions);
    // What fails is told, keeps its old file and is tried again by the next save.
    void SaveStandardsFolder(CQuestions& questions);

    const std::vector<TSpecStandardEntry>& Entries() const { return m_entries; }
    void SortByTitle();
    // Titles are compared without regard to case; -1 when there is none.
    int FindByTitle(std::string_view title) const;

    // A new standard with a title of its own; its index.
    int AddStandard();
    TStatus DeleteStandard(int index);
    TStatus RenameStandard(int index, std::string_view title);
    TStatus ReplaceStandard(int index, const TSpecStandard& standard);

    // Every product remembers by title which standard its reports use; an empty title, -1 and null when there is none.
    std::string GetReportStandardTitle(const CPropertyStore& productSettings) const;
    int GetReportStandardIndex(const CPropertyStore& productSettings) const;
    const TSpecStandard* GetReportStandard(const CPropertyStore& productSettings) const;
    static void SelectReportStandard(std::string_view title, CPropertyStore& productSettings);

  private:
    bool HasIndex(int index) const { return index >= 0 && index < static_cast<int>(m_entries.size()); }
    std::filesystem::path MakeStandardFilePath(const TSpecStandardEntry& entry) const;
    TStatus SaveEntry(TSpecStandardEntry& entry);

    std::filesystem::path m_folder;
    std::vector<TSpecStandardEntry> m_entries;
    std::vector<std::filesystem::path> m_pendingDeletions;
};
