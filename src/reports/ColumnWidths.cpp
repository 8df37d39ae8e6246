#include "reports/ColumnWidths.h"

#include "reports/ReportSettings.h"

#include <numeric>

static constexpr int INDIVIDUAL_WIDTH = 70;
// All further individual results are as wide as the first.
static constexpr size_t STORED_COLUMNS = CONC_FIRST_INDIVIDUAL + 1;

static std::string SettingName(EReportPage page, size_t individuals, size_t column) {
    if (page == EReportPage::Compliance)
        return SafeFormat("Comp Column%d", column);
    return individuals == 0 ? SafeFormat("Conc Column%d", column) : SafeFormat("Avg%d Column%d", individuals, column);
}

static std::vector<int> UsualWidths(EReportPage page, size_t individuals, int room) {
    const bool isAverage = page != EReportPage::Compliance && individuals > 0;
    std::vector<int> widths = page == EReportPage::Compliance ? std::vector{55, 75, 110, 105, 90}
                              : isAverage                     ? std::vector{60, 87, 0, 0, 135}
                                                              : std::vector{60, 92, 80, 125, 135};
    if (isAverage)
        widths.insert(widths.end(), individuals, INDIVIDUAL_WIDTH);
    const int total = std::accumulate(widths.begin(), widths.end(), 0);
    if (!isAverage || total < room)
        for (int& width : widths)
            width = width * room / total;
    return widths;
}

std::vector<int> LoadColumnWidths(const CSettings& settings, EReportPage page, size_t individuals, int room) {
    const std::vector<int> usual = UsualWidths(page, individuals, room);
    std::vector<int> widths;
    for (size_t i = 0; i < usual.size(); i++) {
        const std::string name = SettingName(page, individuals, std::min(i, STORED_COLUMNS - 1));
        widths.push_back(std::max(settings.GetInt(REPORT_SECTION, name, usual[i]), 0));
    }
    const bool showsNothing = std::all_of(widths.begin(), widths.begin() + COMP_VERDICT, std::logical_not());
    return page == EReportPage::Compliance && showsNothing ? usual : widths;
}

TStatus SaveColumnWidths(CSettings& settings, EReportPage page, std::span<const int> widths) {
    CSettings::CGroup group(settings);
    const size_t individuals = widths.size() - CONC_FIRST_INDIVIDUAL;
    for (size_t i = 0; i < std::min(widths.size(), STORED_COLUMNS); i++)
        if (TStatus stored = settings.SetInt(REPORT_SECTION, SettingName(page, individuals, i), widths[i]); !stored)
            return stored;
    return group.End();
}

int ExtraWidthForIndividuals(size_t individuals, int spare) {
    static constexpr int fitting = 3; // into the window as it is
    return INDIVIDUAL_WIDTH * std::max(std::min(static_cast<int>(individuals) - fitting, spare / INDIVIDUAL_WIDTH), 0);
}
