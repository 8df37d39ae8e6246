#include "common/TextFiles.h"

#include "common/ByteStream.h"
#include "platform/Text.h"

static constexpr std::string_view LINE_END = "\r\n";
static constexpr std::string_view UTF16_LE_MARK = "\xFF\xFE";

std::optional<std::string> CTextFileIn::ReadLine() {
    if (m_position >= m_text.size())
        return std::nullopt;
    const size_t end = std::min(m_text.find(LINE_END, m_position), m_text.size());
    std::string line = m_text.substr(m_position, end - m_position);
    m_position = end + LINE_END.size();
    return line;
}

int CTextFileIn::CountLines() const {
    int count = 0;
    for (size_t position = m_position; position < m_text.size(); count++)
        position = std::min(m_text.find(LINE_END, position), m_text.size()) + LINE_END.size();
    return count;
}

TStatus CTextFileIn::Read(const std::filesystem::path& path, std::string (*decode)(std::string_view)) {
    const TResult<std::string> content = ReadWholeFile(path);
    m_text = content ? decode(*content) : "";
    m_position = 0;
    return content ? TStatus() : content.Error();
}

static std::string DecodeAnsi(std::string_view bytes) {
    return Utf8FromAnsi(bytes);
}

// Some writers end the text with a zero.
static std::string DecodeUtf16Le(std::string_view bytes) {
    const std::string text = Utf8FromUtf16LeBytes(bytes.starts_with(UTF16_LE_MARK) ? bytes.substr(2) : bytes);
    return std::string(UpToNul(text));
}

static std::string DecodeByMark(std::string_view bytes) {
    return bytes.starts_with(UTF16_LE_MARK) ? DecodeUtf16Le(bytes) : DecodeAnsi(bytes);
}

TStatus CAnsiFileIn::Open(const std::filesystem::path& path) {
    return Read(path, DecodeAnsi);
}

TStatus CUtf16LeFileIn::Open(const std::filesystem::path& path) {
    return Read(path, DecodeUtf16Le);
}

TResult<CTextFileIn> OpenTextFile(const std::filesystem::path& path) {
    CTextFileIn file;
    const TStatus status = file.Read(path, DecodeByMark);
    if (!status)
        return status.Error();
    return file;
}

TStatus WriteUtf16LeFile(const std::filesystem::path& path, std::string_view text) {
    return ReplaceWholeFile(path, std::string(UTF16_LE_MARK) + Utf16LeBytes(text));
}

TStatus WriteAnsiFile(const std::filesystem::path& path, std::string_view text) {
    return ReplaceWholeFile(path, AnsiFromUtf8(text));
}
