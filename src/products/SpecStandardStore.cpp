#include "products/SpecStandardStore.h"

#include "common/Paths.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "products/Ids.h"
#include "results/DamagedNames.h"

#include <QChar>

#include <algorithm>

namespace fs = std::filesystem;

void CSpecStandardStore::LoadStandardsFolder(CQuestions& questions) {
    const auto wait = questions.ShowWait();
    for (const fs::path& path : ListFiles(m_folder, "*.std")) {
        if (TResult<TSpecStandard> standard = ReadStandardFile(path)) {
            const std::string stored = standard->title;
            standard->title = MarkDamagedName(stored, [&](const auto& title) { return FindByTitle(title) < 0; });
            // A title with a number must not depend on which other files are there at the next start.
            const bool isRepaired = standard->title != stored;
            m_entries.push_back({std::move(*standard), path, IsReadOnly(path), isRepaired});
        } else {
            questions.Tell({IDS_SPEC_STANDARD_NOT_READ, {path.filename().string(), standard.Error().text}});
        }
    }
}

void CSpecStandardStore::SaveStandardsFolder(CQuestions& questions) {
    const auto wait = questions.ShowWait();
    const auto tellFailure = [&](const std::string& title, const TStatus& status) {
        if (!status)
            questions.Tell({IDS_SPEC_STANDARD_NOT_STORED, {title, status.Error().text}});
        return !status;
    };
    std::erase_if(m_pendingDeletions,
                  [&](const fs::path& path) { return !tellFailure(path.stem().string(), RemoveFile(path)); });
    if (m_entries.empty())
        return;
    if (const TStatus created = CreateDirectoryPath(m_folder); !created) {
        questions.Tell({IDS_SPEC_STANDARD_FOLDER_NOT_CREATED, {m_folder.string(), created.Error().text}});
        return;
    }
    for (TSpecStandardEntry& entry : m_entries)
        if (entry.modified && !entry.readOnly)
            tellFailure(entry.standard.title, SaveEntry(entry));
}

TStatus CSpecStandardStore::SaveEntry(TSpecStandardEntry& entry) {
    const fs::path path = MakeStandardFilePath(entry);
    if (TStatus written = WriteStandardFile(path, entry.standard); !written)
        return written;
    entry.modified = false;
    const fs::path old = std::exchange(entry.filePath, path);
    std::error_code ignored;
    if (old.empty() || fs::equivalent(old, path, ignored))
        return {};
    const TStatus deleted = RemoveFile(old);
    if (!deleted)
        m_pendingDeletions.push_back(old);
    return deleted;
}

// A name made from the title that no other file has.
fs::path CSpecStandardStore::MakeStandardFilePath(const TSpecStandardEntry& entry) const {
    // Short enough for any file system, in any script.
    std::u16string name = Utf16FromUtf8(CutText(entry.standard.title, 60));
    std::ranges::replace_if(
        name, [](char16_t c) { return !QChar(c).isLetterOrNumber(); }, u'_');
    for (int i = 1;; i++) {
        const std::string number = i == 1 ? "" : SafeFormat(" (%d)", i);
        const fs::path path = m_folder / (Utf8FromUtf16(name) + number + ".std");
        std::error_code ignored;
        if (path == entry.filePath || !fs::exists(path, ignored))
            return path;
    }
}

void CSpecStandardStore::SortByTitle() {
    std::ranges::stable_sort(
        m_entries, [](const auto& a, const auto& b) { return CompareNoCase(a.standard.title, b.standard.title) < 0; });
}

int CSpecStandardStore::FindByTitle(std::string_view title) const {
    const auto found =
        std::ranges::find_if(m_entries, [&](const auto& entry) { return EqualNoCase(entry.standard.title, title); });
    return found == m_entries.end() ? -1 : static_cast<int>(found - m_entries.begin());
}

int CSpecStandardStore::AddStandard() {
    TSpecStandardEntry entry;
    int number = 1;
    do
        entry.standard.title = SafeFormat(LoadText(IDS_SPEC_STANDARD_NEW_TITLE), number++);
    while (FindByTitle(entry.standard.title) >= 0);
    m_entries.push_back(std::move(entry));
    return static_cast<int>(m_entries.size()) - 1;
}

static TError InvalidIndex() {
    return {ERROR_OWN_TEXT, "Invalid standard index"};
}

TStatus CSpecStandardStore::DeleteStandard(int index) {
    if (!HasIndex(index))
        return InvalidIndex();
    if (m_entries[index].readOnly)
        return MakeError(IDS_SPEC_STANDARD_NOT_DELETABLE);
    if (!m_entries[index].filePath.empty())
        m_pendingDeletions.push_back(m_entries[index].filePath);
    m_entries.erase(m_entries.begin() + index);
    return {};
}

TStatus CSpecStandardStore::RenameStandard(int index, std::string_view title) {
    if (!HasIndex(index))
        return InvalidIndex();
    if (m_entries[index].readOnly)
        return MakeError(IDS_SPEC_STANDARD_NOT_CHANGEABLE);
    if (std::ranges::none_of(Utf16FromUtf8(title), [](char16_t c) { return QChar(c).isLetterOrNumber(); }))
        return MakeError(IDS_SPEC_STANDARD_TITLE_EMPTY);
    for (int other = 0; HasIndex(other); other++)
        if (other != index && EqualNoCase(m_entries[other].standard.title, title))
            return MakeError(IDS_SPEC_STANDARD_TITLE_TAKEN);
    m_entries[index].standard.title = title;
    m_entries[index].modified = true;
    return {};
}

TStatus CSpecStandardStore::ReplaceStandard(int index, const TSpecStandard& standard) {
    const TStatus renamed = RenameStandard(index, standard.title);
    if (renamed)
        m_entries[index].standard = standard;
    return renamed;
}

std::string CSpecStandardStore::GetReportStandardTitle(const CPropertyStore& productSettings) const {
    return productSettings.GetString("Report", "Standard");
}

int CSpecStandardStore::GetReportStandardIndex(const CPropertyStore& productSettings) const {
    return FindByTitle(GetReportStandardTitle(productSettings));
}

const TSpecStandard* CSpecStandardStore::GetReportStandard(const CPropertyStore& productSettings) const {
    const int index = GetReportStandardIndex(productSettings);
    return index < 0 ? nullptr : &m_entries[index].standard;
}

void CSpecStandardStore::SelectReportStandard(std::string_view title, CPropertyStore& productSettings) {
    productSettings.SetString("Report", "Standard", std::string(title));
}
