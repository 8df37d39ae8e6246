#pragma once

#include <bit>
#include <cstdint>
#include <iterator>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

// The binary files of the system: little-endian numbers, texts in the user's code page. Reader and writer have the same
// operations, so that one function template can describe a record for both:
//
//     template<class TStream, class TRecord>
//     void Exchange(TStream& stream, TRecord& record) {
//         stream.Value(record.number);
//         stream.Text(record.name);
//     }
static_assert(std::endian::native == std::endian::little);

template<class T>
concept TStreamNumber = std::is_enum_v<T> ||(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>);

// A text in a field of bytes: what stands before the first NUL.
std::string_view UpToNul(std::string_view bytes);

// Reads bytes that somebody else keeps. A read past their end fails, and so does everything after it: numbers are then
// 0 and texts empty. A whole record can so be read before IsGood is asked once.
class CByteReader {
  public:
    explicit CByteReader(std::string_view bytes) : m_bytes(bytes) {}

    bool IsGood() const { return m_good; }
    // Marks the reader as failed. Callers use it when they find the content invalid.
    void Fail() { m_good = false; }

    size_t Position() const { return m_position; }
    size_t Left() const { return m_good ? m_bytes.size() - m_position : 0; }
    void MoveTo(size_t position);

    template<TStreamNumber T>
    void Value(T& value) {
        Copy(&value, sizeof value);
    }
    void Value(bool& value) { value = Read<uint8_t>() != 0; }
    // An array of numbers, all of its places.
    template<class TArray>
    void Values(TArray& values) {
        static_assert(TStreamNumber<std::remove_reference_t<decltype(*std::data(values))>>);
        Copy(std::data(values), std::span(values).size_bytes());
    }
    template<class T>
    T Read() {
        T value{};
        Value(value);
        return value;
    }

    // A number of things that follow, 32 bits wide. More than `maximum`, or less than none, is a failure.
    int32_t ReadCount(size_t maximum);

    // The next bytes as they are; none when fewer are left.
    std::string_view Bytes(size_t count);
    void Skip(size_t count, char = 0) { Bytes(count); }
    // Fails when other bytes stand here. Write a tag that ends in a NUL as "[TAG]\0"sv.
    void Tag(std::string_view tag);

    // A 32-bit length, the text in its stored form (see platform/Text.h) and a NUL that the length does not count. The
    // text ends at its first NUL.
    void Text(std::string& text);
    // The same, except that an empty text is stored as its length alone, without the NUL.
    void TextUnlessEmpty(std::string& text);
    // A field of fixed size in bytes that holds a text in the user's code page and at least one NUL.
    void TextField(std::string& text, size_t size);

  private:
    void Copy(void* target, size_t size);

    std::string_view m_bytes;
    size_t m_position = 0;
    bool m_good = true;
};

class CByteWriter {
  public:
    template<TStreamNumber T>
    void Value(T value) {
        Bytes({reinterpret_cast<const char*>(&value), sizeof value});
    }
    void Value(bool value) { Value(static_cast<uint8_t>(value)); }
    template<class TArray>
    void Values(const TArray& values) {
        static_assert(TStreamNumber<std::remove_cvref_t<decltype(*std::data(values))>>);
        Bytes({reinterpret_cast<const char*>(std::data(values)), std::span(values).size_bytes()});
    }

    void Bytes(std::string_view bytes) { m_bytes += bytes; }
    void Skip(size_t count, char fill = 0) { m_bytes.append(count, fill); }
    void Tag(std::string_view tag) { Bytes(tag); }

    void Text(std::string_view text);
    void TextUnlessEmpty(std::string_view text);
    // A text that is too long is cut between characters, and "?" stands for what the page lacks; the rest of the field
    // is zeros.
    void TextField(std::string_view text, size_t size);

    size_t Position() const { return m_bytes.size(); }
    const std::string& Written() const { return m_bytes; }

  private:
    std::string m_bytes;
};
