#include "Bench.h"

#include "support/TestApplication.h"

#include "common/ui/AutoListView.h"
#include "platform/Text.h"

#include <QScrollBar>

namespace {

struct TNames : CAutoListViewData {
    std::vector<std::string> names;

    int GetItemCount() const override { return static_cast<int>(names.size()); }
    std::string GetItemText(int item, int) const override { return names[item]; }
    std::vector<int> Sort(int, int order) override { return SortRows(names, order, CompareNoCase); }
};

constexpr TListColumn COLUMNS[] = {{0, 160}, {0, 80}, {0, 200}, {0, 160}};

TNames ManyNames() {
    TNames data;
    for (int i = 0; i < 100000; i++)
        data.names.push_back("Сплав " + std::to_string(i * 7919LL % 100000));
    return data;
}

void ShowList(int sortColumn, int pages) {
    Shared<CTestApplication>(CurrentResources());
    static const TNames names = ManyNames();
    TNames data = names;
    CAutoListView view({.section = "List", .columns = COLUMNS, .sortColumn = sortColumn});
    view.resize(700, 900);
    view.SetData(&data);
    for (int page = 0; page < pages; page++) {
        Need(!view.grab().isNull());
        view.verticalScrollBar()->triggerAction(QAbstractSlider::SliderPageStepAdd);
    }
}

} // namespace

static const CBenchRow sorted("common: list of 100,000 rows sorted by name", {}, [] { ShowList(0, 0); });
static const CBenchRow shown("common: list of 100,000 rows shown", {}, [] { ShowList(-1, 1); });
static const CBenchRow scrolled("common: list of 100,000 rows scrolled by 100 pages", {}, [] { ShowList(-1, 100); });
