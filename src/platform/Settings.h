#pragma once

#include "platform/Result.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CSettingsStore;

// The user's settings: values with names, in sections that may hold sections ("Handheld\\Modes\\Gold"). Names and
// sections are found without regard to case and keep their order and the spelling they were first given. Another
// program may write at the same time; nothing is lost. An object is a light handle on one root of the store.
class CSettings {
  public:
    // The root of the main program; other roots are named whole, like "Software\\Tornhale\\Devices".
    static constexpr const char* MAIN_ROOT = "Software\\Tornhale\\Sprax4";

    // The store in the user's configuration folder. A damaged file is put aside, and a new one begun. When no file can
    // be opened, settings live in memory until the program ends, and OpenError says why.
    explicit CSettings(std::string_view root = MAIN_ROOT);
    CSettings(const std::filesystem::path& file, std::string_view root);

    CSettings Root(std::string_view root) const;       // another root of the same store
    CSettings Section(std::string_view section) const; // a section of this root as a root

    // A value of another kind counts as missing, but a text that is a whole number is also an integer.
    std::optional<std::string> FindText(std::string_view section, std::string_view name) const;
    std::string GetText(std::string_view section, std::string_view name, std::string_view otherwise = {}) const;
    int32_t GetInt(std::string_view section, std::string_view name, int32_t otherwise = 0) const;
    std::optional<std::string> GetBinary(std::string_view section, std::string_view name) const;

    TStatus SetText(std::string_view section, std::string_view name, std::string_view value);
    TStatus SetInt(std::string_view section, std::string_view name, int32_t value);
    TStatus SetBinary(std::string_view section, std::string_view name, std::string_view value);

    bool HasValue(std::string_view section, std::string_view name) const;
    TStatus DeleteValue(std::string_view section, std::string_view name);
    TStatus DeleteSection(std::string_view section); // with all that lies below it

    std::vector<std::string> ValueNames(std::string_view section) const;

    const std::optional<TError>& OpenError() const;
    // Where the damaged file lies that this program has put aside; empty: there was none.
    const std::filesystem::path& DamagedFile() const;

    // Values set while a group lives are stored together, once, when the last group of the store ends: all of them or,
    // after a failure, none. Groups are short: other programs wait for them.
    class CGroup {
      public:
        explicit CGroup(const CSettings& settings);
        ~CGroup() { (void)End(); }
        CGroup(const CGroup&) = delete;
        CGroup& operator=(const CGroup&) = delete;

        // Ends the group before its object goes and tells whether its values are stored, also for those who set them.
        TStatus End();

      private:
        std::shared_ptr<CSettingsStore> m_store;
    };

  private:
    CSettings(std::shared_ptr<CSettingsStore> store, std::string root);

    std::shared_ptr<CSettingsStore> m_store;
    std::string m_root;
};
