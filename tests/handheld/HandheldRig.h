#pragma once

#include "regression/Steels.h"
#include "support/HandheldProgram.h"
#include "support/TestSpectra.h"

#include "handheld/ModeExport.h"
#include "regression/ImportedProducts.h"

// A new installation with a handheld analyser as its instrument, which has the mode "Steels".
struct THandheldRig {
    CTestServices app;
    TServices& services = app.Services();
    CHandheldProgram handheld;
    CHandheldProducts products{services};
    CProductEditor editor{services, [](const std::string&) { return false; }};

    THandheldRig() {
        services.workplace.SetCurrentProfile(CHandheldProgram::Profile());
        handheld.AddSteelMode();
    }

    TResult<TMessageText> ImportSteels(const std::string& mode = "Steels") {
        return ImportHandheldMode({mode, {"SteelLow", "Steel"}}, products);
    }

    // The active product, with the certified steels and a fit.
    CProduct& MakeCalibratedProduct(const std::string& name) {
        CProduct& product = MakeSteelProduct(editor, app.Folder().Path(), std::size(STEELS));
        editor.RenameProduct(name);
        editor.Solve();
        product.Settings().SetEnum(ESetting::StopCondition, EStopCondition::RealTime);
        return product;
    }
};

inline std::string RecordOf(const TSpectrum& spectrum) {
    return {reinterpret_cast<const char*>(&spectrum), sizeof spectrum};
}

// Empty for a success.
template<class T>
std::string ErrorOf(const TResult<T>& result) {
    return result ? "" : result.Error().text;
}

// All files below a folder, by their relative paths, with their contents.
inline std::map<std::string, std::string> FilesIn(const std::filesystem::path& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            files[entry.path().lexically_relative(folder).string()] = *ReadWholeFile(entry.path());
    return files;
}
