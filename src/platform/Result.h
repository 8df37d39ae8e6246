#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <variant>

// The reason of a failure: `code` is an EErrorCode where one fits, `text` is one line for the user.
struct TError {
    int32_t code = 0;
    std::string text;
};

// Codes that callers tell apart. The numbers are those that stored texts and peers know.
enum EErrorCode : int32_t {
    ERROR_NONE = 0,
    ERROR_FILE_MISSING = 2,
    ERROR_FOLDER_MISSING = 3,
    ERROR_ACCESS_REFUSED = 5,
    ERROR_IN_USE = 32,
    ERROR_DISK_FULL = 112,
    ERROR_ALREADY_THERE = 183,
    ERROR_CANCELLED_BY_USER = 1223,
    ERROR_DAMAGED = 12290,
    ERROR_OWN_TEXT = 0x20001234, // the text was made by the program, not by the system
};

// What an operation that can fail gives back: its value, or the reason why there is none.
template<class T = void>
class [[nodiscard]] TResult {
  public:
    TResult(T value) : m_content(std::in_place_index<0>, std::move(value)) {}
    TResult(TError error) : m_content(std::in_place_index<1>, std::move(error)) {}

    bool IsOk() const { return m_content.index() == 0; }
    explicit operator bool() const { return IsOk(); }

    // Only when IsOk. What a call has just given back comes as a value: a loop over *Call() keeps it.
    T& operator*() & { return std::get<0>(m_content); }
    const T& operator*() const& { return std::get<0>(m_content); }
    T operator*() && { return std::get<0>(std::move(m_content)); }
    T* operator->() { return &std::get<0>(m_content); }
    const T* operator->() const { return &std::get<0>(m_content); }

    // Only when not IsOk.
    const TError& Error() const { return std::get<1>(m_content); }

  private:
    std::variant<T, TError> m_content;
};

template<>
class [[nodiscard]] TResult<void> {
  public:
    TResult() = default;
    TResult(TError error) : m_error(std::move(error)) {}

    bool IsOk() const { return !m_error; }
    explicit operator bool() const { return IsOk(); }
    const TError& Error() const { return *m_error; }

  private:
    std::optional<TError> m_error;
};

using TStatus = TResult<void>;
