#include "quantification/FpaChecks.h"

#include <algorithm>

int32_t TFpaSolveState::FindElementEntry(int32_t atomicNumber) const {
    const auto found = std::find_if(Elements.begin(), Elements.end(), [atomicNumber](const TFpaElementEntry& element) {
        return element.AtomicNumber == atomicNumber;
    });
    return found == Elements.end() ? -1 : static_cast<int32_t>(found - Elements.begin());
}

int32_t TFpaSolveState::FindAssociationEntry(int32_t atomicNumber, int32_t master) const {
    const int32_t masterEntry = master == 0 ? -1 : FindElementEntry(master);
    if (master != 0 && masterEntry < 0)
        return -1;
    const auto found =
        std::find_if(Associations.begin(), Associations.end(), [&](const TFpaAssociationEntry& association) {
            return association.AtomicNumber == atomicNumber && association.Master == masterEntry;
        });
    return found == Associations.end() ? -1 : static_cast<int32_t>(found - Associations.begin());
}

// The data sets have attenuation coefficients only for these elements. Others are left out of the job and reported as
// not found.
static bool IsKnownAbsorber(int32_t atomicNumber) {
    return atomicNumber >= 1 && atomicNumber <= LAST_ABSORBER;
}

EFpaError CheckFpaElements(const std::vector<TFpaElement>& elements, TFpaSolveState& state) {
    for (const TFpaElement& element : elements) {
        if (!IsKnownAbsorber(element.AtomicNumber))
            continue;
        if (state.FindElementEntry(element.AtomicNumber) >= 0)
            return EFpaError::DuplicateElement;
        TFpaElementEntry& entry = state.Elements.emplace_back();
        entry.AtomicNumber = element.AtomicNumber;
        entry.KnownConcentration = element.KnownConcentration;
        entry.HasStandards = element.HasStandards;
        entry.Concentration = element.Concentration;
        state.ConcentrationSum += element.Concentration;
    }
    return state.Elements.empty() ? EFpaError::NoElements : EFpaError::None;
}

EFpaError CheckFpaAssociations(const std::vector<TElementAssociation>& associations, TFpaSolveState& state) {
    for (const TElementAssociation& association : associations) {
        // The compound of an element that is not analysed is no part of the sample, so it conflicts with nothing.
        const int32_t master = state.FindElementEntry(association.Master);
        if (!IsKnownAbsorber(association.AtomicNumber) || (association.Master != 0 && master < 0))
            continue;
        if (state.FindElementEntry(association.AtomicNumber) >= 0 ||
            state.FindAssociationEntry(association.AtomicNumber, association.Master) >= 0)
            return EFpaError::DuplicateElement;
        if (association.Master == 0) {
            state.Associations.push_back({association.AtomicNumber, association.Amount, -1, 0, association.Amount});
            state.FixedTotal += association.Amount;
            continue;
        }
        if (association.Factor > 0 && association.Amount >= 0 && association.Amount <= 1)
            state.Associations.push_back({association.AtomicNumber, 0, master, association.Factor, association.Amount});
    }
    return state.FixedTotal >= 0 && state.FixedTotal <= 1 ? EFpaError::None : EFpaError::BadFixedConcentration;
}

static int32_t FindGroup(const TFpaWork& work, int32_t atomicNumber, ESeries series) {
    const auto found = std::find_if(work.Groups.begin(), work.Groups.end(), [&](const TFpaLineGroup& group) {
        return group.ElementRecord->Atomic == atomicNumber && group.Series == series;
    });
    return found == work.Groups.end() ? -1 : static_cast<int32_t>(found - work.Groups.begin());
}

// Pairs the group of a link element in this spectrum with the one in the spectrum it is linked to.
static EFpaError AddLinkPair(TFpaRun& run, int32_t workIndex, int32_t atomicNumber) {
    const int32_t entry = run.State.FindElementEntry(atomicNumber);
    if (entry < 0 || run.State.Elements[entry].Group < 0)
        return EFpaError::None;
    const TFpaElementEntry& element = run.State.Elements[entry];
    const ESeries series = run.GroupOf(element)->Series;

    TFpaWork& work = run.Works[workIndex];
    int32_t target = element.Work;
    if (target == workIndex) {
        if (run.Works.size() != 2)
            return EFpaError::BadLinks;
        target = 1 - workIndex;
    }
    const TFpaLinkPair pair{FindGroup(work, atomicNumber, series), FindGroup(run.Works[target], atomicNumber, series)};
    if (pair.DependentGroup < 0 || pair.TargetGroup < 0)
        return EFpaError::None;
    if (work.LinkTarget >= 0 && work.LinkTarget != target)
        return EFpaError::BadLinks;
    work.LinkTarget = target;
    work.LinkPairs.push_back(pair);
    return EFpaError::None;
}

EFpaError CheckFpaLinks(TFpaRun& run) {
    if (run.Works.size() < 2)
        return EFpaError::None;
    bool allLink = true;
    for (int32_t i = 0; i < static_cast<int32_t>(run.Works.size()); ++i) {
        const std::vector<int32_t>& elements = run.Works[i].Source->LinkElements;
        allLink &= !elements.empty();
        for (const int32_t atomicNumber : elements)
            if (const EFpaError error = AddLinkPair(run, i, atomicNumber); error != EFpaError::None)
                return error;
    }
    return allLink ? EFpaError::BadLinks : EFpaError::None;
}
