#pragma once

#include "analysis/AnalysisDocument.h"

#include <vector>

// A document with its view, and what the processing did to them.
class CTestDocument : public CAnalysisDocument, public CAnalysisView {
  public:
    explicit CTestDocument(const TSpectrum& measured, bool isLight = false) : spectrum(measured), light(isLight) {}

    TSpectrum spectrum;
    bool light;
    TElementList marked;
    CTestDocument* twin = nullptr;
    bool calibrationAdjusted = false;
    std::optional<TExarResult> result = TExarResult(); // of earlier processing

    TShownResult shown; // its curves are here:
    std::vector<uint32_t> shownFit;
    std::vector<uint32_t> shownBackground;
    int refreshes = 0; // with the results of both documents of a pair
    std::vector<int> commands;
    int reports = 0;

    CAnalysisView& GetView() override { return *this; }
    CAnalysisDocument* GetTwin() override { return twin; }
    bool IsLight() const override { return light; }
    const TSpectrum& GetSpectrum() const override { return spectrum; }
    const TElementList& GetMarkedElements() const override { return marked; }
    void SetCalibration(const TSpectrumCalibration& calibration) override { spectrum.calibration = calibration; }
    bool IsCalibrationAdjusted() const override { return calibrationAdjusted; }
    void MarkCalibrationAdjusted() override { calibrationAdjusted = true; }
    void ClearResult() override { result.reset(); }
    void SetResult(const TExarResult& newResult) override { result = newResult; }

    CAnalysisDocument& GetDocument() override { return *this; }
    void SetShownResult(const TShownResult& newResult) override {
        shown = newResult;
        shownFit.assign(shown.fit.begin(), shown.fit.end());
        shownBackground.assign(shown.background.begin(), shown.background.end());
        shown.fit = shown.background = {};
    }
    void RefreshShownResult() override { refreshes += !twin || twin->shown.kind == shown.kind; }
    void PostCommand(int command) override { commands.push_back(command); }
    void OpenReport() override { reports++; }
};
