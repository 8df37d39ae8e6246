#include "quantification/LineGroups.h"

#include "spectrum/Statistics.h"

#include <algorithm>

struct TCandidate {
    int32_t atomicNumber = 0;
    ESeries series = SERIES_NONE; // of the tube's anode; none: an element of the sample
    bool isAnalysedHere = false;
    double spuriousIntensity = 0;
    double spuriousFactor = 1;
};

// The candidates for line groups: the scattered series of the anode and the elements of the job. An element of the job
// replaces the anode's entry of the same atomic number.
static std::vector<TCandidate> BuildSpectrumElementList(const TFpaRun& run, int32_t workIndex) {
    std::array<TCandidate, LAST_ABSORBER + 1> byNumber{};
    for (const TPrimaryBeamSeries& scattered : run.Works[workIndex].DataSet().PrimaryBeamSeries)
        if (scattered.Atomic >= 1 && scattered.Atomic <= LAST_ABSORBER && !byNumber[scattered.Atomic].atomicNumber)
            byNumber[scattered.Atomic] = {scattered.Atomic, static_cast<ESeries>(scattered.Series)};

    for (const TFpaElement& element : run.Job.Elements) {
        if (element.AtomicNumber < 1 || element.AtomicNumber > LAST_ABSORBER)
            continue;
        TCandidate& candidate = byNumber[element.AtomicNumber];
        candidate = {element.AtomicNumber, SERIES_NONE, element.SpectrumIndex == workIndex};
        const auto spurious =
            std::find_if(run.Job.SpuriousIntensities.begin(), run.Job.SpuriousIntensities.end(),
                         [&element](const TElementValuePair& entry) { return entry.number == element.AtomicNumber; });
        if (candidate.isAnalysedHere && spurious != run.Job.SpuriousIntensities.end()) {
            candidate.spuriousIntensity = spurious->value;
            candidate.spuriousFactor = spurious->secondValue;
        }
    }

    std::vector<TCandidate> result;
    std::copy_if(byNumber.begin(), byNumber.end(), std::back_inserter(result),
                 [](const TCandidate& candidate) { return candidate.atomicNumber != 0; });
    return result;
}

static bool IsInside(const TFpaRegion& region, double energy) {
    return region.High != 0 && region.Low <= energy && energy <= region.High;
}

// Whether the tube can excite the series, with lines that are modelled.
static bool IsExcitable(const TFpaRun& run, const TFpaWork& work, int32_t atomicNumber, ESeries series) {
    for (const TAbsorptionEdge& edge : work.DataSet().GetElementEdges(atomicNumber))
        if (edge.Edge == EdgeOfSeries(series) && edge.Energy >= run.MinimumEnergy && edge.Energy <= work.Voltage)
            return true;
    return false;
}

static void AddGroups(const TFpaRun& run, TFpaWork& work, const TCandidate& candidate) {
    const TXRayDataSet& dataSet = work.DataSet();
    TFpaLineGroup group;
    group.ElementRecord = dataSet.FindElement(candidate.atomicNumber);
    if (!group.ElementRecord)
        return;
    if (candidate.series != SERIES_NONE) {
        const TCharacterLine* main = dataSet.FindLine(candidate.atomicNumber, MainLineOfSeries(candidate.series));
        group.Series = candidate.series;
        if (!main || !IsInside(work.Source->MeasuredRegion, main->Energy))
            work.Groups.push_back(group);
        return;
    }
    group.Excited = true;
    group.KnownAmplitude = work.Current * candidate.spuriousIntensity * work.LiveTime;
    group.SpuriousFactor = candidate.spuriousFactor;
    for (const ESeries series : {SERIES_K, SERIES_L}) {
        if (!IsExcitable(run, work, candidate.atomicNumber, series))
            continue;
        group.Series = series;
        group.Analytical = candidate.isAnalysedHere && group.ElementRecord->AnalytSeries == series;
        work.Groups.push_back(group);
    }
}

// Updates what is derived from a group's lines. Call it after every change of them.
static void FinaliseGroup(TFpaLineGroup& group) {
    group.MainLine = -1;
    group.FamilyLines.fill(-1);
    group.MaxLineEnergy = 0;
    group.Noise = -1;
    for (int32_t i = 0; i < static_cast<int32_t>(group.Lines.size()); ++i) {
        const TFpaLineEntry& line = group.Lines[i];
        group.MaxLineEnergy = std::max(group.MaxLineEnergy, line.Record->Energy);
        if (group.MainLine < 0 && line.Record->Line == MainLineOfSeries(group.Series))
            group.MainLine = i;
        int32_t& first = group.FamilyLines[line.Family];
        if (first < 0 || line.Record->Line < group.Lines[first].Record->Line)
            first = i;
    }
}

static void AttachGroupLines(const TXRayDataSet& dataSet, CGasPath& path, TFpaLineGroup& group) {
    const int32_t atomicNumber = group.ElementRecord->Atomic;
    for (const TAbsorptionEdge& edge : dataSet.GetElementEdges(atomicNumber)) {
        if (SeriesOfEdge(edge.Edge) != group.Series)
            continue;
        for (const TCharacterLine& record : dataSet.GetElementLines(atomicNumber)) {
            if (record.Edge != edge.Edge || !record.Used || record.Probability == 0)
                continue;
            const double transmission = path.PathTransmission(record.Energy, record.mu).value_or(1);
            if (record.Line == MainLineOfSeries(group.Series))
                group.KnownAmplitude *= transmission;
            TFpaLineEntry& line = group.Lines.emplace_back();
            line.Record = &record;
            line.Edge = static_cast<int32_t>(&edge - dataSet.AbsorptionEdges.data());
            line.Family = LineFamilyOfLine(record.Line);
            line.Weight = record.Probability;
            line.RelativeHeight = record.Intensity;
            line.DetectionFactor = record.Effect / (record.EscapeIntensity + 1) * transmission;
        }
    }
    FinaliseGroup(group);
}

// Stores the indices by which groups and element entries refer to each other.
static void LinkGroupsToElements(TFpaRun& run, int32_t workIndex) {
    std::vector<TFpaLineGroup>& groups = run.Works[workIndex].Groups;
    for (int32_t i = 0; i < static_cast<int32_t>(groups.size()); ++i) {
        TFpaLineGroup& group = groups[i];
        group.ElementEntry = run.State.FindElementEntry(group.ElementRecord->Atomic);
        if (group.ElementEntry < 0 || !group.Analytical)
            continue;
        TFpaElementEntry& element = run.State.Elements[group.ElementEntry];
        element.Work = workIndex;
        element.Group = i;
        element.Sensitivity = group.ElementRecord->ConcCoef;
    }
}

void BuildLineGroups(TFpaRun& run, int32_t workIndex, CGasPath fluorescencePath) {
    TFpaWork& work = run.Works[workIndex];
    const std::vector<TCandidate> candidates = BuildSpectrumElementList(run, workIndex);
    if (!candidates.empty() && candidates.front().atomicNumber < 12)
        run.MinimumEnergy = 0.25;
    for (const TCandidate& candidate : candidates)
        AddGroups(run, work, candidate);
    for (TFpaLineGroup& group : work.Groups)
        AttachGroupLines(work.DataSet(), fluorescencePath, group);
    std::erase_if(work.Groups, [](const TFpaLineGroup& group) { return group.MainLine < 0; });
    LinkGroupsToElements(run, workIndex);
}

static void ComputeGroupProfile(const TFpaRun& run, const TSpectrum& net, TFpaLineGroup& group) {
    int from = net.ChannelCount();
    int to = 0;
    for (const TFpaLineEntry& line : group.Lines) {
        const TChannelRange range =
            run.Profile.Range(PlaceOfPeak(line.Record->Energy, net.calibration), net.ChannelCount());
        if (range.IsEmpty())
            continue;
        from = std::min(from, range.from);
        to = std::max(to, range.to);
    }
    group.Profile.From = from;
    group.Profile.Counts.assign(std::max(to - from, 0), 0);
    for (const TFpaLineEntry& line : group.Lines)
        run.Profile.Add(PlaceOfPeak(line.Record->Energy, net.calibration), line.RelativeHeight, group.Profile.Counts,
                        from);
}

void ComputeGroupProfiles(const TFpaRun& run, TFpaWork& work) {
    for (TFpaLineGroup& group : work.Groups)
        ComputeGroupProfile(run, work.Net, group);
}

// K beta, L gamma, Ll and Ln.
static bool IsMinorLine(const TFpaLineEntry& line, ESeries series) {
    if (series == SERIES_K)
        return line.Family == FAMILY_BETA;
    return line.Family == FAMILY_GAMMA || line.Record->Line == LINE_LL || line.Record->Line == LINE_LN;
}

bool PruneWeakGroups(const TFpaRun& run, TFpaWork& work) {
    if (!(run.Settings.WeakGroupFraction > 0))
        return false;
    bool anyPruned = false;
    for (TFpaLineGroup& group : work.Groups) {
        const double amplitude = group.Amplitude != 0 ? group.Amplitude : group.SuppressedAmplitude;
        if (group.PruneChecked || !(SafeDivide(amplitude, work.NetTotal) < run.Settings.WeakGroupFraction))
            continue;
        group.PruneChecked = true;
        const auto removed =
            std::erase_if(group.Lines, [&group](const TFpaLineEntry& line) { return IsMinorLine(line, group.Series); });
        if (removed > 0) {
            FinaliseGroup(group);
            ComputeGroupProfile(run, work.Net, group);
            anyPruned = true;
        }
    }
    return anyPruned;
}

void SplitGroupsByLine(TFpaRun& run, int32_t workIndex) {
    TFpaWork& work = run.Works[workIndex];
    std::vector<TFpaLineGroup> result;
    for (const TFpaLineGroup& group : work.Groups) {
        if (group.ElementEntry >= 0 && run.State.Elements[group.ElementEntry].KnownConcentration) {
            result.push_back(group);
            continue;
        }
        for (const TFpaLineEntry& line : group.Lines) {
            TFpaLineGroup& single = result.emplace_back();
            single.ElementRecord = group.ElementRecord;
            single.Series = group.Series;
            single.Excited = group.Excited;
            single.Analytical = group.Analytical && &line == &group.Main();
            single.Lines = {line};
            single.Lines[0].RelativeHeight = 1;
            single.MainLine = 0;
            single.FamilyLines[line.Family] = 0;
            single.MaxLineEnergy = line.Record->Energy;
        }
    }
    std::stable_sort(result.begin(), result.end(), [&work](const TFpaLineGroup& a, const TFpaLineGroup& b) {
        const double edgeA = work.Excitation.EdgeRecord(a.Main().Edge).Energy;
        const double edgeB = work.Excitation.EdgeRecord(b.Main().Edge).Energy;
        return edgeA != edgeB ? edgeA > edgeB : a.Main().Record->Energy > b.Main().Record->Energy;
    });
    work.Groups = std::move(result);
    LinkGroupsToElements(run, workIndex);
}
