#pragma once

#include "common/ElementValues.h"
#include "results/AnalysisResult.h"
#include "xraydata/ElementSelection.h"

#include <optional>
#include <span>
#include <vector>

// What the processing needs of spectrum documents and of the windows that show them. Both implement it, and tests.

class CAnalysisView;

class CAnalysisDocument {
  public:
    virtual ~CAnalysisDocument() = default;

    virtual CAnalysisView& GetView() = 0;
    // The other document of a main and light pair; null when there is none.
    virtual CAnalysisDocument* GetTwin() = 0;
    virtual bool IsLight() const = 0;

    virtual const TSpectrum& GetSpectrum() const = 0;
    virtual const TElementList& GetMarkedElements() const = 0;

    virtual void SetCalibration(const TSpectrumCalibration& calibration) = 0;
    // Whether a processing run has changed the calibration. The spectrum file keeps it.
    virtual bool IsCalibrationAdjusted() const = 0;
    virtual void MarkCalibrationAdjusted() = 0;

    virtual void ClearResult() = 0;
    // The document adds where the result comes from.
    virtual void SetResult(const TExarResult& result) = 0;
};

// An element whose lines are marked in the picture of the spectrum.
struct TResultElementMarker {
    int32_t number = 0;
    double intensity = 0; // whole counts
    int32_t series = 0;
};

struct TShownResult {
    EResultKind kind = EResultKind::Empty;
    std::span<const uint32_t> background; // of the fit, by channel
    std::span<const uint32_t> fit;        // with the background
    std::vector<TResultElementMarker> elements;
    std::optional<TElementValues> regressionIntensities; // only of a calibration
};

// Commands that the view gets after a run that adjusted the calibration, or should have.
enum ECalibrationCommand {
    ID_CALIBRATION_ADJUSTED = 41028,
    ID_CALIBRATION_CHANGED_MUCH = 41029,
    ID_CALIBRATION_NOT_ADJUSTED = 41030,
};

class CAnalysisView {
  public:
    virtual ~CAnalysisView() = default;

    virtual CAnalysisDocument& GetDocument() = 0;

    // The view keeps its own copy. It shows the result when it is refreshed, after all views of a pair have theirs.
    virtual void SetShownResult(const TShownResult& result) = 0;
    virtual void RefreshShownResult() = 0;

    // Runs after the present command.
    virtual void PostCommand(int command) = 0;
    virtual void OpenReport() = 0;
};
