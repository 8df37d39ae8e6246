#include "Bench.h"

#include "support/HandheldProgram.h"
#include "support/TestServices.h"

#include "handheld/Ids.h"
#include "handheld/MeasurementList.h"
#include "handheld/ModeExport.h"
#include "regression/ImportedProducts.h"

namespace {

struct TConnectedHandheld {
    CTestServices app;
    CHandheldProgram handheld;
    CHandheldProducts products{app};

    TConnectedHandheld() { handheld.AddSteelMode(); }
    void Import() { Need(ImportHandheldMode({"Steels", {"SteelLow", "Steel"}}, products).IsOk()); }
};

std::vector<TMeasEntry> MakeMeasurements() {
    std::vector<TMeasEntry> measurements;
    for (int number = 0; number < 10000; number++)
        measurements.push_back(
            {1, number, static_cast<THandheldTime>(number), SafeFormat("Steel %d", number * 7919 % 10007)});
    return measurements;
}

} // namespace

static const CBenchRow Filter(
    "handheld: filter and sort 10,000 measurements",
    [] { Shared<CMeasDownloadLVData>().SetMeasurements(MakeMeasurements()); },
    [] {
        CMeasDownloadLVData& list = Shared<CMeasDownloadLVData>();
        list.SetFilter("STEEL");
        Need(list.Sort(CMeasDownloadLVData::COLUMN_NAME, 1).size() == 10000);
    });

static const CBenchRow Import(
    "handheld: import a mode of two passes", [] { Shared<TConnectedHandheld>(); },
    [] { Shared<TConnectedHandheld>().Import(); });

static const CBenchRow Export(
    "handheld: export a product of two passes", [] { Shared<TConnectedHandheld>().Import(); },
    [] {
        CTestServices& app = Shared<TConnectedHandheld>().app;
        app.Questions().answers = {{IDS_CONFIRM_REPLACE_MODE, {EAnswer::Ok}}};
        const TResult<EExportEnd> end = ExportProductToHandheld(app);
        Need(end && *end == EExportEnd::Exported);
    });
