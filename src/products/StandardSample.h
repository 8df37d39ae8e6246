#pragma once

#include "common/ElementValues.h"
#include "platform/Result.h"
#include "products/MeasuringConditions.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

// Which spectrum of a pair: the usual one, or the one under the conditions for light elements.
enum class ECondition { Main, Light };

struct TSampleSpectrum {
    std::string fileName; // of the spectrum file, as it was when the sample was made
    std::string filePath;
    TSpectrum spectrum;     // the product's file does not keep the positions of slot and task
    std::string instrument; // that measured it: its serial number; empty: not known
};

// A spectrum as a standard sample holds it. All products together have thousands of them, so those of product files
// stay there until somebody needs one.
class CSampleSpectrum {
  public:
    using TRead = std::function<TResult<TSampleSpectrum>()>;

    explicit CSampleSpectrum(const TSampleSpectrum& measured)
        : CSampleSpectrum(measured, [measured] { return measured; }) {}
    CSampleSpectrum(const TSampleSpectrum& measured, TRead read)
        : m_conditions(ConditionsOf(measured.spectrum, measured.instrument)),
          m_calibration(measured.spectrum.calibration), m_read(std::move(read)) {}

    // What is known without reading it.
    const TMeasuringConditions& Conditions() const { return m_conditions; }
    double Voltage() const { return m_conditions.voltage; }
    const TSpectrumCalibration& Calibration() const { return m_calibration; }

    // Fails when it can no longer be read.
    TResult<TSampleSpectrum> Read() const { return m_read(); }

  private:
    TMeasuringConditions m_conditions;
    TSpectrumCalibration m_calibration;
    TRead m_read;
};

constexpr double NOT_CERTIFIED = -1;

// A reference sample of a product: what it contains and what was measured of it.
class CStandardSample {
  public:
    explicit CStandardSample(std::string name = {});

    std::string Name;         // by which the product and its methods know it
    TElementValues Certified; // in the product's unit
    TElementValues CertifiedErrors;
    // Never changed, so that copies of a sample share them. Null when there is none.
    std::shared_ptr<const CSampleSpectrum> Main;
    std::shared_ptr<const CSampleSpectrum> Light;
    const CSampleSpectrum* GetSpectrum(ECondition condition) const {
        return condition == ECondition::Main ? Main.get() : Light.get();
    }
    // In an alloys database: the name before a "#", which tells several measurements of one alloy apart.
    std::string AlloyName() const;

    // Takes the spectrum of a file and its title as name. A ".wyv" file gives the main spectrum, any other the light
    // one. On failure the sample is as it was.
    TStatus LoadSpectrum(const std::filesystem::path& path);

    bool IsCertified(TElementIndex element) const { return Certified[element] >= 0; }
    // Whether the certified contents of the elements fit into the whole: by their errors, or within a hundredth of it
    // where errors are missing. A full scale of 0 takes everything.
    bool CheckConcentrationSum(std::span<const TElementIndex> elements, double fullScale) const;
    // Sets the flags of those of the elements that are certified without an error; the other flags stay.
    void FlagCertifiedWithoutErrors(std::span<const TElementIndex> elements, TElementFlags& flags) const;
};

// The spectrum file of the other condition beside this one; none when there is no such file. One that another
// measurement has left there, before this one took its name, does not count.
std::optional<std::filesystem::path> FindTwinSpectrumFile(const std::filesystem::path& path);
