#pragma once

#include <mutex>
#include <utility>

// A value that threads share. Its lock is held only while the value is copied.
template<class T>
class CLockedValue {
  public:
    explicit CLockedValue(T value = {}) : m_value(std::move(value)) {}

    T Get() const {
        const std::lock_guard lock(m_lock);
        return m_value;
    }
    void Set(T value) {
        const std::lock_guard lock(m_lock);
        m_value = std::move(value);
    }

  private:
    mutable std::mutex m_lock;
    T m_value;
};
