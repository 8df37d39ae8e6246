#include "reports/ReportSettings.h"

#include "common/Colors.h"
#include "services/ElementLabels.h"
#include "services/ViewSettings.h"

QColor GetPassFailColour(const CSettings& settings, ELimitVerdict verdict) {
    static constexpr int32_t none = -1;
    const char* name = verdict == ELimitVerdict::Passed   ? "PfxColorPass"
                       : verdict == ELimitVerdict::Failed ? "PfxColorFail"
                                                          : "PfxColorInconc";
    const int32_t colour = settings.GetInt(REPORT_SECTION, name, none);
    return colour == none ? QColor() : ColorFromNumber(colour);
}

bool ShowsElementSymbols(const CSettings& settings) {
    return ReadViewSettings(settings).elementRepresentation != EElementRepresentation::Name;
}

std::function<std::string(int32_t)> ElementLabels(const TServices& services) {
    return [services](int32_t number) { return GetElementLabel(services, number); };
}

EReportTip NextReportTip(CSettings& settings) {
    static constexpr int silentOpenings = 2;
    static constexpr int openingsOfOneTip = 4;
    for (const auto& [tip, name] :
         {std::pair(EReportTip::Resize, "TipCount_Resize"), std::pair(EReportTip::Menu, "TipCount_Menu")}) {
        const int32_t count = settings.GetInt(REPORT_SECTION, name);
        if (count >= openingsOfOneTip)
            continue;
        // A tip that cannot be counted would come for ever.
        const bool isCounted = settings.SetInt(REPORT_SECTION, name, count + 1).IsOk();
        return isCounted && count >= silentOpenings ? tip : EReportTip::None;
    }
    return EReportTip::None;
}
