#include "resources/WyvRes.h"

const CResourceLibrary& WyvRes() {
    static const CResourceLibrary library = [] {
        CResourceLibrary result;
        for (const auto& texts : {
                 PlatformTexts,
                 CommonTexts,
                 AlloyTexts,
                 ResultTexts,
             })
            result.AddTexts(texts);
        return result;
    }();
    return library;
}
