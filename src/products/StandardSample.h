#pragma once

#include "common/ElementValues.h"
#include "platform/Result.h"
#include "spectrum/Spectrum.h"

#include <bitset>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>

// In products, their methods and standard samples an "element" is an element index: the atomic number - 1, from 0 to
// ELEMENT_COUNT - 1. Lists of elements in settings hold atomic numbers.
using TElementFlags = std::bitset<ELEMENT_COUNT>;

// Which spectrum of a pair: the usual one, or the one under the conditions for light elements.
enum class ECondition { Main, Light };

struct TSampleSpectrum {
    std::string fileName; // of the spectrum file, as it was when the sample was made
    std::string filePath;
    TSpectrum spectrum; // without the positions of slot, task, filter and collimator
};

constexpr double NOT_CERTIFIED = -1;

// A reference sample of a product: what it contains and what was measured of it.
class CStandardSample {
  public:
    explicit CStandardSample(std::string name = {});

    std::string Name;         // by which the product and its methods know it
    TElementValues Certified; // in the product's unit
    TElementValues CertifiedErrors;
    // Never changed once loaded, so that copies of a sample share them. Null when there is none.
    std::shared_ptr<const TSampleSpectrum> Main;
    std::shared_ptr<const TSampleSpectrum> Light;
    const TSampleSpectrum* GetSpectrum(ECondition condition) const {
        return condition == ECondition::Main ? Main.get() : Light.get();
    }

    // Takes the spectrum of a file and its title as name. A ".wyv" file gives the main spectrum, any other the light
    // one. On failure the sample is as it was.
    TStatus LoadSpectrum(const std::filesystem::path& path);

    bool IsCertified(int element) const { return Certified[element] >= 0; }
    // Whether the certified contents of the elements fit into the whole: by their errors, or within a hundredth of it
    // where errors are missing. A full scale of 0 takes everything.
    bool CheckConcentrationSum(std::span<const int> elements, double fullScale) const;
    // Those of the elements that are certified without an error.
    TElementFlags FlagCertifiedWithoutErrors(std::span<const int> elements) const;
};

// The spectrum file of the other condition beside this one; none when there is no such file.
std::optional<std::filesystem::path> FindTwinSpectrumFile(const std::filesystem::path& path);
