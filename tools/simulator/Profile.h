#pragma once

#include <cstring>
#include <map>
#include <string>
#include <string_view>

namespace simulator {

constexpr size_t MAX_PROFILE = 65280; // bytes, in the instrument's memory

// The instrument's description of itself as it lies in its memory: a signature, and items of a name and bytes.
class CProfile {
  public:
    void Set(const std::string& name, int value) { SetBytes(name, value); }
    void Set(const std::string& name, double value) { SetBytes(name, value); }
    void Set(const std::string& name, bool value) { SetBytes(name, value); }
    void Set(const std::string& name, const char* text); // plain ASCII

    // 0 means not set in a profile.
    int Int(const std::string& name, int otherwise = 0) const { return Get(name, otherwise); }
    double Real(const std::string& name, double otherwise = 0) const { return Get(name, otherwise); }
    bool Has(const std::string& name) const { return m_items.contains(name); }
    bool IsEmpty() const { return m_items.empty(); }

    std::string Pack() const;
    // False, and unchanged, when the bytes are no profile.
    bool Unpack(std::string_view bytes);

  private:
    template<class T>
    void SetBytes(const std::string& name, const T& value) {
        m_items[name] = std::string(reinterpret_cast<const char*>(&value), sizeof(T));
    }
    template<class T>
    T Get(const std::string& name, T otherwise) const {
        const auto item = m_items.find(name);
        if (item == m_items.end() || item->second.size() != sizeof(T))
            return otherwise;
        T value;
        std::memcpy(&value, item->second.data(), sizeof(T));
        return value != 0 ? value : otherwise;
    }

    std::map<std::string, std::string> m_items;
};

} // namespace simulator
