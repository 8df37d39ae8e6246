#include "ManyAlloys.h"

#include "support/TestApplication.h"

#include "editor-resources/KezRes.h"
#include "editor/ui/KezApp.h"
#include "editor/ui/KezView.h"
#include "platform/ui/Application.h"

#include <QHeaderView>
#include <QScrollBar>

using namespace Kez;

static const CBenchFile databaseFile("wyv-bench-editor.db");

namespace {

struct TEditor {
    TEditor() {
        app.MainFrame().show();
        Need(app.Documents().OpenDocument(databaseFile.path));
        Need(!app.MainFrame().grab().isNull());
    }
    CKezView& View() { return *app.MainFrame().findChild<CKezView*>(); }

    CKezApp app;
};

} // namespace

static std::unique_ptr<TEditor>& Editor() {
    return Shared<std::unique_ptr<TEditor>>();
}

static void MakeDatabase() {
    Shared<CTestApplication>(KezGetResourceInstance());
    Editor().reset(); // it holds the file
    MakeManyAlloys(databaseFile.path);
}

static void OpenEditor() {
    MakeDatabase();
    Editor() = std::make_unique<TEditor>();
}

static void SortBy(int column) {
    QHeaderView& header = *Editor()->View().header();
    const bool isUp = header.sortIndicatorOrder() == Qt::AscendingOrder;
    header.setSortIndicator(column, isUp ? Qt::DescendingOrder : Qt::AscendingOrder);
}

static const CBenchRow start("editor: started, 10,000 grades opened and drawn", MakeDatabase, [] { TEditor(); });
static const CBenchRow byName("editor: 10,000 grades sorted by name", OpenEditor, [] { SortBy(COLUMN_NAME); });
static const CBenchRow byLimits("editor: 10,000 grades sorted by composition", OpenEditor,
                                [] { SortBy(COLUMN_COMPOSITION); });
static const CBenchRow byStandard("editor: 10,000 grades sorted by standard", OpenEditor,
                                  [] { SortBy(COLUMN_STANDARDS); });
static const CBenchRow scroll("editor: 10,000 grades scrolled by 100 pages", OpenEditor, [] {
    QScrollBar& bar = *Editor()->View().verticalScrollBar();
    bar.setValue(0);
    for (int page = 0; page < 100; page++) {
        bar.triggerAction(QAbstractSlider::SliderPageStepAdd);
        Need(!Editor()->View().grab().isNull());
    }
});
static const CBenchRow find("editor: a text looked for everywhere in 10,000 grades", OpenEditor, [] {
    COpenAlloysDb& db = *static_cast<CKezDoc*>(Editor()->app.Documents().ActiveDocument())->Db();
    CAlloyListData alloys;
    alloys.SetModel(&db.Model());
    const TFindAlloySettings wanted = {
        .text = "nowhere", .inDescriptions = true, .inCompositions = true, .inStandards = true, .inCountries = true};
    for (const TAlloyRow& row : alloys.Rows())
        Need(!IsMatch(row, wanted));
});
