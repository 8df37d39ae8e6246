#include "Bench.h"

#include "quantification/FpaSolver.h"
#include "refdata/ReferenceData.h"
#include "refdata/SampleSpectrum.h"

#include <vector>

// One spectrum of steel, ten million counts, with the elements that an instrument looks for by default.
struct TQuantificationBench {
    TXRayDataSet dataSet;
    TSpectrum spectrum;
    TFpaInput job;

    void Prepare() {
        dataSet = MakeXRayDataSet({}, UsualTubeSetting());
        const std::vector<TElementValue> composition{{24, 0.17},  {25, 0.016}, {26, 0.686},
                                                     {28, 0.102}, {29, 0.003}, {42, 0.023}};
        spectrum = ModelSampleSpectrum(dataSet, composition, 1e7);
        AddBackgroundAndNoise(spectrum, 0.05, 1);
        job = {};
        job.Spectra.push_back({.Spectrum = &spectrum, .DataSet = &dataSet, .StripFactor = 2.2});
        for (const int element :
             {19, 20, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 37, 38, 39, 40, 41, 42, 44, 45, 46, 47,
              48, 49, 50, 51, 52, 53, 55, 56, 57, 72, 73, 74, 75, 76, 77, 78, 79, 80, 82, 83, 60, 62, 64, 90, 92})
            job.Elements.push_back({element});
    }

    // As products have it by default: all artefacts are modelled.
    void Run(EFpaPrecision precision) {
        TFpaSettings settings = DefaultFpaSettings(precision);
        ClearArtefactThresholds(settings);
        TFpaResults results;
        Need(RunFpa(job, {EFpaRunMode::Concentrations, true}, settings, results) == EFpaError::None);
    }
};

static TQuantificationBench steel;

static const CBenchRow exact(
    "quantification: default elements, exact secondary fluorescence", [] { steel.Prepare(); },
    [] { steel.Run(EFpaPrecision::Thorough); });
static const CBenchRow fast(
    "quantification: default elements, fast secondary fluorescence", [] { steel.Prepare(); },
    [] { steel.Run(EFpaPrecision::Fast); });
