#include "platform/Resources.h"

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

void CResourceLibrary::AddTexts(std::span<const TTextResource> texts) {
    m_texts.reserve(m_texts.size() + texts.size());
    for (const TTextResource& row : texts)
        m_duplicates |= !m_texts.emplace(row.id, row.text).second;
}

void CResourceLibrary::AddDialogs(std::span<const TDialogResource> dialogs) {
    AddTable(m_dialogs, dialogs);
    for (const TDialogResource& dialog : dialogs)
        if (dialog.help)
            m_duplicates |= !m_helpPages.emplace(DialogTopic(dialog.id), dialog.help).second;
}

void CResourceLibrary::AddHelpTopics(std::span<const THelpTopicResource> topics) {
    for (const THelpTopicResource& row : topics)
        m_duplicates |= !m_helpPages.emplace(row.id, row.page).second;
}

void CResourceLibrary::AddPopups(std::span<const TPopupResource> popups) {
    for (const TPopupResource& row : popups)
        m_duplicates |= !m_popups.emplace(row.id, row.text).second;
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
