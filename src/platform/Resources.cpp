#include "platform/Resources.h"

#include "platform/Defects.h"

#include <algorithm>
#include <cctype>

TDialogPart::TDialogPart() noexcept = default;
TDialogPart::TDialogPart(const TDialogPart&) noexcept = default;
TDialogPart& TDialogPart::operator=(const TDialogPart&) noexcept = default;
TDialogPart::~TDialogPart() = default;

TDialogResource::TDialogResource(int itsId, const char* itsCaption, const TDialogPart& itsContent,
                                 TDialogOptions options) noexcept
    : id(itsId), caption(itsCaption), style(options.style), picture(options.picture), help(options.help),
      content(itsContent) {}

TDialogResource::TDialogResource(int itsId, const char* itsCaption, int itsWidth, int itsHeight,
                                 std::span<const TControlResource> itsControls, EStyle itsStyle,
                                 int itsPicture) noexcept
    : id(itsId), caption(itsCaption), style(itsStyle), picture(itsPicture), width(itsWidth), height(itsHeight),
      controls(itsControls) {}

void CResourceLibrary::CheckNew(uint32_t id, bool isNew) {
    if (!isNew)
        ReportDefect("The resource number " + std::to_string(id) + " stands in two tables.");
}

void CResourceLibrary::AddTexts(std::span<const TTextResource> texts) {
    m_texts.reserve(m_texts.size() + texts.size());
    for (const TTextResource& row : texts)
        CheckNew(row.id, m_texts.emplace(row.id, row.text).second);
}

void CResourceLibrary::AddDialogs(std::span<const TDialogResource> dialogs) {
    AddTable(m_dialogs, dialogs);
    for (const TDialogResource& dialog : dialogs)
        if (dialog.help)
            CheckNew(DialogTopic(dialog.id), m_helpPages.emplace(DialogTopic(dialog.id), dialog.help).second);
}

void CResourceLibrary::AddHelpTopics(std::span<const THelpTopicResource> topics) {
    for (const THelpTopicResource& row : topics)
        CheckNew(row.id, m_helpPages.emplace(row.id, row.page).second);
}

void CResourceLibrary::AddPopups(std::span<const TPopupResource> popups) {
    for (const TPopupResource& row : popups)
        CheckNew(row.id, m_popups.emplace(row.id, row.text).second);
}

// "Zoom In on &Energy\tCtrl+Right" gives "Zoom in on energy (Ctrl+Right)".
static std::string ToolTip(const TMenuItem& item) {
    const std::string_view text = item.text;
    const size_t end = std::min(text.find('\t'), text.size());
    std::string tip(item.tip ? item.tip : text.substr(0, end));
    if (!item.tip) {
        std::erase(tip, '&');
        tip.resize(std::min(tip.find("..."), tip.size()));
        for (size_t i = 1; i + 1 < tip.size(); ++i)
            if (std::islower(static_cast<unsigned char>(tip[i + 1]))) // "K Lines" keeps its K
                tip[i] = static_cast<char>(std::tolower(static_cast<unsigned char>(tip[i])));
    }
    const bool namesKey = end == text.size() || tip.ends_with(')');
    return namesKey ? tip : tip + " (" + std::string(text.substr(end + 1)) + ")";
}

void CResourceLibrary::AddCommands(std::span<const TMenuItem> items) {
    for (const TMenuItem& item : items) {
        AddCommands({item.items, item.itemCount});
        if (!item.prompt)
            continue;
        m_commandTexts.push_back(std::make_unique<std::string>(item.prompt + ("\n" + ToolTip(item))));
        CheckNew(item.command, m_texts.emplace(item.command, *m_commandTexts.back()).second);
        if (!item.picture.data.empty())
            AddPictures({&item.picture, 1});
    }
}

std::string_view CResourceLibrary::Popup(uint32_t id) const {
    const auto found = m_popups.find(id);
    return found != m_popups.end() ? found->second : std::string_view();
}

std::string_view CResourceLibrary::Text(int id) const {
    const auto found = m_texts.find(id);
    return found != m_texts.end() ? found->second : std::string_view();
}

static const CResourceLibrary*& Current() {
    static const CResourceLibrary usual = [] {
        CResourceLibrary library;
        library.AddTexts(PlatformTexts);
        return library;
    }();
    static const CResourceLibrary* current = &usual;
    return current;
}

void SetCurrentResources(const CResourceLibrary& library) {
    Current() = &library;
}

const CResourceLibrary& CurrentResources() {
    return *Current();
}

std::string LoadText(int id) {
    return std::string(CurrentResources().Text(id));
}
