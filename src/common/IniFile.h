#pragma once

#include "platform/Result.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// A file of "[section]" lines and "key=value" lines. Sections and keys are found without regard to case; of equal ones
// the first counts. What is not changed stays as it was, comments and the file's encoding too.
class CIniFile {
  public:
    // In UTF-16LE or UTF-8 with their marks, in valid UTF-8, or in the user's code page. Lines end at LF or CR LF.
    static TResult<CIniFile> Load(const std::filesystem::path& path);
    // The same, but a missing file gives an empty one.
    static TResult<CIniFile> LoadOrBegin(const std::filesystem::path& path);
    // Whole or not at all, with CR LF; a new file in the user's code page.
    TStatus Save(const std::filesystem::path& path) const;

    bool HasSection(std::string_view section) const;
    // Without outer blanks and a pair of quotes around it.
    std::optional<std::string> Find(std::string_view section, std::string_view key) const;
    // In the key's place, else at the end of its section, else in a new section at the end.
    void Set(std::string_view section, std::string_view key, std::string_view value);

  private:
    enum class EEncoding { Ansi, Utf8, MarkedUtf8, Utf16 };
    struct TPlace {
        size_t line;
        bool isKey; // else the key is missing and belongs before this line
    };
    std::optional<TPlace> Locate(std::string_view section, std::string_view key) const;

    std::vector<std::string> m_lines;
    EEncoding m_encoding = EEncoding::Ansi;
};
