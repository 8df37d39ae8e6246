#pragma once

#include "document/CompareSpectrum.h"

#include <array>
#include <optional>
#include <span>
#include <string_view>

// The colours that entries get in turn, and which of them are taken.
struct TComparePalette {
    static constexpr size_t SIZE = 20;
    std::array<uint8_t, SIZE> taken{};

    // The first free colour; when there is none, all become free again.
    int32_t AllocColour();
    // Colours outside the palette are ignored.
    void MarkColourUsed(int32_t colour);
    void ReleaseColour(int32_t colour);
};

// What the user sets for an entry.
struct TCompareProperties {
    std::string name;
    int32_t colour = 0;
    EDrawMode drawMode = EDrawMode::Line;
    std::optional<std::vector<TCompareTerm>> terms; // none: they stay as they are
};

// The curves of one document. The first entry is the document's own spectrum and is always there. Terms refer only to
// entries of the list and never form a circle. The document calls Update after every change, so that whoever reads a
// document's comparison finds current values, as many in each entry as the document has channels.
class CComparison {
  public:
    CComparison();

    const std::vector<TCompareSpectrum>& Entries() const { return m_entries; }
    const TCompareSpectrum& Own() const { return m_entries.front(); }
    // Null when it is not in the list.
    const TCompareSpectrum* Find(EEntryId id) const;
    // The entry that is selected in the legend; null when there is none.
    const TCompareSpectrum* Current() const { return Find(m_current); }
    const TComparePalette& Palette() const { return m_palette; }
    bool IsInCompareList(const std::filesystem::path& path) const;
    // Entries and terms together. With more of them the program would run short of memory and time.
    static constexpr size_t MOST_PARTS = 1000;
    size_t CountParts() const;

    // With the display off, the own spectrum is drawn and nothing else.
    bool IsDisplayOn() const { return m_displayOn; }
    void SetDisplayOn(bool on) { m_displayOn = on; }
    bool IsDrawn(const TCompareSpectrum& entry) const { return m_displayOn ? entry.Visible : &entry == &Own(); }
    // What ticking an entry's check box does, for this entry or for all. With the display off it switches it on.
    void Tick(EEntryId id, bool ticked, bool all);
    void Select(EEntryId id) { m_current = id; }

    // Adds an entry as it is.
    EEntryId Append(TCompareSpectrum entry);
    // Adds a spectrum with the next free colour, numbered after its namesakes.
    EEntryId AddSpectrum(TCompareSpectrum entry);
    // The new entry becomes the current one.
    EEntryId AddCombination(const TCompareProperties& properties);
    // Terms that would refer to nothing or close a circle are left out.
    void SetProperties(EEntryId id, const TCompareProperties& properties);
    // Removes the entry and every term that refers to it. The own spectrum stays.
    void Remove(EEntryId id);

    // The entries that add this one up, directly or through others, in the order of the list.
    std::vector<const TCompareSpectrum*> Dependents(EEntryId id) const;
    // The highest number among the entries of this name; none when there is no such entry.
    std::optional<int32_t> MaxInstanceNumber(std::string_view name) const;

    void SetOwnFile(const std::filesystem::path& path);
    void SetOwnColour(int32_t colour);
    void SetDrawMode(EEntryId id, EDrawMode mode);

    // Leaves a fresh own entry alone in the list.
    void Reset(int32_t colour, EDrawMode mode);
    // Takes the entries of a file, the own one first. Those that refer to a missing entry or to themselves, at any
    // depth, are left out.
    void Load(std::vector<TCompareSpectrum> entries, EEntryId current, const TComparePalette& palette);

    // Derives what is out of date from the document's spectrum.
    void Update(const TSpectrum& own, bool isLight, const TCompareRules& rules);

  private:
    // What the counts of the other spectra were derived for.
    struct TBasis {
        TDoubleTriple scale;
        int channelCount = 0;
        TCompareRules rules;
        bool operator==(const TBasis&) const = default;
    };

    TCompareSpectrum* FindEntry(EEntryId id);
    std::vector<TCompareTerm> UsableTerms(EEntryId id, std::span<const TCompareTerm> terms) const;
    int32_t TakeInstanceNumber(std::string_view name);
    void ReleaseInstanceNumber(std::string_view name, int32_t number);
    void ShiftInstanceNumber(std::string_view name, int32_t number, int32_t delta);

    std::vector<TCompareSpectrum> m_entries;
    EEntryId m_current = EEntryId::None;
    int32_t m_lastId = 0;
    TComparePalette m_palette;
    bool m_displayOn = false;
    TBasis m_basis;
};
