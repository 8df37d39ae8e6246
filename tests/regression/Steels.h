#pragma once

#include "refdata/SimulatedMeasurement.h"
#include "regression/ProductEditor.h"
#include "spectrum/SpectrumFile.h"

// Standard samples of stainless steel, as the simulated instrument measures them.

struct TSteel {
    double chromium, nickel, molybdenum; // in per cent; the rest is iron

    double Iron() const { return 100 - chromium - nickel - molybdenum; }
    TSpectrum Measure() const {
        const std::string sample = SafeFormat("Cr %g Fe %g Ni %g Mo %g", chromium, Iron(), nickel, molybdenum);
        return SimulateMinute(UsualTubeSetting(), sample.c_str());
    }
    // As a spreadsheet copies it, in a unit of which so many make one per cent.
    std::string Certificate(double perPercent = 1) const {
        std::string text;
        for (const double content : {chromium, Iron(), nickel, molybdenum})
            text += SafeFormat("%g\t%g\r\n", content * perPercent, 0.02 * perPercent);
        return text;
    }
};

inline const TElementList STEEL_ELEMENTS = {24, 26, 28, 42};
constexpr TSteel STEELS[] = {{12, 4, 0.5}, {13, 15, 3}, {14, 8, 1.5}, {15, 20, 0.8}, {16, 5, 4},    {17, 12, 2.5},
                             {18, 9, 0.3}, {19, 17, 2}, {21, 6, 3.5}, {22, 13, 1},   {24, 19, 4.5}, {25, 7, 1.8}};

// As in the periodic table.
inline void ChooseElements(CProductEditor& editor, const TElementList& elements) {
    editor.ChooseElements([&](const TElementList& present) {
        return TElementSelection{.elements = elements, .selectionChanged = elements != present};
    });
}

// "Steel 1.wyv" and so on.
inline std::vector<std::filesystem::path> WriteSteelFiles(const std::filesystem::path& folder, size_t count) {
    std::vector<std::filesystem::path> files;
    for (size_t i = 0; i < count; i++) {
        files.push_back(folder / SafeFormat("Steel %d.wyv", i + 1));
        if (!SaveSpectrumFile(files.back(), STEELS[i % std::size(STEELS)].Measure()))
            std::abort();
    }
    return files;
}

// A new product with so many of the steels and their certificates.
inline CProduct& MakeSteelProduct(CProductEditor& editor, const std::filesystem::path& folder, size_t count,
                                  double perPercent = 1) {
    editor.NewProduct();
    ChooseElements(editor, STEEL_ELEMENTS);
    editor.AddSamples(WriteSteelFiles(folder, count));
    for (size_t i = 0; i < count; i++) {
        editor.SelectSample(SafeFormat("Steel %d", i + 1));
        editor.Paste(STEELS[i % std::size(STEELS)].Certificate(perPercent));
    }
    return *editor.Product();
}
