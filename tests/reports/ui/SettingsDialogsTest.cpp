#include "reports/ui/ReportCommands.h"

#include "ReportWindows.h"

#include "common/Paths.h"
#include "periodic/Ids.h"
#include "periodic/ui/TableActions.h"
#include "reports/ReportTemplates.h"
#include "reports/ui/AveragingDialog.h"
#include "services/CommandIds.h"

#include <QFileDialog>

class ReportSettings : public testing::Test, public CTestReports {
  protected:
    // Gives the command, and does the step in its dialog.
    void Run(int command, int dialog, std::function<void(CDialog&)> step) {
        m_script.Expect(dialog, std::move(step));
        m_commands.RunCommand(command);
    }
    static void ExpectRefusedOK(CDialog& dialog, const std::string& balloon) {
        Click(dialog, IDOK);
        EXPECT_TRUE(dialog.isVisible());
        EXPECT_EQ(BalloonText(), balloon);
    }

    QWidget m_frame;
    CReportCommands m_commands{m_frame, sources, spectra};
    CDialogScript m_script;
};

TEST_F(ReportSettings, NeedTheRightAndAnIdleInstrument) {
    CTestAcquirer acquirer(spectra);
    app.Services().rights.SetRightGranted(EAccessRight::Product, false);
    size_t prompts = 0;
    for (const int command :
         {ID_REPORT_OUTPUT_SETTINGS, ID_REPORT_TEMPLATE, ID_USER_FIELDS, ID_LOG_OPTIONS, ID_SPECIFICATION_STANDARDS}) {
        acquirer.measuring = spectra.New();
        EXPECT_FALSE(m_commands.CommandState(command).enabled);
        acquirer.measuring = nullptr;
        EXPECT_TRUE(m_commands.CommandState(command).enabled);
        m_commands.RunCommand(command);
        EXPECT_EQ(app.Passwords().prompts.size(), ++prompts);
    }
}

TEST_F(ReportSettings, AveragingCountIsFromOneToNinetyNine) {
    int32_t count = 3;
    m_script.Expect(IDD_AVERAGING_COUNT, [](CDialog& dialog) {
        SavePicture(dialog, "averaging");
        for (const char* refused : {"0", "100", "12a", ""}) {
            Type(dialog, IDC_AVERAGING_COUNT, refused);
            ExpectRefusedOK(dialog, "Please enter a whole number from 1 to 99.");
        }
        Type(dialog, IDC_AVERAGING_COUNT, "99");
        Click(dialog, IDOK);
    });
    EXPECT_TRUE(RunAveragingCountDialog(nullptr, count));
    EXPECT_EQ(count, 99);
}

TEST_F(ReportSettings, OutputIsCheckedAndShownInTheProductsUnit) {
    WriteSettings(Product(), TReportOutputSettings{.settingsUnit = "ppm",
                                                   .hideBelow = 50,
                                                   .hideElementsBelow = {{82, 100}},
                                                   .fixedElements = {26, 24},
                                                   .sortFixed = true});
    Run(ID_REPORT_OUTPUT_SETTINGS, IDD_OUTPUT_SETTINGS, [](CDialog& dialog) {
        SavePicture(dialog, "report-output");
        EXPECT_EQ(dialog.GetText(IDC_OUTPUT_HIDE_BELOW), "0.005");
        Type(dialog, IDC_OUTPUT_HIDE_BELOW, "-1");
        Type(dialog, IDC_OUTPUT_FIXED, "Fe, Xx");
        ExpectRefusedOK(dialog, LoadText(IDS_NEED_ELEMENT_SYMBOLS));
        Click(dialog, IDC_OUTPUT_USE_FIXED);
        ExpectRefusedOK(dialog, LoadText(IDS_NEED_NUMBER_FROM_ZERO));
        Type(dialog, IDC_OUTPUT_HIDE_BELOW, "");
        Type(dialog, IDC_OUTPUT_HIDDEN, "ar w");
        Click(dialog, IDC_OUTPUT_UNCERTAINTY);
        Click(dialog, IDOK);
    });
    EXPECT_EQ(ReadSettings<TReportOutputSettings>(Product()), (TReportOutputSettings{.hideUncertainty = true,
                                                                                     .settingsUnit = "%",
                                                                                     .hideElementsBelow = {{82, 0.01}},
                                                                                     .hiddenElements = {18, 74}}));
}

TEST_F(ReportSettings, TemplateIsChosenFromTheFolder) {
    const std::filesystem::path file = ReportTemplatesFolder() / "Zinc certificate.rtf";
    ASSERT_TRUE(CreateDirectoryPath(file.parent_path()) && ReplaceWholeFile(file, ""));
    SetReportTemplatePath(Product(), ReportTemplatesFolder() / "Gone.rtf");
    Run(ID_REPORT_TEMPLATE, IDD_TEMPLATE_SELECTOR, [](CDialog& dialog) {
        QTreeWidget& list = ListOf(dialog, IDC_TEMPLATES_LIST);
        EXPECT_EQ(SelectedRow(list), 0);
        EXPECT_FALSE(dialog.Control(IDC_TEMPLATES_EDIT)->isEnabled());
        const int count = list.topLevelItemCount();
        ClickRow(list, count - 1);
        // The user saves a new one from another program.
        ASSERT_TRUE(ReplaceWholeFile(ReportTemplatesFolder() / "A letter.html", ""));
        EXPECT_TRUE(QTest::qWaitFor([&] { return list.topLevelItemCount() > count; }));
        SavePicture(dialog, "report-template");
        QTest::keyClick(&list, Qt::Key_Return);
    });
    EXPECT_EQ(GetReportTemplatePath(Product()), file);
}

TEST_F(ReportSettings, AUserFieldWithABadNameCannotBeLeft) {
    Product().SetUserFields({.fields = {{"Lot"}, {"Count", EUserFieldType::Integer}, {"Field 3"}}});
    Run(ID_USER_FIELDS, IDD_USER_FIELDS, [](CDialog& dialog) {
        QTreeWidget& list = ListOf(dialog, IDC_FIELDS_LIST);
        ClickRow(list, 1);
        Click(dialog, IDC_FIELDS_ADD);
        EXPECT_EQ(ColumnText(list, 0), "Lot|Count|Field 4|Field 3");
        for (const char* refused : {"", "a:b", "a|b", "Lot"}) {
            Type(dialog, IDC_FIELDS_NAME, refused);
            ClickRow(list, 0);
            EXPECT_EQ(SelectedRow(list), 2) << refused;
        }
        ExpectRefusedOK(dialog, LoadText(IDS_USER_FIELD_NAME_TAKEN));

        Type(dialog, IDC_FIELDS_NAME, "Side");
        Type(dialog, IDC_FIELDS_VALUES, "x");
        Click(dialog, IDC_FIELDS_VALUES_ONLY);
        Type(dialog, IDC_FIELDS_VALUES, "");
        EXPECT_FALSE(dialog.IsChecked(IDC_FIELDS_VALUES_ONLY));
        Type(dialog, IDC_FIELDS_VALUES, "front\n\nback");
        Click(dialog, IDC_FIELDS_UP);
        SavePicture(dialog, "user-fields");
        ClickRow(list, 3);
        Click(dialog, IDC_FIELDS_DELETE);
        EXPECT_EQ(SelectedRow(list), 2);
        Click(dialog, IDC_FIELDS_COMMENT);
        Click(dialog, IDOK);
    });
    EXPECT_EQ(Product().GetUserFields(), (TUserFields{.hideComment = true,
                                                      .fields = {{"Lot"},
                                                                 {.name = "Side", .fixedValues = {"front", "back"}},
                                                                 {"Count", EUserFieldType::Integer}}}));
}

TEST_F(ReportSettings, UserFieldsTravelInAFile) {
    Run(ID_USER_FIELDS, IDD_USER_FIELDS, [&](CDialog& dialog) {
        while (dialog.Control(IDC_FIELDS_ADD)->isEnabled())
            Click(dialog, IDC_FIELDS_ADD);
        m_script.Expect<QFileDialog>(NameFile(app.Folder() / "Ten"));
        Click(dialog, IDC_FIELDS_EXPORT);
        Click(dialog, IDC_FIELDS_CLEAR);
        EXPECT_FALSE(dialog.Control(IDC_FIELDS_NAME)->isVisible());
        m_script.Expect<QFileDialog>(NameFile(app.Folder() / "Ten.ufd"));
        Click(dialog, IDC_FIELDS_IMPORT);
        Click(dialog, IDOK);
    });
    EXPECT_EQ(Product().GetUserFields().fields.size(), 10u);
}

TEST_F(ReportSettings, LogOptionsAreSavedOnlyWhenTheLogOpens) {
    Product().SetUserFields({.fields = {{"Side"}, {"Lot"}}});
    ASSERT_TRUE(app.Settings().SetText("Log", "UserFields", "Gone|Side"));
    ASSERT_TRUE(ReplaceWholeFile(LogPath(), "Other,columns\r\n"));
    Run(ID_LOG_OPTIONS, IDD_LOG_OPTIONS, [&](CDialog& dialog) {
        Type(dialog, IDC_LOG_PATH, LogPath().string());
        ExpectRefusedOK(dialog, LoadText(IDS_LOG_NEEDS_ELEMENTS));
        Type(dialog, IDC_LOG_ELEMENTS, "Fe Xx");
        ExpectRefusedOK(dialog, LoadText(IDS_NEED_ELEMENT_SYMBOLS));
        Type(dialog, IDC_LOG_ELEMENTS, "ni fe");
        Choose(dialog, IDC_LOG_FORMAT, 3);
        Click(dialog, IDC_LOG_DOWN);
        ListOf(dialog, IDC_LOG_LIST).topLevelItem(2)->setCheckState(0, Qt::Unchecked);
        m_script.Expect(IDD_LOG_USER_FIELDS, [](CDialog& fields) {
            SavePicture(fields, "measurement-log-fields");
            EXPECT_EQ(ColumnText(ListOf(fields, IDC_LOG_LIST), 0), "Side|Lot");
            ListOf(fields, IDC_LOG_LIST).topLevelItem(1)->setCheckState(0, Qt::Checked);
            Click(fields, IDC_LOG_DOWN);
            Click(fields, IDOK);
        });
        Click(dialog, IDC_LOG_USER_FIELDS);
        SavePicture(dialog, "measurement-log");

        Click(dialog, IDOK);
        EXPECT_EQ(app.Questions().told.size(), 1u);
        EXPECT_FALSE(app.Settings().HasValue("Log", "Elements"));
        app.Questions().answers = {{IDS_ASK_EMPTY_LOG, {EAnswer::No, EAnswer::Yes}}};
        Click(dialog, IDC_LOG_EMPTY);
        EXPECT_GT(std::filesystem::file_size(LogPath()), 0u);
        Click(dialog, IDC_LOG_EMPTY);
        Click(dialog, IDOK);
    });
    EXPECT_EQ(app.Settings().GetText("Log", "Elements"), "Ni, Fe");
    EXPECT_EQ(app.Settings().GetInt("Log", "ConcFormat"), 3);
    EXPECT_EQ(app.Settings().GetText("Log", "UserFields"), "Lot|Side");
    EXPECT_TRUE(app.Settings().GetText("Log", "Columns").starts_with("DateTime;AcqId;-SampleName;UserFields;"));

    Run(ID_LOG_OPTIONS, IDD_LOG_OPTIONS, [](CDialog& dialog) {
        ListOf(dialog, IDC_LOG_LIST).topLevelItem(3)->setCheckState(0, Qt::Unchecked);
        EXPECT_FALSE(dialog.Control(IDC_LOG_USER_FIELDS)->isEnabled());
        Click(dialog, IDC_LOG_DEFAULT_COLUMNS);
        Click(dialog, IDOK);
    });
    EXPECT_EQ(app.Settings().GetText("Log", "Columns", "missing"), "");
}

class StandardsManager : public ReportSettings {
  protected:
    StandardsManager() {
        UseStandard("Lead in toys", {{"Pb", "< 90", "> 90"}}, "ppm", 0);
        UseStandard("Stainless steel 316", {{"Cr", "16 - 18"}, {"Ni", "10 - 14"}, {"Mo", "2 - 3", "< 1.8; > 3.2"}});
        standards.SaveStandardsFolder(app.Questions());
    }
    std::map<std::string, std::string> Files() const {
        std::map<std::string, std::string> files;
        for (const std::filesystem::path& path : ListFiles(app.Folder() / "Standards"))
            files[path.filename()] = *ReadWholeFile(path);
        return files;
    }
    std::string ProductsStandard() { return standards.GetReportStandard(Product().Store())->title; }
};

TEST_F(StandardsManager, BadLimitsCannotBeLeftAndCancelChangesNoFile) {
    const auto before = Files();
    Run(ID_SPECIFICATION_STANDARDS, IDD_STANDARDS_MANAGER, [&](CDialog& dialog) {
        SavePicture(dialog, "specification-standards");
        QTreeWidget& list = ListOf(dialog, IDC_STANDARDS_LIST);
        EditCell(ListOf(dialog, IDC_STANDARDS_LIMITS), 1, 1, "5-1");
        ClickRow(list, 0);
        EXPECT_EQ(SelectedRow(list), 1);
        EXPECT_EQ(BalloonText(), SafeFormat(LoadText(IDS_BAD_ACCEPTED_LIMITS), "Ni"));
        ExpectRefusedOK(dialog, SafeFormat(LoadText(IDS_BAD_ACCEPTED_LIMITS), "Ni"));

        EditCell(ListOf(dialog, IDC_STANDARDS_LIMITS), 1, 1, "1-5");
        ClickRow(list, 0);
        EXPECT_EQ(dialog.GetText(IDC_STANDARDS_UNIT), "ppm");
        app.Questions().answers = {{IDS_ASK_DELETE_STANDARD, {EAnswer::Yes}}};
        Click(dialog, IDC_STANDARDS_DELETE);
        EXPECT_EQ(ColumnText(ListOf(dialog, IDC_STANDARDS_LIMITS), 1), "16.00 - 18.00|1.00 - 5.00|2.00 - 3.00");
        ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
        Click(dialog, IDC_STANDARDS_ADD);
        QTest::keyClicks(QApplication::focusWidget(), QStringLiteral("Drinking water"));
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        EXPECT_EQ(dialog.GetText(IDC_STANDARDS_TITLE), "Drinking water");
        Click(dialog, IDCANCEL);
    });
    EXPECT_EQ(Files(), before);
    EXPECT_EQ(standards.Entries().size(), 2u);
    EXPECT_EQ(standards.Entries()[1].standard.elementLimits[1].passed[0].low, 10);
}

TEST_F(StandardsManager, OKSavesAndOtherProductsFollowARenamedStandard) {
    CProduct toys("Toys", app.Services().workplace);
    toys.AddMethod(toys.MakeMethod(DEFAULT_METHOD));
    CSpecStandardStore::SelectReportStandard("lead in toys", toys.Settings().Store());
    CProductSession& products = app.Services().products;
    CProduct& other = products.Registry().Add(std::move(toys));
    Run(ID_SPECIFICATION_STANDARDS, IDD_STANDARDS_MANAGER, [&](CDialog& dialog) {
        QTreeWidget& list = ListOf(dialog, IDC_STANDARDS_LIST);
        ClickRow(list, 0);
        EditCell(ListOf(dialog, IDC_STANDARDS_MARKINGS), 3, 0, "Safe");
        Choose(dialog, IDC_STANDARDS_PRECISION, 1);
        m_script.Expect<CPeriodicTable>(IDD_PERIODIC_TABLE, Toggle({48}));
        Click(dialog, IDC_STANDARDS_ELEMENTS);
        EditCell(list, 0, 0, "stainless STEEL 316");
        EXPECT_EQ(app.Questions().told.size(), 1u);
        EditCell(list, 0, 0, "Toys");
        EXPECT_EQ(ColumnText(list, 0), "Stainless steel 316|Toys");
        EXPECT_EQ(SelectedRow(list), 1);
        TypeIntoCell(ListOf(dialog, IDC_STANDARDS_LIMITS), 0, "<75");
        Click(dialog, IDOK);
    });
    EXPECT_EQ(ProductsStandard(), "Stainless steel 316");
    EXPECT_EQ(standards.GetReportStandardTitle(other.Settings().Store()), "Toys");
    EXPECT_TRUE(std::filesystem::exists(products.Folder().Paths().folder / "Toys.prd"));
    EXPECT_EQ(Files().size(), 2u);
    const TSpecStandard saved = *ReadStandardFile(app.Folder() / "Standards" / "Toys.std");
    EXPECT_EQ(saved.GetSampleMarking(ELimitVerdict::Passed), "Safe");
    EXPECT_EQ(saved.FormatLimits(saved.elementLimits[0].passed), "< 75.0");
    EXPECT_EQ(saved.FormatLimits(saved.elementLimits[1].passed), "< 90.0");
}

TEST_F(StandardsManager, AProductsStandardCanBeChosenAndTakenAway) {
    for (const auto& [choice, title] : {std::pair(1, "Lead in toys"), {0, ""}}) {
        Run(ID_SPECIFICATION_STANDARDS, IDD_STANDARDS_MANAGER, [&, choice = choice](CDialog& dialog) {
            Choose(dialog, IDC_STANDARDS_CHOSEN, choice);
            ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
            QTest::keyClick(&ListOf(dialog, IDC_STANDARDS_LIST), Qt::Key_Return);
        });
        EXPECT_EQ(standards.GetReportStandardTitle(Product().Store()), title);
    }
}

TEST_F(StandardsManager, AReadOnlyStandardCanOnlyBeLookedAt) {
    std::filesystem::permissions(standards.Entries()[0].filePath, std::filesystem::perms::owner_read);
    standards = CSpecStandardStore(app.Folder() / "Standards");
    standards.LoadStandardsFolder(app.Questions());
    Run(ID_SPECIFICATION_STANDARDS, IDD_STANDARDS_MANAGER, [](CDialog& dialog) {
        ClickRow(ListOf(dialog, IDC_STANDARDS_LIST), 0);
        EXPECT_EQ(dialog.GetText(IDC_STANDARDS_TITLE), "Lead in toys (read-only)");
        EXPECT_FALSE(dialog.Control(IDC_STANDARDS_LIMITS)->isEnabled());
        Click(dialog, IDOK);
    });
    EXPECT_EQ(ProductsStandard(), "Stainless steel 316");
}
