#include "quantification/LineIntensities.h"

#include "spectrum/Statistics.h"

#include <algorithm>
#include <cmath>

// Collects everything that absorbs in the sample. The balance absorbs like an element with a fractional atomic number.
static void UpdateComposition(TFpaRun& run) {
    std::vector<TElementValue>& composition = run.Composition;
    composition.clear();
    for (const TFpaElementEntry& element : run.State.Elements)
        if (element.Concentration > 0)
            composition.push_back({element.AtomicNumber, element.Concentration});
    for (const TFpaAssociationEntry& association : run.State.Associations)
        composition.push_back({association.AtomicNumber, association.Concentration});

    const TFpaBalanceState& balance = run.State.Balance;
    if (!(balance.Concentration > 0))
        return;
    const auto below = static_cast<int32_t>(balance.EffectiveAtomicNumber);
    const double part = balance.EffectiveAtomicNumber - below;
    const double upper = part < 1e-8 ? 0 : part * balance.Concentration;
    composition.push_back({below, balance.Concentration - upper});
    if (upper > 0)
        composition.push_back({below + 1, upper});
}

void UpdateMatrixAttenuation(TFpaRun& run) {
    UpdateComposition(run);
    for (TFpaWork& work : run.Works)
        work.Excitation.UpdateMatrixAttenuation(run.Composition);
}

static void AddEnhancers(const TFpaRun& run, const TFpaLineGroup& group, int32_t& familyCount,
                         std::vector<TEnhancer>& enhancers) {
    const double concentration = run.ConcentrationOf(group);
    if (!(concentration > 0))
        return;
    std::array<int32_t, 4> families{-1, -1, -1, -1};
    for (const TFpaLineEntry& line : group.Lines) {
        const double attenuation = MatrixAttenuationAt(run.Composition, line.Record->mu);
        if (!(attenuation > 0))
            continue;
        int32_t& family = families[line.Family];
        if (family < 0)
            family = familyCount++;
        enhancers.push_back({line.Record, line.Edge, family, attenuation, concentration * line.Weight});
    }
}

void UpdateSecondarySources(TFpaRun& run) {
    UpdateMatrixAttenuation(run);
    for (TFpaWork& work : run.Works) {
        std::vector<TEnhancer> enhancers;
        int32_t familyCount = 0;
        for (const TFpaLineGroup& group : work.Groups)
            AddEnhancers(run, group, familyCount, enhancers);
        work.Fluorescence.Prepare(work.Excitation, std::move(enhancers), std::ssize(work.Groups) * 4,
                                  run.Settings.ExactSecondaryFluorescence);
    }
}

void ComputeLineExcitation(TFpaRun& run, TFpaWork& work, const TFpaLineGroup& group, TFpaLineEntry& line,
                           EFluorescence fluorescence) {
    TLineExcitation& excitation = line.Excitation;
    excitation.Attenuation = MatrixAttenuationAt(run.Composition, line.Record->mu);
    const std::span<const double> response = work.Excitation.DepthResponse(excitation.Attenuation);
    excitation.Primary = work.Excitation.PrimaryExcitation(line.Edge, excitation.Attenuation, response);
    if (fluorescence == EFluorescence::Primary)
        return;
    excitation.Secondary = 0;
    if (group.Excited) {
        const TFpaLineEntry& first = group.Lines[group.FamilyLines[line.Family]];
        excitation.Secondary = work.Fluorescence.SecondaryExcitation(
            {line.Edge, (&group - work.Groups.data()) * 4 + line.Family, excitation.Attenuation,
             MatrixAttenuationAt(run.Composition, first.Record->mu)},
            response);
    }
}

void UpdateLineRatios(TFpaRun& run, bool onlyPresent) {
    UpdateSecondarySources(run);
    for (TFpaWork& work : run.Works) {
        for (TFpaLineGroup& group : work.Groups) {
            if (onlyPresent && !(run.ConcentrationOf(group) > 0))
                continue;
            ComputeLineExcitation(run, work, group, group.Main(), EFluorescence::PrimaryAndSecondary);
            const double mainYield = group.Main().Yield();
            if (mainYield == 0)
                continue;
            for (TFpaLineEntry& line : group.Lines) {
                if (&line != &group.Main())
                    ComputeLineExcitation(run, work, group, line, EFluorescence::PrimaryAndSecondary);
                line.RelativeHeight = line.Yield() / mainYield;
            }
        }
    }
}

void SynthesiseAmplitudes(const TFpaRun& run, TFpaWork& work) {
    for (TFpaLineGroup& group : work.Groups) {
        if (!(run.ConcentrationOf(group) > 0))
            continue;
        const TFpaElementEntry& element = run.State.Elements[group.ElementEntry];
        group.Amplitude =
            SafeDivide(element.Concentration, element.Sensitivity) * group.Main().Yield() * run.Options.Factor;
    }
}

std::vector<TFpaLineResult> CollectLineResults(const TFpaRun& run) {
    std::vector<TFpaLineResult> results;
    for (const TFpaWork& work : run.Works)
        for (const TFpaLineGroup& group : work.Groups)
            if (group.Excited)
                for (const TFpaLineEntry& line : group.Lines)
                    results.push_back({line.Record, line.Weight, line.RelativeHeight, line.Excitation.Primary});
    return results;
}

// Groups of one line whose share is to be measured.
static bool IsMeasured(const TFpaRun& run, const TFpaLineGroup& group) {
    return group.Excited && !run.State.Elements[group.ElementEntry].KnownConcentration;
}

// Sets the lines' weights from their intensities and their present excitation. True when a sum over an edge, which the
// weights before this round helped to make, has changed.
static bool UpdateLineWeights(TFpaRun& run, TFpaWork& work, std::vector<double>& edgeSums) {
    std::vector<double> heights(work.Groups.size());
    std::vector<double> sums(edgeSums.size());
    for (size_t i = 0; i < work.Groups.size(); ++i) {
        TFpaLineGroup& group = work.Groups[i];
        if (!IsMeasured(run, group))
            continue;
        ComputeLineExcitation(run, work, group, group.Main(), EFluorescence::PrimaryAndSecondary);
        heights[i] = SafeDivide(group.Intensity(), group.Main().Excitation.Total());
        sums[group.Main().Edge] += heights[i];
    }
    for (size_t i = 0; i < work.Groups.size(); ++i)
        if (TFpaLineGroup& group = work.Groups[i]; IsMeasured(run, group))
            group.Main().Weight = SafeDivide(heights[i], sums[group.Main().Edge]);

    bool changed = false;
    for (size_t edge = 0; edge < sums.size(); ++edge)
        changed |= std::abs(sums[edge] - edgeSums[edge]) > 1e-8 * sums[edge];
    edgeSums = std::move(sums);
    return changed;
}

static double MainAmplitude(const TFpaWork& work, const TFpaLineGroup& line) {
    for (const TFpaLineGroup& group : work.Groups)
        if (group.ElementRecord == line.ElementRecord && group.Main().Record->Line == MainLineOfSeries(line.Series))
            return group.Amplitude;
    return 0;
}

std::vector<TFpaLineResult> MeasureLineWeights(TFpaRun& run) {
    std::vector<TFpaLineResult> results;
    for (TFpaWork& work : run.Works) {
        std::vector<double> edgeSums(work.DataSet().AbsorptionEdges.size());
        for (int round = 0; round < 100; ++round) {
            UpdateSecondarySources(run);
            if (!UpdateLineWeights(run, work, edgeSums))
                break;
        }
        for (TFpaLineGroup& group : work.Groups) {
            const double mainAmplitude = IsMeasured(run, group) ? MainAmplitude(work, group) : 0;
            if (mainAmplitude == 0)
                continue;
            TFpaLineEntry& line = group.Main();
            line.RelativeHeight = group.Amplitude / mainAmplitude;
            results.push_back({line.Record, line.Weight, line.RelativeHeight, line.Excitation.Primary});
        }
    }
    return results;
}
