#include "TestResources.h"

#include "support/TestApplication.h"
#include "support/TestProcess.h"
#include "support/Windows.h"

namespace {

class CExchangingDialog : public CDialog {
  public:
    CExchangingDialog() : CDialog(DIALOG_EVERYTHING) {}
    using CDialog::OnChange;

    std::function<void(CDataExchange&)> values = [](CDataExchange&) {};

  protected:
    void DoDataExchange(CDataExchange& exchange) override { values(exchange); }
};

class DataExchangeTest : public testing::Test {
  protected:
    CTestApplication m_application{TestResources()};
    CExchangingDialog m_dialog;
};

} // namespace

TEST_F(DataExchangeTest, WhatWasNotEditedKeepsItsStoredValue) {
    struct TValues {
        std::string name = "Steel";
        std::string comment = "one\r\ntwo";
        double voltage = 0.1;
        double widened = 0.1f;
        double third = 1.0 / 3;
        int32_t row = 7;
        int32_t radio = 5;
        bool operator==(const TValues&) const = default;
    } values;
    m_dialog.values = [&](CDataExchange& exchange) {
        exchange.Text(IDC_NAME, values.name);
        exchange.Text(IDC_COMMENT, values.comment);
        exchange.Real(IDC_VOLTAGE, values.voltage, 0, 0.1);
        exchange.Real(IDC_LIGHT_VOLTAGE, values.widened);
        exchange.Real(IDC_CURRENT, values.third, 1.0 / 3, 1);
        exchange.Index(IDC_CHOICE, values.row);
        exchange.Radio(IDC_FIRST, values.radio);
    };
    m_dialog.Create();
    for (const auto& [id, text] : {std::pair{IDC_NAME, "Steel"},
                                   {IDC_VOLTAGE, "0.1"},
                                   {IDC_LIGHT_VOLTAGE, "0.1"},
                                   {IDC_CURRENT, "0.333333333333333"}})
        EXPECT_EQ(m_dialog.GetText(id), text);
    ASSERT_TRUE(m_dialog.UpdateData());
    EXPECT_TRUE(values == TValues());

    Type(m_dialog, IDC_CURRENT, "0.5");
    Choose(m_dialog, IDC_CHOICE, 1);
    ASSERT_TRUE(m_dialog.UpdateData());
    EXPECT_EQ(values.third, 0.5);
    EXPECT_EQ(values.row, 1);

    Type(m_dialog, IDC_CURRENT, "0.333333333333333"); // as it was shown
    ASSERT_TRUE(m_dialog.UpdateData());
    EXPECT_EQ(values.third, 1.0 / 3);
}

TEST_F(DataExchangeTest, ADialogThatChecksItselfGetsTheStoredNumberToo) {
    m_dialog.ShowReal(IDC_VOLTAGE, 6.40384, "6.40");
    EXPECT_EQ(m_dialog.ReadReal(IDC_VOLTAGE), 6.40384);
    EXPECT_FALSE(m_dialog.IsEdited(IDC_VOLTAGE));
    Type(m_dialog, IDC_VOLTAGE, " 6.4");
    EXPECT_EQ(m_dialog.ReadReal(IDC_VOLTAGE), 6.4);
    Type(m_dialog, IDC_VOLTAGE, "6.4x");
    EXPECT_EQ(m_dialog.ReadReal(IDC_VOLTAGE), std::nullopt);
}

TEST_F(DataExchangeTest, AWrongControlFailsLoudlyAndLeavesTheValue) {
    m_dialog.Create();
    std::string text = "kept";
    int32_t number = 3;
    bool flag = true;
    const std::function<void(CDataExchange&)> cases[] = {
        [&](CDataExchange& exchange) { exchange.Text(IDC_MISSING, text); },
        [&](CDataExchange& exchange) { exchange.Text(IDC_AUTOMATIC, text); },
        [&](CDataExchange& exchange) { exchange.Int(IDC_MISSING, number); },
        [&](CDataExchange& exchange) { exchange.Check(IDC_NAME, flag); },
        [&](CDataExchange& exchange) { exchange.Radio(IDC_SECOND, number); },
        [&](CDataExchange& exchange) { exchange.Index(IDC_NAME, number); },
    };
    for (const auto& values : cases) {
        CExpectedDefects defects;
        m_dialog.values = values;
        EXPECT_FALSE(m_dialog.UpdateData());
        EXPECT_EQ(defects.reported.size(), 1u);
        EXPECT_EQ(std::tie(text, number, flag), std::tuple("kept", 3, true));
    }

    CExpectedDefects defects;
    m_dialog.SetText(IDC_MISSING, "");
    m_dialog.Enable({IDC_MISSING});
    m_dialog.OnChange(IDC_NOTE, [] {});
    EXPECT_EQ(defects.reported.size(), 3u);
}

TEST_F(DataExchangeTest, EveryKindOfControlReportsWhatTheUserChanges) {
    std::vector<int> changed;
    const std::vector<int> ids = {IDC_AUTOMATIC, IDC_SECOND, IDC_LIMITS, IDC_DATE};
    for (const int id : ids)
        m_dialog.OnChange(id, [&, id] { changed.push_back(id); });
    m_dialog.SetChecked(IDC_AUTOMATIC, true);
    for (const int id : {IDC_AUTOMATIC, IDC_SECOND, IDC_LIMITS})
        Click(m_dialog, id);
    QTest::keyClick(m_dialog.Control(IDC_DATE), Qt::Key_Up);
    EXPECT_EQ(changed, ids);
}

TEST_F(DataExchangeTest, ADialogThatIsHiddenWasCancelled) {
    CDialogScript script;
    script.Expect(DIALOG_EVERYTHING, [](CDialog& dialog) { dialog.hide(); });
    EXPECT_EQ(m_dialog.DoModal(), IDCANCEL);
}
