#pragma once

#include "common/Elements.h"
#include "spectrum/Spectrum.h"
#include "spectrum/SpectrumCorrections.h"
#include "xraydata/GrossFormula.h"
#include "xraydata/XRayDataSet.h"

#include <cstdint>
#include <vector>

// One job of the quantification by fundamental parameters. Energies are in keV, concentrations are mass fractions,
// intensities are peak areas in counts, times are in seconds, currents in µA. What a pointer names belongs to the
// caller and must outlive the run and the reading of its results.

enum class EFpaRunMode : int32_t {
    None,
    NetIntensities,
    Concentrations,
    Sensitivities,    // from a sample of known composition
    LineWeights,      // each line fitted alone: its share of its edge's emission
    TheoreticalLines, // no spectrum needed
    ModelSpectra,     // from the given concentrations
};

struct TFpaRunOptions {
    EFpaRunMode Mode = EFpaRunMode::None;
    bool KeepFitRecords = false;
    int32_t ReferenceElement = 0; // keeps its sensitivity in mode Sensitivities
    double Factor = 1;            // of the amplitudes in mode ModelSpectra
};

struct TFpaElement {
    int32_t AtomicNumber = 0;
    int32_t SpectrumIndex = 0;       // where the element is analysed
    double Concentration = 0;        // 0: not known
    bool KnownConcentration = false; // keeps its sensitivity (Sensitivities) and its line ratios (LineWeights)
    bool HasStandards = false;       // which show what its neighbours leave at its line
    bool operator==(const TFpaElement&) const = default;
};

// The unmeasured rest of the sample, estimated from scattered radiation.
struct TFpaBalance {
    int32_t SpectrumIndex = -1;       // -1: no balance
    double EffectiveAtomicNumber = 0; // 0: 13
    double Concentration = 0;
    double Coefficient = 0;    // concentration for each corrected scattered count
    double Threshold = 0;      // least share of scattered counts
    bool WhenUnlinked = false; // only when two spectra cannot be linked
};

struct TFpaRegion {
    double Low = 0;
    double High = 0; // 0: no region
    double StripFactor = 0;
};

// The gas between tube, sample and detector, against the one under which the sensitivities were established.
struct TFpaPathAbsorber {
    std::vector<TElementValue> Composition; // mass fractions; empty: no correction
    double Density = 0;                     // densities in g/cm³, paths in cm
    double ReferenceDensity = 0;
    double PrimaryPath = 0;
    double FluorescencePath = 0;
};

struct TFpaCustomBackground {
    const TSpectrum* Reference = nullptr; // none: no background at all
    TCustomBgNorm Normalization;          // NotSet: the background is stripped from the spectrum itself
};

struct TFpaSpectrum {
    TSpectrum* Spectrum = nullptr; // recalibration writes its calibration; none in mode TheoreticalLines
    const TXRayDataSet* DataSet = nullptr;
    TEscapeSumParams EscapeSum;
    double StripFactor = 0;

    std::vector<int32_t> LinkElements;        // link this spectrum to the other one
    std::vector<int32_t> CalibrationElements; // may recalibrate it; empty: all
    TFpaCustomBackground CustomBackground;
    std::vector<TFpaRegion> BackgroundRegions; // stripped with their own factor
    TFpaRegion MeasuredRegion;                 // not modelled by lines but taken from the net counts
    TFpaPathAbsorber PathAbsorber;
};

// A measured line profile of area 1 in standard deviations; without values the profile is Gaussian.
struct TFpaLineShape {
    double lower = 0;
    double upper = 0;
    double samplesPerUnit = 0;
    std::vector<double> values;
};

// Areal density as the product of both; either 0: infinitely thick.
struct TFpaSampleThickness {
    double density = 0;
    double thickness = 0;
};

struct TFpaInput {
    std::vector<TFpaSpectrum> Spectra; // one, or the heavy and the light spectrum of a sample
    std::vector<TFpaElement> Elements; // results come in this order
    std::vector<TElementAssociation> Associations;
    TFpaBalance Balance;
    TFpaLineShape LineShape;
    // Lines that the instrument itself makes: intensity per µA·s, and a factor of what remains.
    std::vector<TElementValuePair> SpuriousIntensities;
    TFpaSampleThickness SampleThickness;
};
