#include "series/SampleRun.h"

#include "platform/Questions.h"
#include "platform/Resources.h"
#include "series/Ids.h"

#include <algorithm>

using enum ESampleState;

void TSampleRun::Add(std::string name, std::string comment) {
    samples.push_back({std::move(name), std::move(comment), static_cast<int>(samples.size()) + 1});
}

TRunSample* TSampleRun::Current() {
    const auto current = std::ranges::find_if(samples, [this](const TRunSample& sample) {
        return usesChanger ? sample.state != Measured : sample.state == ESampleState::Current;
    });
    return current != samples.end() ? &*current : nullptr;
}

void TSampleRun::MarkCurrentDone() {
    if (TRunSample* current = Current())
        current->state = Measured;
}

const TRunSample* TSampleRun::FindByDocument(int number) const {
    const auto sample = std::ranges::find(samples, number, &TRunSample::document);
    return number != 0 && sample != samples.end() ? &*sample : nullptr;
}

bool TSampleRun::HasBegun() const {
    return std::ranges::any_of(samples, [](const TRunSample& sample) { return sample.document != 0; });
}

size_t TSampleRun::CountRemaining() const {
    return samples.size() - std::ranges::count(samples, Measured, &TRunSample::state);
}

size_t TSampleRun::StepToRemaining(size_t index, int step) const {
    for (size_t tried = 0; tried < samples.size(); ++tried) {
        index = (index + samples.size() + step) % samples.size();
        if (samples[index].state != Measured)
            break;
    }
    return index;
}

std::string TSampleRun::DescribeProgress() const {
    return SafeFormat(LoadText(IDS_RUN_PROGRESS), samples.size() - CountRemaining() + 1, samples.size());
}

void TSampleRun::TakeResultNames() {
    CResultNames names(options);
    for (TRunSample& sample : samples)
        sample.resultName = names.Take(MakeResultName(sample.name));
}

// Of a run in which samples remain.
static size_t ProposeNextSample(const TSampleRun& run) {
    size_t lastMeasured = run.samples.size() - 1; // without any, the search begins with the first sample
    for (size_t index = 0; index < run.samples.size(); ++index) {
        if (run.samples[index].state == Current)
            return index;
        if (run.samples[index].state == Measured)
            lastMeasured = index;
    }
    return run.StepToRemaining(lastMeasured, +1);
}

ENextSample TSampleRun::ChooseNextSample(CQuestions& questions, const TChooser& choose) {
    ENextSample choice = ENextSample::SeriesOver;
    if (HasRemaining()) {
        size_t index = ProposeNextSample(*this);
        choice = choose(index);
        if (choice == ENextSample::Chosen) {
            if (TRunSample* former = Current())
                former->state = Waiting;
            samples[index].state = ESampleState::Current;
            samples[index].document = 0;
        }
    } else {
        questions.Tell({IDS_SERIES_FINISHED, {}, EIcon::Information});
    }
    if (choice == ENextSample::SeriesOver)
        std::erase_if(samples, [](const TRunSample& sample) { return sample.state != Measured; });
    return choice;
}
