#include "platform/ui/Help.h"

#include "platform/Files.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "platform/ui/HelpWindow.h"

#include <charconv>

void CHelp::SetFolder(const std::filesystem::path& folder) {
    m_folder = folder;
    m_hasTopics = !HelpTopics(folder).empty();
    m_popups.clear();
    TResult<std::string> file = ReadWholeFile(folder / "popups.txt");
    if (!file)
        return;
    std::erase(*file, '\r');
    std::string_view rest = *file;
    static constexpr std::string_view Mark = ".topic ";
    for (size_t at = rest.find(Mark); at != std::string_view::npos; at = rest.find(Mark)) {
        rest.remove_prefix(at + Mark.size());
        const size_t lineEnd = std::min(rest.find('\n'), rest.size());
        const std::string_view number = TrimText(rest.substr(0, lineEnd));
        const bool isHex = number.starts_with("0x");
        uint32_t id = 0;
        std::from_chars(number.data() + (isHex ? 2 : 0), number.data() + number.size(), id, isHex ? 16 : 10);
        rest.remove_prefix(lineEnd);
        m_popups[id] = TrimText(rest.substr(0, rest.find(Mark)));
    }
}

void CHelp::ShowTopic(int topic) {
    ShowHelpWindow(m_folder, EHelpOrder::Number, topic);
}

void CHelp::ShowContents() {
    ShowHelpWindow(m_folder, EHelpOrder::Number);
}

void CHelp::ShowIndex() {
    ShowHelpWindow(m_folder, EHelpOrder::Name);
}

std::string CHelp::PopupText(uint32_t id) const {
    const auto found = m_popups.find(id);
    return found == m_popups.end() ? std::string() : found->second;
}

uint32_t CHelp::ControlId(int dialog, const TControlResource& control) {
    return control.help ? control.help : 0x80000000u + static_cast<uint32_t>(dialog) * 0x10000u + control.id;
}
