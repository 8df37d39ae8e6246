#pragma once

#include "platform/Files.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// Text files with lines that end in CR LF; a lone CR or LF belongs to its line. Texts are UTF-8 in memory.

// A whole text, read once and handed out line by line.
class CTextFileIn {
  public:
    // The next line without its end; none after the last.
    std::optional<std::string> ReadLine();
    // How many lines ReadLine would still give.
    int CountLines() const;
    const std::string& Text() const { return m_text; }

  protected:
    // Empty after a failure.
    TStatus Read(const std::filesystem::path& path, std::string (*decode)(std::string_view));

  private:
    friend TResult<CTextFileIn> OpenTextFile(const std::filesystem::path& path);

    std::string m_text;
    size_t m_position = 0;
};

// In the user's code page.
class CAnsiFileIn : public CTextFileIn {
  public:
    TStatus Open(const std::filesystem::path& path);
};

// UTF-16LE, with or without its mark.
class CUtf16LeFileIn : public CTextFileIn {
  public:
    TStatus Open(const std::filesystem::path& path);
};

// Opens a text file that may be in either encoding: UTF-16LE when it begins with the mark.
TResult<CTextFileIn> OpenTextFile(const std::filesystem::path& path);

// Replace a file by a text, whole or not at all: in UTF-16LE with its mark, or in the user's code page.
TStatus WriteUtf16LeFile(const std::filesystem::path& path, std::string_view text);
TStatus WriteAnsiFile(const std::filesystem::path& path, std::string_view text);
