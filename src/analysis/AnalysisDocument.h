#pragma once

#include "common/ElementValues.h"
#include "products/MeasuringConditions.h"
#include "results/AnalysisResult.h"
#include "xraydata/ElementSelection.h"

#include <optional>
#include <span>
#include <vector>

// An element whose lines are marked in the picture of the spectrum.
struct TResultElementMarker {
    int32_t number = 0;
    double intensity = 0; // whole counts
    int32_t series = 0;
};

// What is drawn of a result over the spectrum.
struct TDrawnResult {
    EResultKind kind = EResultKind::Empty;
    std::span<const uint32_t> background; // of the fit, by channel
    std::span<const uint32_t> fit;        // with the background
    std::vector<TResultElementMarker> elements;
};

// What the processing needs of a spectrum document. The program's documents implement it, and tests.
class CAnalysisDocument {
  public:
    virtual ~CAnalysisDocument() = default;

    // The other document of a main and light pair; null when there is none.
    virtual CAnalysisDocument* GetTwin() = 0;
    virtual bool IsLight() const = 0;

    virtual const TSpectrum& GetSpectrum() const = 0;
    virtual const std::string& GetInstrument() const = 0; // its serial number; empty: not known
    virtual bool IsCalculated() const = 0;                // from others or from a model, and not measured
    TMeasuringConditions GetConditions() const { return ConditionsOf(GetSpectrum(), GetInstrument()); }
    virtual const TElementList& GetMarkedElements() const = 0;

    // Whether a processing run has changed the calibration. The spectrum file keeps it.
    virtual bool IsCalibrationAdjusted() const = 0;
    virtual void AdjustCalibration(const TSpectrumCalibration& calibration) = 0;

    virtual void ClearResult() = 0;
    // The document adds where the result comes from, and keeps its own copy of the curves. Its windows show them when
    // they are refreshed, after both documents of a pair have theirs.
    virtual void SetResult(const TExarResult& result, const TDrawnResult& shown) = 0;
    virtual void RefreshViews() = 0;
};
