#pragma once

#include "analysis/AnalysisDocument.h"

#include <vector>

constexpr const char* INSTRUMENT = "SIM-1";

// A document, and what the processing did to it.
class CTestDocument : public CAnalysisDocument {
  public:
    explicit CTestDocument(const TSpectrum& measured, bool isLight = false) : spectrum(measured), light(isLight) {}

    TSpectrum spectrum;
    std::string instrument = INSTRUMENT;
    bool light;
    bool calculated = false;
    TElementList marked;
    CTestDocument* twin = nullptr;
    bool calibrationAdjusted = false;
    std::optional<TExarResult> result = TExarResult(); // of earlier processing

    TDrawnResult shown; // its curves are here:
    std::vector<uint32_t> shownFit;
    std::vector<uint32_t> shownBackground;
    int refreshes = 0; // with the results of both documents of a pair

    CAnalysisDocument* GetTwin() override { return twin; }
    bool IsLight() const override { return light; }
    const TSpectrum& GetSpectrum() const override { return spectrum; }
    const std::string& GetInstrument() const override { return instrument; }
    bool IsCalculated() const override { return calculated; }
    const TElementList& GetMarkedElements() const override { return marked; }
    bool IsCalibrationAdjusted() const override { return calibrationAdjusted; }
    void AdjustCalibration(const TSpectrumCalibration& calibration) override {
        spectrum.calibration = calibration;
        calibrationAdjusted = true;
    }
    void ClearResult() override { result.reset(); }
    void SetResult(const TExarResult& newResult, const TDrawnResult& newShown) override {
        result = newResult;
        shown = newShown;
        shownFit.assign(shown.fit.begin(), shown.fit.end());
        shownBackground.assign(shown.background.begin(), shown.background.end());
        shown.fit = shown.background = {};
    }
    void RefreshViews() override { refreshes += !twin || twin->shown.kind == shown.kind; }
};
