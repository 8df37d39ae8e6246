#pragma once

#include <filesystem>

// The help of a program: a folder of HTML pages, which the resource library names for each topic. A program without
// help works as well; its help commands are grey.
class CHelp {
  public:
    void SetFolder(const std::filesystem::path& folder);
    bool HasTopics() const { return m_hasTopics; }

    // A topic that is missing shows the contents.
    void ShowTopic(int topic);
    void ShowContents(); // the pages by subject
    void ShowIndex();    // topics by title

  private:
    std::filesystem::path m_folder;
    bool m_hasTopics = false;
};
