#include "document/CompareActions.h"

#include "common/Numbers.h"
#include "common/TextLists.h"
#include "common/UserSettings.h"
#include "document/FileFailures.h"
#include "document/Ids.h"
#include "document/OpenSpectra.h"
#include "services/Services.h"

void AddCompareFiles(CWyvDoc& document, std::span<const std::filesystem::path> paths) {
    std::vector<TFileFailure> failures;
    std::vector<std::filesystem::path> found;
    for (const std::filesystem::path& path : paths)
        if (std::error_code ignored; std::filesystem::exists(path, ignored))
            found.push_back(path);
        else if (!document.Comparison().IsInCompareList(path))
            failures.push_back(UnreadableFile(path));
    if (!found.empty())
        std::ranges::rotate(found, found.begin() + 1);

    const TServices& services = document.Services();
    std::vector<TCompareSpectrum> entries;
    for (const std::filesystem::path& path : found) {
        if (document.Comparison().IsInCompareList(path) || document.IsOtherKind(path))
            continue;
        if (TResult<TCompareSpectrum> entry = ReadSpectrumCounts(path))
            entries.emplace_back(std::move(*entry)).DrawMode = Get(services.settings, DRAW_MODE);
        else
            failures.push_back(UnreadableFile(path));
    }
    if (!entries.empty())
        document.EditComparison([&](CComparison& comparison) {
            for (TCompareSpectrum& entry : entries)
                comparison.Tick(comparison.AddSpectrum(std::move(entry)), true, false);
        });
    // Last, because the document may be gone when the user has read the message.
    TellFailures(services.questions, failures);
}

void RemoveCompareEntry(CWyvDoc& document, EEntryId id) {
    const TCompareSpectrum* entry = document.Comparison().Find(id);
    if (!entry || entry == &document.Comparison().Own())
        return;
    std::string users;
    for (const TCompareSpectrum* dependent : document.Comparison().Dependents(id))
        AppendToList(users, ",", dependent->Name);
    if (!users.empty()) {
        const CStillOpen stillOpen(document);
        const TMessageText question{IDS_REMOVE_USED_ENTRY_QUESTION, {entry->Name, users}, EIcon::Question};
        if (!document.Services().questions.Confirm(question) || !stillOpen)
            return;
    }
    document.EditComparison([id](CComparison& comparison) { comparison.Remove(id); });
}

bool SaveCombination(const CWyvDoc& document, const TCompareSpectrum& entry, const std::filesystem::path& path) {
    static constexpr int32_t HIGHEST_COUNT = 1 << 30;
    TSpectrum spectrum = document.GetSpectrum();
    for (int channel = 0; channel < spectrum.ChannelCount(); ++channel)
        spectrum.counts[channel] =
            std::clamp(RoundToLong(entry.ValueAt(channel) * document.Comparison().Own().ScaleFactor), 0, HIGHEST_COUNT);
    return document.SaveCalculatedSpectrum(spectrum, path);
}
