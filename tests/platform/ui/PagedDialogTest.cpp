#include "TestResources.h"

#include "support/DialogChecks.h"
#include "support/Windows.h"

#include "platform/ui/PagedDialog.h"

#include <QApplication>
#include <QTest>

namespace {

class CTestPage : public CPagedDialogPage {
  public:
    explicit CTestPage(CPagedDialog& parent) : CPagedDialogPage(DIALOG_PAGE, parent) {}

    int32_t value = 7;

    std::string GetTitle() const override { return "Page"; }
    void DoDataExchange(CDataExchange& exchange) override { exchange.Int(IDC_PAGE_FIELD, value); }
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
    CTestPages() : CPagedDialog(DIALOG_PAGES, IDC_PAGES_PLACE) {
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
    dialog.FocusOn(IDC_PAGES_LIST);
    std::vector<int> order;
    for (int i = 0; i < 5; ++i) {
        order.push_back(QApplication::focusWidget()->objectName().toInt());
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    }
    EXPECT_EQ(order, (std::vector<int>{IDC_PAGES_LIST, IDC_PAGE_FIELD, IDC_PAGE_BUTTON, IDOK, IDCANCEL}));
}

// OK asks all pages, also those that nobody has looked at.
TEST(PagedDialog, APageHasItsValuesBeforeItIsShown) {
    CTestApplication application(TestResources());
    CTestPages dialog;
    EXPECT_TRUE(dialog.pages[1]->UpdateData());
    EXPECT_EQ(dialog.pages[1]->value, 7);
    EXPECT_TRUE(application.Questions().told.empty());
}

TEST(PagedDialog, HasRoomForItsPages) {
    const CTestApplication application(TestResources());
    CTestPages dialog;
    dialog.show();
    const QSize size = dialog.size();
    dialog.SelectPage(0);
    SavePicture(dialog, "pages");
    EXPECT_EQ(dialog.size(), size);
    EXPECT_GE(dialog.pages[0]->width(), dialog.pages[0]->sizeHint().width());
    EXPECT_GE(dialog.pages[0]->height(), dialog.pages[0]->sizeHint().height());
    ExpectWhole(dialog, "pages");
}

// Enter and Escape in a page are those of the dialog around it.
TEST(PagedDialog, PagesPassKeysOn) {
    const CTestApplication application(TestResources());
    for (const auto& [key, result] : {std::pair{Qt::Key_Return, IDOK}, {Qt::Key_Escape, IDCANCEL}}) {
        CTestPages dialog;
        dialog.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
        dialog.SelectPage(0);
        dialog.pages[0]->FocusOn(IDC_PAGE_FIELD);
        QTest::keyClick(dialog.pages[0]->Control(IDC_PAGE_FIELD), key);
        EXPECT_FALSE(dialog.isVisible());
        EXPECT_EQ(dialog.result(), result);
        EXPECT_TRUE(dialog.pages[0]->isVisibleTo(&dialog)) << "the page itself does not close";
    }
}
