#include "TestResources.h"

#include "support/TestApplication.h"

#include "platform/ui/PagedDialog.h"

#include <QApplication>
#include <QTest>

namespace {

class CTestPage : public CPagedDialogPage {
  public:
    explicit CTestPage(CPagedDialog& parent) : CPagedDialogPage(DIALOG_PAGE, parent) {}

    int32_t value = 7;

    std::string GetTitle() const override { return "Page"; }
    void DoDataExchange(CDataExchange& exchange) override { exchange.Int(201, value); }
    void Activate() override {
        activations++;
        CPagedDialogPage::Activate();
    }
    bool Deactivate() override { return !refuses && CPagedDialogPage::Deactivate(); }

    int activations = 0;
    bool refuses = false;
};

class CTestPages : public CPagedDialog {
  public:
    CTestPages() : CPagedDialog(DIALOG_PAGES, 301) {
        for (CTestPage*& page : pages) {
            auto made = std::make_unique<CTestPage>(*this);
            page = made.get();
            AddPage(std::move(made));
        }
    }

    CTestPage* pages[2];
};

} // namespace

TEST(PagedDialog, ShowsOnePageAtATime) {
    const CTestApplication application(TestResources());
    CTestPages dialog;
    dialog.show();
    EXPECT_EQ(dialog.GetCurrentPageIndex(), -1);
    dialog.SelectPage(0);
    dialog.SelectPage(0);
    EXPECT_EQ(dialog.pages[0]->activations, 1);
    EXPECT_TRUE(dialog.pages[0]->isVisible());

    dialog.pages[0]->refuses = true;
    dialog.SelectPage(1);
    EXPECT_EQ(dialog.GetCurrentPageIndex(), 0);
    EXPECT_TRUE(dialog.pages[0]->isVisible());
    EXPECT_TRUE(dialog.updatesEnabled());

    dialog.pages[0]->refuses = false;
    dialog.SelectPage(7);
    EXPECT_FALSE(dialog.pages[0]->isVisible());
    dialog.RepositionCurrentPage();
    dialog.SelectPage(1);
    EXPECT_TRUE(dialog.pages[1]->isVisible());
    EXPECT_EQ(dialog.GetPage(2), nullptr);
}

TEST(PagedDialog, TabsLeadThroughThePageInItsPlace) {
    const CTestApplication application(TestResources());
    CTestPages dialog;
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    dialog.SelectPage(1);
    dialog.FocusOn(300);
    std::vector<int> order;
    for (int i = 0; i < 5; ++i) {
        order.push_back(QApplication::focusWidget()->objectName().toInt());
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    }
    EXPECT_EQ(order, (std::vector<int>{300, 201, 202, IDOK, IDCANCEL}));
}

// OK asks all pages, also those that nobody has looked at.
TEST(PagedDialog, APageHasItsValuesBeforeItIsShown) {
    CTestApplication application(TestResources());
    CTestPages dialog;
    EXPECT_TRUE(dialog.pages[1]->UpdateData());
    EXPECT_EQ(dialog.pages[1]->value, 7);
    EXPECT_TRUE(application.Questions().told.empty());
}

// The place in the template is smaller than the pages: the dialog makes room, and nothing overlaps.
TEST(PagedDialog, HasRoomForItsPages) {
    const CTestApplication application(TestResources());
    CTestPages dialog;
    dialog.SelectPage(0);
    const QRect page = dialog.pages[0]->geometry();
    EXPECT_TRUE(page.contains(QRect(page.topLeft(), CDialog(DIALOG_PAGE).size())));
    EXPECT_TRUE(dialog.rect().contains(page));
    for (const int button : {IDOK, IDCANCEL}) {
        EXPECT_FALSE(page.intersects(dialog.Control(button)->geometry())) << button;
        EXPECT_TRUE(dialog.rect().contains(dialog.Control(button)->geometry())) << button;
    }
}

// Enter and Escape in a page are those of the dialog around it.
TEST(PagedDialog, PagesPassKeysOn) {
    const CTestApplication application(TestResources());
    for (const auto& [key, result] : {std::pair{Qt::Key_Return, IDOK}, {Qt::Key_Escape, IDCANCEL}}) {
        CTestPages dialog;
        dialog.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
        dialog.SelectPage(0);
        dialog.pages[0]->FocusOn(201);
        QTest::keyClick(dialog.pages[0]->Control(201), key);
        EXPECT_FALSE(dialog.isVisible());
        EXPECT_EQ(dialog.result(), result);
        EXPECT_TRUE(dialog.pages[0]->isVisibleTo(&dialog)) << "the page itself does not close";
    }
}
