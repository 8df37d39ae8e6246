#include "common/IniFile.h"

#include "common/TextFiles.h"
#include "platform/Text.h"

#include <algorithm>

TResult<CIniFile> CIniFile::Load(const std::filesystem::path& path) {
    const TResult<std::string> bytes = ReadWholeFile(path);
    if (!bytes)
        return bytes.Error();
    const std::string text = DecodeTextFile(*bytes);
    const bool isAscii = std::ranges::none_of(text, [](char byte) { return byte & 0x80; });
    CIniFile file;
    file.m_encoding = bytes->starts_with(UTF16_LE_MARK) ? EEncoding::Utf16
                      : bytes->starts_with(UTF8_MARK)   ? EEncoding::MarkedUtf8
                      : text == *bytes && !isAscii      ? EEncoding::Utf8
                                                        : EEncoding::Ansi;
    for (std::string_view rest = text; !rest.empty();)
        file.m_lines.emplace_back(TakeLine(rest));
    return file;
}

TResult<CIniFile> CIniFile::LoadOrBegin(const std::filesystem::path& path) {
    TResult<CIniFile> file = Load(path);
    return !file && file.Error().code == ERROR_FILE_MISSING ? CIniFile() : file;
}

TStatus CIniFile::Save(const std::filesystem::path& path) const {
    std::string text(m_encoding == EEncoding::MarkedUtf8 ? UTF8_MARK : "");
    for (const std::string& line : m_lines)
        text.append(line).append("\r\n");
    return m_encoding == EEncoding::Ansi    ? WriteAnsiFile(path, text)
           : m_encoding == EEncoding::Utf16 ? WriteUtf16LeFile(path, text)
                                            : ReplaceWholeFile(path, text);
}

static std::optional<std::string_view> SectionOf(std::string_view line) {
    line = TrimText(line);
    return line.starts_with('[') ? std::optional(TrimText(line.substr(1, line.find(']') - 1))) : std::nullopt;
}

std::optional<CIniFile::TPlace> CIniFile::Locate(std::string_view section, std::string_view key) const {
    const auto header = std::ranges::find_if(m_lines, [&](const std::string& line) {
        const std::optional<std::string_view> name = SectionOf(line);
        return name && EqualNoCase(*name, section);
    });
    if (header == m_lines.end())
        return std::nullopt;
    size_t end = header - m_lines.begin() + 1;
    for (size_t i = end; i < m_lines.size() && !SectionOf(m_lines[i]); ++i) {
        const std::string_view line = m_lines[i];
        const size_t sign = line.find('=');
        if (sign == line.npos)
            continue;
        if (EqualNoCase(TrimText(line.substr(0, sign)), key))
            return TPlace{i, true};
        end = i + 1;
    }
    return TPlace{end, false};
}

bool CIniFile::HasSection(std::string_view section) const {
    return Locate(section, {}).has_value();
}

std::optional<std::string> CIniFile::Find(std::string_view section, std::string_view key) const {
    const std::optional<TPlace> place = Locate(section, key);
    if (!place || !place->isKey)
        return std::nullopt;
    const std::string_view line = m_lines[place->line];
    const std::string_view value = TrimText(line.substr(line.find('=') + 1));
    const bool isQuoted = value.size() >= 2 && value.front() == value.back() && (value[0] == '"' || value[0] == '\'');
    return std::string(isQuoted ? value.substr(1, value.size() - 2) : value);
}

void CIniFile::Set(std::string_view section, std::string_view key, std::string_view value) {
    if (!HasSection(section))
        m_lines.push_back("[" + std::string(section) + "]");
    const TPlace place = *Locate(section, key);
    if (!place.isKey)
        m_lines.insert(m_lines.begin() + place.line, std::string(key) + "=");
    std::string& line = m_lines[place.line];
    line.replace(line.find('=') + 1, line.npos, value);
}
