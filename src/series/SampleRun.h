#pragma once

#include "series/HallmarkingJob.h"
#include "series/RunOptions.h"

#include <functional>

class CQuestions;

enum class ESampleState { Waiting, Current, Measured };

struct TRunSample {
    std::string name;
    std::string comment;
    int number = 0; // in the run, from 1: its position in the changer, or its place in the list
    ESampleState state = ESampleState::Waiting;
    std::string resultName = {}; // without extension; see TakeResultNames
    int document = 0;            // the number of the one that it is or was last measured into; 0: none yet
    bool operator==(const TRunSample&) const = default;
};

// The numbers are those of the buttons in the dialog that asks.
enum class ENextSample { Chosen = 1, Cancelled = 2, SeriesOver = 3 };

// Samples that are measured one after another, and what becomes of their measurements. Either the changer puts each in
// place, in their order, or the user does, who may choose another one first.
struct TSampleRun {
    // Lets the user confirm the sample with this index, or step to another one that is not measured.
    using TChooser = std::function<ENextSample(size_t& index)>;

    void Add(std::string name, std::string comment);

    // The one to be measured now; null while none is chosen.
    TRunSample* Current();
    const TRunSample* Current() const { return const_cast<TSampleRun*>(this)->Current(); }
    void MarkCurrentDone();
    // Whose measurement the document with this number holds. Null when it is none of the run's.
    const TRunSample* FindByDocument(int number) const;
    // Makes it current again, whether or not it counts as measured. Nothing else may be.
    void Resume(const TRunSample& sample) { samples[&sample - samples.data()].state = ESampleState::Current; }
    // Whether any of its samples has got a document.
    bool HasBegun() const;
    size_t CountRemaining() const;
    bool HasRemaining() const { return CountRemaining() > 0; }
    // The nearest sample after (+1) or before (-1) this one that is not measured, around the ends.
    size_t StepToRemaining(size_t index, int step) const;
    // "Sample 2 of 4"
    std::string DescribeProgress() const;

    // Gives each sample a name of its own for its spectrum.
    void TakeResultNames();

    // Proposes the sample that was left unfinished, else the first that waits after the last measured one. The chosen
    // one becomes current, to be measured anew. After a Cancel all is as before. When the run is over, because the user
    // says so or is told so, it keeps only the measured ones.
    ENextSample ChooseNextSample(CQuestions& questions, const TChooser& choose);

    std::vector<TRunSample> samples;
    TRunOptions options;
    bool usesChanger = false;
    std::optional<TBisJobRun> job; // whose samples these are
};
