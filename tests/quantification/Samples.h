#pragma once

#include "quantification/FpaSolver.h"
#include "refdata/ReferenceData.h"
#include "refdata/SampleSpectrum.h"

#include <algorithm>
#include <cmath>
#include <vector>

// Alloys and data sets that the tests of the quantification share.

using TComposition = std::vector<TElementValue>;

inline const TComposition STEEL{{24, 0.17}, {25, 0.016}, {26, 0.686}, {28, 0.102}, {29, 0.003}, {42, 0.023}};
inline const TComposition BRASS{{29, 0.58}, {30, 0.39}, {82, 0.03}};
inline const TComposition GOLD{{79, 0.585}, {47, 0.2}, {29, 0.215}};

inline const TXRayDataSet& UsualData() {
    static const TXRayDataSet set = MakeXRayDataSet({}, UsualTubeSetting());
    return set;
}

inline const TXRayDataSet& LightData() {
    static const TXRayDataSet set = MakeXRayDataSet({}, LightTubeSetting());
    return set;
}

// The usual data with a beam of one energy.
inline TXRayDataSet MonochromaticData(double energy) {
    TXRayDataSet set = UsualData();
    for (TPrimaryBeamLine& row : set.PrimaryBeamLines)
        row.Intensity = std::abs(row.Energy - energy) < 0.01;
    return set;
}

// Conditions without counts.
inline TSpectrum EmptySpectrum(double voltage = 40) {
    TSpectrum spectrum;
    spectrum.calibration = DefaultSpectrumCalibration;
    spectrum.channelCount = MAX_CHANNELS;
    spectrum.voltage = voltage;
    spectrum.current = 50;
    spectrum.liveTime = 100;
    return spectrum;
}

// A noisy measurement of ten million counts.
inline TSpectrum Measure(const TComposition& composition, const TXRayDataSet& dataSet = UsualData()) {
    TSpectrum spectrum = ModelSampleSpectrum(dataSet, composition, 1e7);
    AddBackgroundAndNoise(spectrum, 0.05, 1);
    return spectrum;
}

// A job for one spectrum; concentrations are left for the quantification.
inline TFpaInput JobFor(TSpectrum& spectrum, const std::vector<int>& elements,
                        const TXRayDataSet& dataSet = UsualData()) {
    TFpaInput job;
    job.Spectra.push_back({.Spectrum = &spectrum, .DataSet = &dataSet, .StripFactor = 2.2});
    for (const int element : elements)
        job.Elements.push_back({element});
    return job;
}

inline std::vector<int> ElementsOf(const TComposition& composition) {
    std::vector<int> elements;
    for (const TElementValue& part : composition)
        elements.push_back(part.number);
    return elements;
}

// What an instrument without a better selection looks for under the usual conditions.
inline const std::vector<int> DEFAULT_ELEMENTS{19, 20, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 37,
                                               38, 39, 40, 41, 42, 44, 45, 46, 47, 48, 49, 50, 51, 52, 53, 55, 56,
                                               57, 72, 73, 74, 75, 76, 77, 78, 79, 80, 82, 83, 60, 62, 64, 90, 92};

// The spectra of the job as these mass fractions would give them, without noise and background.
inline TFpaResults ModelSpectra(TFpaInput job, const TComposition& composition, double factor) {
    job.Elements.clear();
    for (const TElementValue& part : composition)
        job.Elements.push_back({part.number, 0, part.value});
    TFpaResults results;
    RunFpa(job, {EFpaRunMode::ModelSpectra, true, 0, factor}, {}, results);
    return results;
}

inline double ConcentrationOf(const TFpaResults& results, int element) {
    for (const TFpaElementResult& result : results.Elements)
        if (result.Element.AtomicNumber == element)
            return result.Concentration;
    return -1;
}
