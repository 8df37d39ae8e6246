#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <unordered_map>

struct TControlResource;

// The help of a program, in one folder: a topic in each "NUMBER.html", and "popups.txt" with short texts on controls
// and commands: a line ".topic NUMBER", then the text. A program without help works as well; its help commands are
// grey.
class CHelp {
  public:
    void SetFolder(const std::filesystem::path& folder);
    bool HasTopics() const { return m_hasTopics; }

    // A topic that is missing shows the contents.
    void ShowTopic(int topic);
    void ShowContents(); // topics by number
    void ShowIndex();    // topics by name

    // Empty when there is none.
    std::string PopupText(uint32_t id) const;

    // The numbers under which dialogs, their controls and commands have their help.
    static int DialogTopic(int dialog) { return 0x20000 + dialog; }
    static uint32_t ControlId(int dialog, const TControlResource& control);
    static uint32_t CommandId(int command) { return 0x10000 + command; }

  private:
    std::filesystem::path m_folder;
    bool m_hasTopics = false;
    std::unordered_map<uint32_t, std::string> m_popups;
};
