#include "Bench.h"

#include "support/TestCalibratedProduct.h"
#include "support/TestServices.h"
#include "support/Windows.h"

#include "options/Ids.h"
#include "options/ProductOptions.h"
#include "options/ui/OptionsDialog.h"
#include "options/ui/SAPrefsDialog.h"

namespace {

struct TWorkplace {
    CTestServices app;
    CProduct& product = AddCalibratedProduct(app, 50);
    AlloyDbList alloys{app.Questions(), AlloysFolder(), {}};
};

} // namespace

static CBenchRow opened(
    "options: six product pages opened and drawn, 50 standard samples", [] { Shared<TWorkplace>(); },
    [] {
        CDialogScript script;
        script.Expect<CSAPrefsDialog>(IDD_OPTIONS, [](CSAPrefsDialog& dialog) {
            for (int page = 0; page < dialog.GetPageCount(); page++) {
                dialog.ShowPage(dialog.GetPage(page)->Id());
                QApplication::processEvents();
            }
            dialog.EndDialog(IDCANCEL);
        });
        ShowOptionsDialog(nullptr, Shared<TWorkplace>().app, Shared<TWorkplace>().alloys, EOptionPages::Product);
    });

static CBenchRow stored(
    "options: product options stored and saved, 50 standard samples", [] { Shared<TWorkplace>(); },
    [] {
        TWorkplace& workplace = Shared<TWorkplace>();
        CProductOptions options(workplace.product);
        options.acquisition.liveTime++;
        Need(options.ConfirmRemovals(workplace.app.Questions()));
        options.Apply(workplace.app);
        Need(workplace.app.Questions().told.empty());
    });
