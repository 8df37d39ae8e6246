#include "reports/ReportSettings.h"

#include "common/Colors.h"
#include "common/UserSettings.h"
#include "services/ElementLabels.h"
#include "services/ViewSettings.h"

QColor GetPassFailColour(const CSettings& settings, ELimitVerdict verdict) {
    const TUserSetting<int32_t>& row = verdict == ELimitVerdict::Passed   ? PASS_COLOUR
                                       : verdict == ELimitVerdict::Failed ? FAIL_COLOUR
                                                                          : INCONCLUSIVE_COLOUR;
    const int32_t colour = Get(settings, row);
    return colour == row.otherwise ? QColor() : ColorFromNumber(colour);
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
    for (const auto& [tip, row] :
         {std::pair(EReportTip::Resize, RESIZE_TIP_COUNT), std::pair(EReportTip::Menu, MENU_TIP_COUNT)}) {
        const int32_t count = Get(settings, row);
        if (count >= openingsOfOneTip)
            continue;
        // A tip that cannot be counted would come for ever.
        const bool isCounted = Set(settings, row, count + 1).IsOk();
        return isCounted && count >= silentOpenings ? tip : EReportTip::None;
    }
    return EReportTip::None;
}
