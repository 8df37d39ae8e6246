#include "Bench.h"
#include "ManyAlloys.h"

#include "reports/Averaging.h"
#include "reports/Ids.h"
#include "reports/ResultLogging.h"
#include "reports/ui/ReportDialog.h"
#include "support/TestReports.h"

#include <fstream>

static TExarResult Steel() {
    return MakeResult({{"Fe", 66},
                       {"Cr", 17},
                       {"Ni", 11},
                       {"Mo", 2.2},
                       {"Mn", 1.5},
                       {"Cu", 0.4},
                       {"Co", 0.2},
                       {"V", 0.1},
                       {"Ti", 0.6},
                       {"Nb", 0.5},
                       {"W", 0.5}});
}

struct TLaboratory : CTestReports {
    TLaboratory() {
        MakeManyAlloys(AlloyDbPath("Many"));
        manyAlloys.emplace(app.Questions(), AlloysFolder(), "");
        UseStandard("316", {{"Cr", "16 - 18"}, {"Ni", "10 - 14"}, {"Mo", "2 - 3"}});
    }
    TReportSources Sources() { return {app.Services(), *manyAlloys, standards}; }
    std::unique_ptr<CReportDialog> Open() {
        auto dialog = std::make_unique<CReportDialog>(nullptr, Sources(), spectra, TReportRun{results});
        dialog->show();
        dialog->repaint();
        Need(dialog->Session().Data().alloyResult.matches.size() > 100);
        return dialog;
    }

    std::optional<AlloyDbList> manyAlloys;
    std::vector<TExarResult> results{99, Steel()};
    std::unique_ptr<CReportDialog> shown;
};

static TLaboratory& Laboratory() {
    return Shared<TLaboratory>();
}

static const CBenchRow OPEN(
    "Report opened, 10,000 grades loaded", [] { Laboratory().Open(); }, [] { Laboratory().Open(); });

static const CBenchRow NEXT(
    "Report: next result, 10,000 grades loaded", [] { Laboratory().shown = Laboratory().Open(); },
    [] {
        Laboratory().shown->RunCommand(IDC_REPORT_NEXT);
        Laboratory().shown->repaint();
    });

static void LogOneLine() {
    TExarResult result = Steel();
    Need(LogAllResults({{&result, 1}}, Laboratory().Sources()));
}

static const CBenchRow LOG(
    "One line onto a log of 100,000 lines",
    [] {
        Laboratory().UseLog("", "Fe, Cr, Ni, Mo, Mn, Cu, Co, V, Ti, Nb, W");
        LogOneLine();
        const std::string line = Laboratory().LoggedLines().back() + "\r\n";
        std::ofstream file(Laboratory().LogPath(), std::ios::app);
        for (int i = 0; i < 100'000; i++)
            file << line;
    },
    LogOneLine);

static const CBenchRow AVERAGE(
    "99 results averaged", [] { Laboratory(); },
    [] { Need(AverageResults({}, Laboratory().results).spectra.IsValid()); });
