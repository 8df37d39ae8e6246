#include "common/ByteStream.h"

#include "platform/Text.h"

#include <algorithm>

std::string_view UpToNul(std::string_view bytes) {
    return bytes.substr(0, bytes.find('\0'));
}

void CByteReader::MoveTo(size_t position) {
    if (position > m_bytes.size())
        m_good = false;
    else
        m_position = position;
}

int32_t CByteReader::ReadCount(size_t maximum) {
    const auto count = Read<int32_t>();
    if (count >= 0 && static_cast<size_t>(count) <= maximum)
        return count;
    m_good = false;
    return 0;
}

std::string_view CByteReader::Bytes(size_t count) {
    if (count > Left())
        m_good = false;
    if (!m_good)
        return {};
    const std::string_view bytes = m_bytes.substr(m_position, count);
    m_position += count;
    return bytes;
}

void CByteReader::Copy(void* target, size_t size) {
    const std::string_view bytes = Bytes(size);
    const auto end = std::copy(bytes.begin(), bytes.end(), static_cast<char*>(target));
    std::fill(end, static_cast<char*>(target) + size, '\0');
}

void CByteReader::Tag(std::string_view tag) {
    if (Bytes(tag.size()) != tag)
        m_good = false;
}

void CByteReader::Text(std::string& text) {
    const size_t length = Read<uint32_t>();
    text = Utf8FromStored(UpToNul(Bytes(length + 1)));
}

void CByteReader::TextUnlessEmpty(std::string& text) {
    const size_t length = Read<uint32_t>();
    text = Utf8FromStored(UpToNul(Bytes(length > 0 ? length + 1 : 0)));
}

void CByteReader::TextField(std::string& text, size_t size) {
    text = Utf8FromAnsi(UpToNul(Bytes(size)));
}

void CByteWriter::Text(std::string_view text) {
    const std::string bytes = StoredFromUtf8(UpToNul(text));
    Value(static_cast<uint32_t>(bytes.size()));
    Bytes({bytes.c_str(), bytes.size() + 1});
}

void CByteWriter::TextUnlessEmpty(std::string_view text) {
    if (UpToNul(text).empty())
        Value(uint32_t{0});
    else
        Text(text);
}

void CByteWriter::TextField(std::string_view text, size_t size) {
    const std::string bytes = AnsiFromUtf8Limited(UpToNul(text), size - 1);
    Bytes(bytes);
    Skip(size - bytes.size());
}
