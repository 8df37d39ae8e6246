#include "resources/WyvRes.h"

const CResourceLibrary& WyvRes() {
    static const CResourceLibrary library = [] {
        CResourceLibrary result;
        for (const auto& texts : {
                 PlatformTexts, CommonTexts,     AcquisitionTexts, AlloyTexts,    AnalysisTexts,   CameraTexts,
                 AppTexts,      EvaluationTexts, MeasurementTexts, PeriodicTexts, DeviceTexts,     DocumentTexts,
                 OptionsTexts,  HandheldTexts,   ProductTexts,     ProfileTexts,  RegressionTexts, ReportTexts,
                 ResultTexts,   SeriesTexts,     ServicesTexts,    ViewTexts,     XrayDataTexts,
             })
            result.AddTexts(texts);
        for (const auto& dialogs : {
                 AcquisitionDialogs,
                 EvaluationDialogs,
                 AppDialogs,
                 CommonDialogs,
                 CameraDialogs,
                 PeriodicDialogs,
                 DeviceDialogs,
                 DocumentDialogs,
                 OptionsDialogs,
                 HandheldDialogs,
                 ProductDialogs,
                 ProfileDialogs,
                 RegressionDialogs,
                 SeriesDialogs,
                 ServicesDialogs,
                 ReportDialogs,
             })
            result.AddDialogs(dialogs);
        for (const auto& pictures : {
                 AppPictures,
                 CameraPictures,
                 CommonPictures,
                 DocumentPictures,
                 RegressionPictures,
                 HandheldPictures,
                 ViewPictures,
             })
            result.AddPictures(pictures);
        result.AddCommands(Commands);
        result.AddMenus(DocumentMenus);
        result.AddMenus(Menus);
        result.AddMenus(PeriodicMenus);
        result.AddMenus(HandheldMenus);
        result.AddAccelerators(HandheldAccelerators);
        result.AddAccelerators(ReportAccelerators);
        result.AddToolbars(Toolbars);
        result.AddHelpTopics(AppHelpTopics);
        return result;
    }();
    return library;
}
