#include "support/TestApplication.h"

#include "common/ui/AutoListView.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QHeaderView>
#include <QTest>
#include <gtest/gtest.h>

namespace {

struct TRow {
    std::string name;
    int number;
};

struct TRows : CAutoListViewData {
    std::vector<TRow> rows = {{"Kovar", 3}, {"Bronze", 1}, {"Brass", 2}, {"brass 2", 5}, {"Invar", 4}};

    int GetItemCount() const override { return static_cast<int>(rows.size()); }
    std::string GetItemText(int item, int column) const override {
        return column == 0 ? rows[item].name : std::to_string(rows[item].number);
    }
    std::vector<int> Sort(int column, int order) override {
        return SortRows(rows, order, [column](const TRow& a, const TRow& b) {
            return column == 0 ? CompareNoCase(a.name, b.name) : a.number - b.number;
        });
    }
};

constexpr TListColumn COLUMNS[] = {{1, 100}, {2, 50, Qt::AlignRight}, {3, 70}};
constexpr TTextResource TITLES[] = {{1, "Alloy"}, {2, "Number"}, {3, "Again"}};

// What a user sees of the columns.
struct TLayout {
    std::vector<int> widths;
    std::vector<int> positions;
    int sortColumn;
    int sortOrder;
    bool operator==(const TLayout&) const = default;
};

class AutoListView : public testing::Test {
  protected:
    AutoListView() : application(Resources()) {}

    static const CResourceLibrary& Resources() {
        static const CResourceLibrary library = [] {
            CResourceLibrary made;
            made.AddTexts(PlatformTexts);
            made.AddTexts(TITLES);
            return made;
        }();
        return library;
    }

    std::unique_ptr<CAutoListView> Make() {
        auto list = std::make_unique<CAutoListView>(
            TAutoListLayout{.section = "Alloys", .columns = COLUMNS, .positions = {0, 2, 1}, .numberColumn = 1});
        list->SetData(&data);
        QObject::connect(list.get(), &CAutoListView::SelectionChanged, [this] { notices++; });
        list->resize(300, 100);
        list->show();
        return list;
    }

    std::string Names(const CAutoListView& list) const {
        std::string names;
        for (const int item : list.GetSelectedItems())
            names += data.rows[item].name + ".";
        return names;
    }

    static TLayout Layout(const CAutoListView& list) {
        const QHeaderView& header = *list.header();
        TLayout layout{{}, {}, header.sortIndicatorSection(), header.sortIndicatorOrder()};
        for (int i = 0; i < 3; i++) {
            layout.widths.push_back(header.sectionSize(i));
            layout.positions.push_back(header.logicalIndex(i));
        }
        return layout;
    }

    static void ClickTitle(const CAutoListView& list, int column) {
        QTest::mouseClick(list.header()->viewport(), Qt::LeftButton, {},
                          {list.header()->sectionViewportPosition(column) + 10, 5});
    }

    CTestApplication application;
    TRows data;
    int notices = 0;
};

TEST_F(AutoListView, SelectionAndFocusFollowTheirRowsWhenSorted) {
    const auto list = Make();
    EXPECT_EQ(data.rows[0].name, "Brass");
    list->SelectItems({2, 4}); // Bronze and Kovar
    list->SetFocusItem(4);
    notices = 0;

    ClickTitle(*list, 0);
    EXPECT_EQ(data.rows[0].name, "Kovar");
    EXPECT_EQ(Names(*list), "Kovar.Bronze.");
    EXPECT_EQ(list->GetFocusedItem(), 0);
    ClickTitle(*list, 1);
    EXPECT_EQ(data.rows[0].name, "Bronze");
    EXPECT_EQ(Names(*list), "Bronze.Kovar.");
    EXPECT_EQ(notices, 0);
}

TEST_F(AutoListView, TellsOfEachChangeOnce) {
    const auto list = Make();
    notices = 0;
    list->SelectAll();
    list->SelectRange(1, 2);
    list->InvertSelection();
    EXPECT_EQ(notices, 3);
    EXPECT_EQ(list->GetSelectedItems(), (std::vector{0, 3, 4}));
    list->SelectItems({3, 1, 1}, false);
    EXPECT_EQ(list->GetSelectedItems(), (std::vector{1, 3}));
    EXPECT_EQ(notices, 3);

    data.rows.pop_back();
    list->Refresh(false, false);
    EXPECT_EQ(notices, 4);
    EXPECT_EQ(list->GetSelectedItems(), (std::vector{1, 3}));
    list->Refresh(true, false);
    EXPECT_EQ(list->GetSelectedItems(), std::vector<int>());
    list->SetData(nullptr);
    list->SelectAll();
    EXPECT_EQ(list->GetSelectedItems(), std::vector<int>());
}

TEST_F(AutoListView, KeepsItsLayoutBetweenRuns) {
    auto list = Make();
    const TLayout usual = Layout(*list);
    list->header()->resizeSection(1, 123);
    list->header()->moveSection(0, 2);
    ClickTitle(*list, 1);
    ClickTitle(*list, 1);
    const TLayout changed = Layout(*list);
    EXPECT_FALSE(changed == usual);

    list.reset();
    list = Make();
    EXPECT_TRUE(Layout(*list) == changed);
    EXPECT_EQ(data.rows[0].number, 5);
    list->ResetColumns();
    EXPECT_TRUE(Layout(*list) == usual);
    EXPECT_EQ(data.rows[0].name, "Brass");
}

TEST_F(AutoListView, RefusesABadStoredLayout) {
    const TLayout usual = Layout(*Make());
    const TLayout stored = {{40, 50, 60}, {2, 0, 1}, 2, Qt::DescendingOrder};
    const struct {
        const char* name;
        int value;
        TLayout expected;
    } cases[] = {
        {"SortOrder", -1, stored},
        {"SortOrder", 2, {stored.widths, stored.positions, 2, Qt::AscendingOrder}},
        {"SortColumn", 3, {stored.widths, stored.positions, 0, Qt::DescendingOrder}},
        {"WidthOfColumn2", -1, {usual.widths, stored.positions, 2, Qt::DescendingOrder}},
        {"WidthOfColumn2", 1000000, {usual.widths, stored.positions, 2, Qt::DescendingOrder}},
        {"PosOfColumn1", 2, {stored.widths, usual.positions, 2, Qt::DescendingOrder}},
        {"PosOfColumn1", 3, {stored.widths, usual.positions, 2, Qt::DescendingOrder}},
    };
    for (const auto& row : cases) {
        const auto store = [this](const std::string& name, int value) {
            EXPECT_TRUE(application.Settings().SetInt("Alloys", name, value));
        };
        for (int i = 0; i < 3; i++) {
            store(SafeFormat("WidthOfColumn%d", i), stored.widths[i]);
            store(SafeFormat("PosOfColumn%d", i), stored.positions[i]);
        }
        store("SortColumn", stored.sortColumn);
        store("SortOrder", -1);
        store(row.name, row.value);
        EXPECT_TRUE(Layout(*Make()) == row.expected) << row.name << " " << row.value;
    }
}

TEST_F(AutoListView, TypedLettersAndDigitsFindARowAndEnterActivatesIt) {
    const auto byNumber = Make();
    QTest::keyClicks(byNumber.get(), QStringLiteral("4"));
    EXPECT_EQ(Names(*byNumber), "Invar.");

    const auto list = Make();
    list->resize(2 * list->size()); // the cell that is clicked stays in sight with a large font too
    std::vector<std::string> activated;
    list->SelectOnly(4); // Kovar, the last one: the search begins anew at the top
    QTest::keyClicks(list.get(), QStringLiteral("BRO"));
    EXPECT_EQ(Names(*list), "Bronze.");

    QTest::keyClick(list.get(), Qt::Key_Return);
    QObject::connect(list.get(), &CAutoListView::ItemActivated,
                     [&](int item) { activated.push_back(data.rows[item].name); });
    QTest::keyClick(list.get(), Qt::Key_Return);
    const QPoint cell = list->visualRect(list->model()->index(1, 1)).center();
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, cell);
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, cell);
    EXPECT_EQ(activated, (std::vector<std::string>{"Bronze", "brass 2"}));
}

TEST_F(AutoListView, CopiesNothingWithoutAFocusedRow) {
    const auto list = Make();
    ASSERT_EQ(list->GetFocusedItem(), -1);
    QGuiApplication::clipboard()->setText(QStringLiteral("from before"));
    QTest::keySequence(list.get(), QKeySequence::Copy);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), QStringLiteral("from before"));
    list->SelectOnly(1);
    QTest::keySequence(list.get(), QKeySequence::Copy);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), QStringLiteral("brass 2"));
}

} // namespace
