#include "platform/ui/Help.h"

#include "platform/Resources.h"
#include "platform/ui/HelpWindow.h"

void CHelp::SetFolder(const std::filesystem::path& folder) {
    m_folder = folder;
    m_hasTopics = !HelpPages(folder).empty();
}

void CHelp::ShowTopic(int topic) {
    const auto& pages = CurrentResources().HelpPages();
    const auto page = pages.find(topic);
    ShowHelpWindow(m_folder, EHelpOrder::Subject, page == pages.end() ? "" : page->second);
}

void CHelp::ShowContents() {
    ShowHelpWindow(m_folder, EHelpOrder::Subject);
}

void CHelp::ShowIndex() {
    ShowHelpWindow(m_folder, EHelpOrder::Title);
}
