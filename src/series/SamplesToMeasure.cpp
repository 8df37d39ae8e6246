#include "series/SamplesToMeasure.h"

#include "platform/Questions.h"
#include "series/Ids.h"

#include <algorithm>

using enum ESampleState;

const TSampleToMeasure* TSamplesToMeasure::GetCurrentSample() const {
    const auto current = std::ranges::find(entries, Current, &TSampleToMeasure::state);
    return current != entries.end() ? &*current : nullptr;
}

void TSamplesToMeasure::MarkCurrentDone() {
    if (const auto current = std::ranges::find(entries, Current, &TSampleToMeasure::state); current != entries.end())
        current->state = Measured;
}

size_t TSamplesToMeasure::CountRemaining() const {
    return entries.size() - std::ranges::count(entries, Measured, &TSampleToMeasure::state);
}

size_t TSamplesToMeasure::StepToRemaining(size_t index, int step) const {
    for (size_t tried = 0; tried < entries.size(); ++tried) {
        index = (index + entries.size() + step) % entries.size();
        if (entries[index].state != Measured)
            break;
    }
    return index;
}

void TSamplesToMeasure::MakeUniqueFileNames(const TRunOptions& options) {
    CResultNames names(options);
    for (TSampleToMeasure& entry : entries)
        entry.resultFileName = names.Take(MakeResultName(entry.name));
}

// Of a list in which samples remain.
static size_t ProposeNextSample(const TSamplesToMeasure& list) {
    size_t lastMeasured = list.entries.size() - 1; // without any, the search begins with the first entry
    for (size_t index = 0; index < list.entries.size(); ++index) {
        if (list.entries[index].state == Current)
            return index;
        if (list.entries[index].state == Measured)
            lastMeasured = index;
    }
    return list.StepToRemaining(lastMeasured, +1);
}

ENextSample TSamplesToMeasure::ChooseNextSample(CQuestions& questions, const TChooser& choose) {
    ENextSample choice = ENextSample::SeriesOver;
    if (HasRemaining()) {
        size_t index = ProposeNextSample(*this);
        entries[index].state = Waiting;
        choice = choose(index);
        if (choice == ENextSample::Chosen)
            entries[index].state = Current;
    } else {
        questions.Tell({IDS_SERIES_FINISHED, {}, EIcon::Information});
    }
    if (choice == ENextSample::SeriesOver)
        Clear();
    return choice;
}

void TSamplesToMeasureOptions::Load(const CSettings& settings, std::string_view section) {
    LastFileName = settings.GetText(section, "LastFileName");
    Run = LoadRunOptions(settings, section);
}

TStatus TSamplesToMeasureOptions::Save(CSettings& settings, std::string_view section) const {
    CSettings::CGroup group(settings);
    (void)settings.SetText(section, "LastFileName", LastFileName.string());
    SaveRunOptions(settings, section, Run);
    return group.End();
}
