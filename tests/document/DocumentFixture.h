#pragma once

#include "support/TestSpectra.h"

#include "document/Ids.h"
#include "platform/Files.h"
#include "services/Changes.h"
#include "spectrum/SpectrumFile.h"

#include <gtest/gtest.h>

// A flat spectrum with one channel that stands out.
inline TSpectrum PeakSpectrum(int channel, uint32_t height, double gain = 0.01, uint32_t floor = 0) {
    TSpectrum spectrum{.current = 20, .voltage = 40, .realTime = 12.5, .liveTime = 10, .channelCount = 1024};
    spectrum.calibration = {{0, gain, 0}, DefaultSpectrumCalibration.width};
    std::ranges::fill(spectrum.Counts(), floor);
    spectrum.counts[channel] = height;
    return spectrum;
}

inline std::vector<std::string> DisplayNames(const CWyvDoc& document) {
    std::vector<std::string> names;
    for (const TCompareSpectrum& entry : document.Comparison().Entries())
        names.push_back(entry.DisplayName());
    return names;
}

class CDocumentTest : public testing::Test {
  protected:
    using TNames = std::vector<std::string>;

    CTestServices app;
    CTestSpectra spectra{app};
    CScriptedQuestions& questions = app.Questions();
    CProductSettings& product = app.ActiveProduct().Settings();
    CTemporaryFolder folder;

    std::filesystem::path WriteSpectrum(std::string_view name, const TSpectrum& spectrum = PeakSpectrum(100, 1000)) {
        const std::filesystem::path path = folder / name;
        std::filesystem::create_directories(path.parent_path());
        EXPECT_TRUE(SaveSpectrumFile(path, spectrum));
        return path;
    }

    static std::string Content(const std::filesystem::path& path) { return *ReadWholeFile(path); }

    // Saves the document, closes it, and opens its file again.
    CWyvDoc& Reopen(CWyvDoc& document, std::string_view name = "document.wyv") {
        EXPECT_TRUE(document.SaveToFile(folder / name));
        document.DiscardAndClose();
        return *spectra.Open(folder / name);
    }

    EEntryId AddOverlay(CWyvDoc& document, std::string_view name, const TSpectrum& spectrum = PeakSpectrum(100, 1000)) {
        EEntryId id{};
        document.EditComparison([&](CComparison& comparison) {
            id = comparison.AddSpectrum(*ReadSpectrumCounts(WriteSpectrum(name, spectrum)));
        });
        return id;
    }

    static EEntryId AddCombination(CWyvDoc& document, const char* name, std::vector<TCompareTerm> terms) {
        EEntryId id{};
        document.EditComparison(
            [&](CComparison& comparison) { id = comparison.AddCombination({.name = name, .terms = terms}); });
        return id;
    }

    void SetSetting(const char* section, const char* name, int value) {
        EXPECT_TRUE(app.Settings().SetInt(section, name, value));
    }

    void ScaleBy(ERelativeScale scale) {
        SetSetting("Scale Properties", "Scale Mode", 1);
        SetSetting("Scale Properties", "Relative Scale", static_cast<int>(scale));
        Q_EMIT app.Services().changes.Scale();
    }
};
