#include "resources/WyvRes.h"

const CResourceLibrary& WyvRes() {
    static const CResourceLibrary library = [] {
        CResourceLibrary result;
        for (const auto& texts : {
                 PlatformTexts,
                 CommonTexts,
                 AlloyTexts,
                 AnalysisTexts,
                 DeviceTexts,
                 ProductTexts,
                 ProfileTexts,
                 ReportTexts,
                 ResultTexts,
                 ServicesTexts,
                 XrayDataTexts,
             })
            result.AddTexts(texts);
        for (const auto& dialogs : {
                 CommonDialogs,
                 ProductDialogs,
                 ProfileDialogs,
             })
            result.AddDialogs(dialogs);
        for (const auto& pictures : {
                 CommonPictures,
             })
            result.AddPictures(pictures);
        return result;
    }();
    return library;
}
