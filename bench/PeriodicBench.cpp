#include "Bench.h"

#include "support/TestServices.h"

#include "periodic/ui/PeriodicTable.h"

#include <QApplication>

static constexpr int32_t IRON = 26;

static TServices& Services() {
    return Shared<CTestServices>().Services();
}

namespace {

struct TShownTable {
    TShownTable() {
        table.show();
        QApplication::processEvents();
    }
    TElementSelection selection;
    CPeriodicTable table{nullptr, Services(), selection};
};

} // namespace

static CBenchRow opened(
    "periodic: periodic table opened and drawn",
    [] { Need(Services().settings.SetInt("Periodic Table", "Element", IRON).IsOk()); }, [] { TShownTable(); });

static CBenchRow next(
    "periodic: next element",
    [] {
        Services();
        Shared<TShownTable>();
    },
    [] {
        CPeriodicTable& table = Shared<TShownTable>().table;
        table.SetCurrentElement(table.IsCurrentElement(82) ? 83 : 82);
        QApplication::processEvents();
    });

// What the table does for the edit and when it closes.
static CBenchRow closed(
    "periodic: periodic table closed after a line edit", [] { Services(); },
    [] {
        CProductSession& products = Services().products;
        CReferenceEditor editor(products.Database());
        TLineValues values = ValuesOfLine(editor.ReadElement(IRON)->lines.back());
        values.Energy += 0.001f;
        Need(editor.SetLineValues(values) && editor.RecomputeIntensities() && products.OpenXrayDatabase(true));
    });
