#pragma once

#include "series/RunOptions.h"

#include <deque>
#include <functional>
#include <set>

class CQuestions;

enum class ESampleState { Waiting, Current, Measured };

struct TSampleToMeasure {
    TSampleToMeasure(std::string sampleName, std::string sampleComment)
        : name(std::move(sampleName)), comment(std::move(sampleComment)) {}

    ESampleState state = ESampleState::Waiting;
    std::string name;
    std::string comment;
    std::string resultFileName; // without extension; see MakeUniqueFileNames
    bool operator==(const TSampleToMeasure&) const = default;
};

// The numbers are those of the buttons in the dialog that asks.
enum class ENextSample { Chosen = 1, Cancelled = 2, SeriesOver = 3 };

// The work list of a series. The user puts its samples on the instrument one after another; at most one is current.
struct TSamplesToMeasure {
    // Lets the user confirm the sample with this index, or step to another one that is not measured.
    using TChooser = std::function<ENextSample(size_t& index)>;

    virtual ~TSamplesToMeasure() = default;

    // Empty for a plain list.
    virtual std::string GetKind() const { return {}; }
    bool IsKind(std::string_view kind) const { return GetKind() == kind; }

    void Clear() { entries.clear(); }
    void Add(TSampleToMeasure entry) { entries.push_back(std::move(entry)); }

    // Null when there is none.
    const TSampleToMeasure* GetCurrentSample() const;
    void MarkCurrentDone();
    size_t CountRemaining() const;
    bool HasRemaining() const { return CountRemaining() > 0; }
    // The nearest entry after (+1) or before (-1) this one that is not measured, around the ends of the list.
    size_t StepToRemaining(size_t index, int step) const;

    void MakeUniqueFileNames(const TRunOptions& options);

    // Proposes the sample that was left unfinished, else the first that waits after the last measured one. The chosen
    // one becomes current. When the series is over, because the user says so or is told so, the list is emptied.
    ENextSample ChooseNextSample(CQuestions& questions, const TChooser& choose);

    std::deque<TSampleToMeasure> entries;
    std::set<int> measuredDocuments; // the numbers of those that were measured for this list
};

// What the dialog of a list remembers, in a section of the user's settings.
struct TSamplesToMeasureOptions {
    static constexpr std::string_view SECTION = "SamplesToMeasure";

    void Load(const CSettings& settings, std::string_view section = SECTION);
    TStatus Save(CSettings& settings, std::string_view section = SECTION) const;

    std::filesystem::path LastFileName; // of a list that was read
    TRunOptions Run;
};
