#include "document/Comparison.h"

#include "document/SpectrumNames.h"
#include "spectrum/SpectrumOperations.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <utility>

static constexpr std::array<int32_t, TComparePalette::SIZE> COLOURS = {
    0x00FFFF, 0x0000FF, 0x00FF00, 0xFF8000, 0xC0C0C0, 0x0080FF, 0x80FF80, 0xFFFF80, 0xFF80FF, 0xFF8080,
    0x8080FF, 0xFFFFFF, 0xFF00FF, 0x8000FF, 0x80FF00, 0x80FFFF, 0x00FF80, 0xC080FF, 0x80C0C0, 0xC0C080};

static void SetTaken(TComparePalette& palette, int32_t colour, bool isTaken) {
    if (const auto found = std::ranges::find(COLOURS, colour); found != COLOURS.end())
        palette.taken[found - COLOURS.begin()] = isTaken;
}

int32_t TComparePalette::AllocColour() {
    if (std::ranges::find(taken, 0) == taken.end())
        taken = {};
    const int32_t colour = COLOURS[std::ranges::find(taken, 0) - taken.begin()];
    MarkColourUsed(colour);
    return colour;
}

void TComparePalette::MarkColourUsed(int32_t colour) {
    SetTaken(*this, colour, true);
}

void TComparePalette::ReleaseColour(int32_t colour) {
    SetTaken(*this, colour, false);
}

// The positions of the entries in an order in which each comes after those that it adds up. It lacks the entries that
// are invalid, that refer to no entry, that stand in a circle, and all that depend on one of these.
static std::vector<size_t> ComputingOrder(const std::vector<TCompareSpectrum>& entries) {
    std::vector<size_t> order;
    std::vector<size_t> openTerms(entries.size());
    std::unordered_map<EEntryId, std::vector<size_t>> users;
    for (size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].Invalid)
            continue;
        for (const TCompareTerm& term : entries[i].Terms)
            if (!term.FromFile) {
                users[term.Entry].push_back(i);
                ++openTerms[i];
            }
        if (openTerms[i] == 0)
            order.push_back(i);
    }
    for (size_t done = 0; done < order.size(); ++done)
        for (const size_t user : users[entries[order[done]].Id])
            if (--openTerms[user] == 0)
                order.push_back(user);
    return order;
}

CComparison::CComparison() {
    Reset(COLOURS.front(), EDrawMode::Line);
}

const TCompareSpectrum* CComparison::Find(EEntryId id) const {
    const auto found = std::ranges::find(m_entries, id, &TCompareSpectrum::Id);
    return found == m_entries.end() ? nullptr : &*found;
}

TCompareSpectrum* CComparison::FindEntry(EEntryId id) {
    return const_cast<TCompareSpectrum*>(Find(id));
}

size_t CComparison::CountParts() const {
    size_t count = m_entries.size();
    for (const TCompareSpectrum& entry : m_entries)
        count += entry.Terms.size();
    return count;
}

bool CComparison::IsInCompareList(const std::filesystem::path& path) const {
    return std::ranges::find(m_entries, path, &TCompareSpectrum::Path) != m_entries.end();
}

void CComparison::Tick(EEntryId id, bool ticked, bool all) {
    TCompareSpectrum* chosen = FindEntry(id);
    if (!chosen || IsDrawn(*chosen) == ticked)
        return;
    for (TCompareSpectrum& entry : m_entries)
        entry.Visible = all || &entry == chosen ? ticked : IsDrawn(entry);
    m_displayOn = true;
}

EEntryId CComparison::Append(TCompareSpectrum entry) {
    entry.Id = static_cast<EEntryId>(++m_lastId);
    entry.Counts.clear();
    entry.Terms = UsableTerms(entry.Id, entry.Terms);
    return m_entries.emplace_back(std::move(entry)).Id;
}

EEntryId CComparison::AddSpectrum(TCompareSpectrum entry) {
    entry.Colour = m_palette.AllocColour();
    entry.InstanceNumber = MaxInstanceNumber(entry.Name).value_or(-1) + 1;
    return Append(std::move(entry));
}

EEntryId CComparison::AddCombination(const TCompareProperties& properties) {
    m_current = Append({.Colour = m_palette.AllocColour()});
    SetProperties(m_current, properties);
    return m_current;
}

void CComparison::SetProperties(EEntryId id, const TCompareProperties& properties) {
    TCompareSpectrum* entry = FindEntry(id);
    if (!entry)
        return;
    if (properties.colour != entry->Colour) {
        m_palette.ReleaseColour(entry->Colour);
        m_palette.MarkColourUsed(entry->Colour = properties.colour);
    }
    if (properties.name != entry->Name) {
        ReleaseInstanceNumber(entry->Name, entry->InstanceNumber);
        entry->InstanceNumber = TakeInstanceNumber(properties.name);
        entry->Name = properties.name;
        entry->Counts.clear(); // the name says whether its background is that of a light-element spectrum
    }
    entry->DrawMode = properties.drawMode;
    if (properties.terms)
        entry->Terms = UsableTerms(id, *properties.terms);
}

std::vector<TCompareTerm> CComparison::UsableTerms(EEntryId id, std::span<const TCompareTerm> terms) const {
    const std::vector<const TCompareSpectrum*> dependents = Dependents(id);
    std::vector<TCompareTerm> usable;
    for (const TCompareTerm& term : terms) {
        const TCompareSpectrum* summand = Find(term.Entry);
        if (term.FromFile || (summand && term.Entry != id && std::ranges::count(dependents, summand) == 0))
            usable.push_back(term);
    }
    return usable;
}

void CComparison::Remove(EEntryId id) {
    const TCompareSpectrum* removed = Find(id);
    if (!removed || removed == &Own())
        return;
    m_palette.ReleaseColour(removed->Colour);
    ReleaseInstanceNumber(removed->Name, removed->InstanceNumber);
    m_entries.erase(m_entries.begin() + (removed - m_entries.data()));
    for (TCompareSpectrum& entry : m_entries)
        std::erase_if(entry.Terms, [id](const TCompareTerm& term) { return term.Entry == id; });
}

std::vector<const TCompareSpectrum*> CComparison::Dependents(EEntryId id) const {
    std::set<EEntryId> reached{id};
    for (const size_t position : ComputingOrder(m_entries))
        for (const TCompareTerm& term : m_entries[position].Terms)
            if (reached.contains(term.Entry))
                reached.insert(m_entries[position].Id);

    std::vector<const TCompareSpectrum*> dependents;
    for (const TCompareSpectrum& entry : m_entries)
        if (entry.Id != id && reached.contains(entry.Id))
            dependents.push_back(&entry);
    return dependents;
}

std::optional<int32_t> CComparison::MaxInstanceNumber(std::string_view name) const {
    std::optional<int32_t> highest;
    for (const TCompareSpectrum& entry : m_entries)
        if (entry.Name == name)
            highest = std::max(highest.value_or(entry.InstanceNumber), entry.InstanceNumber);
    return highest;
}

// A namesake without a number gets the number 1.
int32_t CComparison::TakeInstanceNumber(std::string_view name) {
    if (MaxInstanceNumber(name) == 0)
        ShiftInstanceNumber(name, 0, +1);
    return MaxInstanceNumber(name).value_or(-1) + 1;
}

// The higher numbers move down. When one of a pair numbered 1 and 2 goes, the other loses its number.
void CComparison::ReleaseInstanceNumber(std::string_view name, int32_t number) {
    int lowered = 0;
    for (TCompareSpectrum& entry : m_entries)
        if (entry.Name == name && entry.InstanceNumber > number) {
            --entry.InstanceNumber;
            ++lowered;
        }
    if (number > 0 && number + lowered == 2)
        ShiftInstanceNumber(name, 1, -1);
}

void CComparison::ShiftInstanceNumber(std::string_view name, int32_t number, int32_t delta) {
    for (TCompareSpectrum& entry : m_entries)
        if (entry.Name == name && entry.InstanceNumber == number)
            entry.InstanceNumber += delta;
}

void CComparison::SetOwnFile(const std::filesystem::path& path) {
    m_entries.front().Path = path;
    m_entries.front().Name = path.empty() ? "Untitled.wyv" : path.filename().string();
}

void CComparison::SetOwnColour(int32_t colour) {
    SetProperties(Own().Id, {.name = Own().Name, .colour = colour, .drawMode = Own().DrawMode});
}

void CComparison::SetDrawMode(EEntryId id, EDrawMode mode) {
    if (TCompareSpectrum* entry = FindEntry(id))
        entry->DrawMode = mode;
}

void CComparison::Reset(int32_t colour, EDrawMode mode) {
    m_entries.clear();
    m_palette = {};
    m_palette.MarkColourUsed(colour);
    Append({.Colour = colour, .DrawMode = mode, .Source = std::make_shared<TSpectrum>()});
    SetOwnFile({});
}

void CComparison::Load(std::vector<TCompareSpectrum> entries, EEntryId current, const TComparePalette& palette) {
    m_palette = palette;
    if (entries.empty()) {
        m_palette.MarkColourUsed(Own().Colour);
        return;
    }
    TCompareSpectrum& own = entries.front();
    own.Source = Own().Source;
    own.Invalid = false;
    own.Terms.clear();
    m_entries = std::move(entries);
    m_current = current;

    std::set<EEntryId> broken;
    for (const TCompareSpectrum& entry : m_entries) {
        m_lastId = std::max(m_lastId, static_cast<int32_t>(entry.Id));
        broken.insert(entry.Id);
    }
    for (const size_t position : ComputingOrder(m_entries))
        broken.erase(m_entries[position].Id);
    for (const EEntryId id : broken)
        Remove(id);
}

static std::vector<uint32_t> FindBackground(const TCompareSpectrum& entry, const TDoubleTriple& scale,
                                            double stripFactor) {
    TSpectrum spectrum{.calibration = {scale, entry.Source->calibration.width},
                       .channelCount = static_cast<uint32_t>(entry.Counts.size())};
    std::ranges::copy(entry.Counts, spectrum.counts.begin());
    const TBackgroundAndNet parts = ComputeBackground(spectrum, {0, spectrum.ChannelCount()}, stripFactor);
    return {parts.background.counts.begin(), parts.background.counts.begin() + spectrum.ChannelCount()};
}

static void ComputeOwnValues(TCompareSpectrum& entry, bool subtractBackground) {
    for (size_t channel = 0; channel < entry.Counts.size(); ++channel) {
        const double background = subtractBackground ? entry.Background[channel] : 0;
        entry.Values[channel] = std::max(0.0, entry.Counts[channel] * entry.OwnFactor - background) / entry.ScaleFactor;
    }
}

void CComparison::Update(const TSpectrum& own, bool isLight, const TCompareRules& rules) {
    const TBasis basis{own.calibration.energy, own.ChannelCount(), rules};
    const bool isNewBasis = basis != std::exchange(m_basis, basis);
    m_entries.front().Source = std::make_shared<TSpectrum>(own);

    for (const size_t position : ComputingOrder(m_entries)) {
        TCompareSpectrum& entry = m_entries[position];
        const bool isOwn = position == 0;
        if (entry.HasOwnSpectrum() && (isOwn || isNewBasis || entry.Counts.empty())) {
            entry.Counts = isOwn ? std::vector(own.Counts().begin(), own.Counts().end())
                                 : ResampleOverlay(*entry.Source, basis.scale, basis.channelCount);
            const bool isLightEntry = isOwn ? isLight : HasSpectrumExtension(entry.Name, true);
            entry.Background.clear();
            if (rules.NeedsBackground())
                entry.Background =
                    FindBackground(entry, basis.scale, isLightEntry ? rules.lightStripFactor : rules.stripFactor);
            entry.ScaleFactor = GetCompareScaleFactor(entry, basis.scale, rules);
        }
        if (entry.IsComputed)
            entry.ScaleFactor = Own().ScaleFactor;

        entry.Values.assign(basis.channelCount, 0);
        const auto isMissing = [this](const TCompareTerm& term) {
            const TCompareSpectrum* summand = Find(term.Entry);
            return summand && summand->Missing;
        };
        if (!entry.HasOwnSpectrum())
            entry.Missing = std::ranges::any_of(entry.Terms, isMissing);
        if (entry.Missing)
            continue;
        ComputeOwnValues(entry, rules.subtractBackground);
        for (const TCompareTerm& term : entry.Terms)
            if (const TCompareSpectrum* summand = Find(term.Entry))
                for (int channel = 0; channel < basis.channelCount; ++channel)
                    entry.Values[channel] += summand->Values[channel] * term.Factor;
    }
}
