#include "Bench.h"

#include "series/Ids.h"
#include "series/ui/SampleListDialog.h"
#include "support/TestServices.h"

#include <QAbstractButton>

struct TLongList {
    static constexpr int COUNT = 10'000;

    TLongList() {
        std::string text;
        for (int number = 0; number < COUNT; ++number) {
            text += SafeFormat("Ring %d\tyellow gold, 22 carats\r\n", number);
            alike.Add("Ring", "");
        }
        TSamplesToMeasureOptions options{.LastFileName = app.Folder() / "Rings.txt"};
        Need(ReplaceWholeFile(options.LastFileName, text).IsOk());
        Need(options.Save(app.Settings()).IsOk());
    }

    void Show() {
        dialog.emplace(nullptr, app);
        dialog->show();
        Paint();
    }
    void ToggleAll() {
        dialog->Control<QAbstractButton>(IDC_SAMPLES_ALL)->click();
        Paint();
    }
    void Paint() { Need(!dialog->grab().isNull()); }

    CTestServices app;
    TSampleRun alike;
    std::optional<CSamplesToMeasureDialog> dialog;
};

static TLongList& List() {
    return Shared<TLongList>();
}

static const CBenchRow loaded(
    "series: 10,000 samples loaded and shown", List, [] { List().Show(); }, [] { List().dialog.reset(); });

static const CBenchRow ticked(
    "series: 10,000 samples ticked", [] { List().Show(); }, [] { List().ToggleAll(); }, [] { List().ToggleAll(); });

static const CBenchRow named("series: unique names of 10,000 equal samples", List,
                             [] { List().alike.TakeResultNames(); });
