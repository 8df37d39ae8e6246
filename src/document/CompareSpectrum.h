#pragma once

#include "document/ScaleSettings.h"
#include "platform/Result.h"
#include "spectrum/Spectrum.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

enum class EDrawMode : int32_t { Points, Line, Bars };
// A stored number that is no mode gives the line.
EDrawMode DrawModeFromNumber(int32_t number);

// Names an entry for as long as its document lives, wherever it stands in the list.
enum class EEntryId : int32_t { None };

// One summand of a combination.
struct TCompareTerm {
    EEntryId Entry = EEntryId::None;
    double Factor = 1;
    // Files may hold terms that name a spectrum file in place of an entry. They are kept, and add nothing.
    bool FromFile = false;
    std::string Name;
    char Operator = '+';
    bool operator==(const TCompareTerm&) const = default;
};

// One curve of a document's plot: its own spectrum, another spectrum, or a combination of other entries.
struct TCompareSpectrum {
    EEntryId Id = EEntryId::None;
    std::string Name;
    int32_t InstanceNumber = 0; // tells entries of one name apart
    std::filesystem::path Path; // of its file, or a label
    bool Visible = true;
    int32_t Colour = 0; // 0x00BBGGRR
    EDrawMode DrawMode = EDrawMode::Line;
    double OwnFactor = 1;
    double StoredValue = 0; // carried from file to file
    std::vector<TCompareTerm> Terms;
    // As it was measured, on its own energy scale; null in a combination.
    std::shared_ptr<const TSpectrum> Source;
    bool Invalid = false; // it refers to nothing; no comparison keeps such an entry
    // Its file, or one that it adds up, is not there at the moment. It is kept and draws nothing.
    bool Missing = false;
    bool IsComputed = false; // from the document's own spectrum, whose scale it takes

    // The comparison derives the rest, by channel of the document.
    std::vector<uint32_t> Counts;     // empty in a combination
    std::vector<uint32_t> Background; // empty while neither subtraction nor scaling needs it
    std::vector<double> Values;       // as they are drawn; a combination's may be negative
    double ScaleFactor = 1;           // by which the counts were divided; never 0

    bool HasOwnSpectrum() const { return Source != nullptr; }
    std::string DisplayName() const;
    // 0 outside the spectrum.
    double ValueAt(int channel) const;
    // Null when the entry is no summand of this one.
    const TCompareTerm* FindTerm(EEntryId entry) const;
};

// An entry for a spectrum file of either kind, named after it.
TResult<TCompareSpectrum> ReadSpectrumCounts(const std::filesystem::path& path);
// An entry for a spectrum that has no file. It is gone when its document is opened again.
TCompareSpectrum MakeCompareSpectrum(std::string label, const TSpectrum& spectrum, int32_t colour);

// What the shown values depend on beside the counts.
struct TCompareRules {
    TScaleSettings scale;
    bool subtractBackground = false;
    // The product's presets stand in for times that a spectrum lacks, s.
    double presetLiveTime = 0;
    double presetRealTime = 0;
    // For finding the background of usual and of light-element spectra.
    double stripFactor = 0;
    double lightStripFactor = 0;
    bool operator==(const TCompareRules&) const = default;

    bool NeedsBackground() const { return subtractBackground || scale.Is(ERelativeScale::BackgroundRangeMean); }
};

// The counts of a spectrum at the energies of another scale's channels, interpolated and rounded.
std::vector<uint32_t> ResampleOverlay(const TSpectrum& source, const TDoubleTriple& scale, int channelCount);
// The divisor of an entry with a spectrum, from its Counts and Background on the given scale; 1 where the rule gives
// none that makes sense.
double GetCompareScaleFactor(const TCompareSpectrum& entry, const TDoubleTriple& scale, const TCompareRules& rules);
// False when the scaling goes by a time that the entry's spectrum lacks.
bool CheckScalable(const TCompareSpectrum& entry, const TScaleSettings& scale);
