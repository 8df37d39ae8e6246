#pragma once

#include "products/StopRule.h"

class CWyvDoc;

// What the acquisition bar shows of a document.
struct TAcquisitionStatus {
    int progress = 0; // per cent
    bool isProgressValid = false;
    int deadTime = 0;          // per cent
    std::string remainingTime; // empty when it is not known
    std::string realTime;      // empty when it is not known
    std::string liveTime;
    std::string voltage; // with their units
    std::string current;
    std::string filter;
    std::string collimator;
    int32_t countRate = 0; // per second of live time, over the whole measurement
};

// How a document takes what the instrument gives, and how far its measurement has come. The document owns it and emits
// ProgressChanged, and Changed when its curves are new.
class CIncomingSpectrum {
  public:
    explicit CIncomingSpectrum(CWyvDoc& document) : m_document(document) {}

    const TProgress& Progress() const { return m_progress; }
    bool IsComplete() const { return m_progress.percent >= 100; }
    // The measurement, or the light-element pass that belongs to it, can be continued.
    bool IsPending() const;
    TAcquisitionStatus Status() const;

    // Takes from the product what is not set yet: tube, filter, collimator and calibration.
    void FillDefaults();
    // The active product's, corrected for the temperature of this measurement; the default one when it has none.
    void EnsureCalibration();
    void SetVoltage(double kilovolts);
    void SetCurrent(double microamperes);
    // Positions count from 0. The document gets the descriptions, and the pulse processor's slot, that the current
    // instrument has for them.
    void SetFilterAndCollimator(int filter, int collimator);
    // In kelvin. The calibration for these temperatures follows.
    void SetSurroundings(double detector, double pulseProcessor, const TAtmosphere& atmosphere);

    // From now on the document has a spectrum.
    void Begin();
    // What the instrument has counted so far, in as many channels as it gives. Changed is emitted only when their
    // number is new: the acquisition calls RefreshViews at the pace that the product sets.
    void SetCounts(std::span<const uint32_t> counts, double liveTime, double realTime);
    // Only how far the counts have come, while the document does not take them.
    void SetProgress(std::span<const uint32_t> counts, double liveTime, double realTime);
    // Zeroes counts and times, and hides the result.
    void Clear();
    // By the stop rule of the product as it is now.
    void UpdateProgress();

  private:
    void LoadCalibration();
    void JudgeProgress(std::span<const uint32_t> counts);

    CWyvDoc& m_document;
    TProgress m_progress;
};
