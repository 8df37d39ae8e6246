#include "support/Controls.h"
#include "support/TestHallmarking.h"
#include "support/TestReports.h"

#include "common/ui/BalloonMsg.h"
#include "reports/Ids.h"
#include "reports/ui/ReportDialog.h"
#include "series/HallmarkingService.h"
#include "series/Ids.h"
#include "series/ui/HallmarkingWindows.h"

#include <QClipboard>
#include <QJsonDocument>

using TSamples = std::vector<TRunSample>;

static QTreeWidget& ListOf(const CDialog& dialog) {
    return *dialog.Control<QTreeWidget>(IDC_SAMPLES_LIST);
}

static bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

// Start is refused with this text.
static void ExpectRefusal(CDialog& dialog, int text) {
    HideBalloon();
    Click(dialog, IDC_SAMPLES_START);
    std::string expected = LoadText(text);
    std::erase(expected, '\n');
    EXPECT_EQ(BalloonText(), expected);
    EXPECT_TRUE(dialog.isVisible());
}

TEST(SampleListDialog, ReadsAFileAndStartsOnlyWithTickedSamplesAndAFolder) {
    CTestServices app;
    const std::filesystem::path file = app.Folder() / "Rings.txt";
    ASSERT_TRUE(ReplaceWholeFile(file, "Ring 1\tyellow gold\nRing 2\twhite gold\nChain\n"));
    TSamplesToMeasureOptions options{.LastFileName = app.Folder() / "Gone.txt"};
    ASSERT_TRUE(options.Save(app.Settings()));
    CSamplesToMeasureDialog dialog(nullptr, app);
    dialog.show();
    EXPECT_EQ(BalloonText(), "");
    EXPECT_FALSE(dialog.Control(IDC_SAMPLES_LOG)->isVisible());
    EXPECT_TRUE(dialog.Control(IDC_SAMPLES_LOAD)->font().bold());
    ExpectRefusal(dialog, IDS_SAMPLES_NONE_LISTED);

    CDialogScript script;
    script.Expect<QFileDialog>(NameFile(file));
    Click(dialog, IDC_SAMPLES_LOAD);
    Click(dialog, IDC_SAMPLES_ALL);
    EXPECT_EQ(dialog.GetText(IDC_SAMPLES_COUNT), "Samples to measure: 0");
    ExpectRefusal(dialog, IDS_SAMPLES_NONE_TICKED);
    Tick(*ListOf(dialog).topLevelItem(0), true);
    Click(dialog, IDC_SAMPLES_SAVE);
    ExpectRefusal(dialog, IDS_SAVE_FOLDER_MISSING);
    Type(dialog, IDC_SAMPLES_FOLDER, app.Folder().Path().string());
    Click(dialog, IDC_SAMPLES_CLOSE);
    const bool processed = dialog.IsChecked(IDC_SAMPLES_PROCESS);
    Click(dialog, IDC_SAMPLES_PROCESS);
    SavePicture(dialog, "sample-list");

    TypeIntoCell(ListOf(dialog), 2, "Bracelet"); // Start takes it, and ticks its row
    Click(dialog, IDC_SAMPLES_START);
    EXPECT_EQ(dialog.result(), IDOK);
    EXPECT_EQ(dialog.Run()->samples, (TSamples{{"Ring 1", "yellow gold", 1}, {"Bracelet", "", 2}}));
    options.Load(app.Settings());
    EXPECT_EQ(options.LastFileName, file);
    EXPECT_EQ(options.Run, (TRunOptions{app.Folder().Path(), true, true, false}));
    EXPECT_EQ(app.ActiveProduct().Settings().GetFlag(ESetting::ProcessAfterAcq), !processed);
}

TEST(SampleListDialog, PasteReplacesTheLastListAndDefaultsEmptyIt) {
    CTestServices app;
    app.ActiveProduct().Settings().SetFlag(ESetting::ProcessAfterAcq, false);
    TSamplesToMeasureOptions options{app.Folder() / "Last.txt", {.Save = true, .Close = true, .LogAsap = true}};
    ASSERT_TRUE(ReplaceWholeFile(options.LastFileName, "Old\n") && options.Save(app.Settings()));
    QGuiApplication::clipboard()->clear();
    CSamplesToMeasureDialog dialog(nullptr, app);
    dialog.show();
    EXPECT_EQ(ListOf(dialog).topLevelItemCount(), 1);
    EXPECT_FALSE(dialog.IsChecked(IDC_SAMPLES_LOG) || dialog.Control(IDC_SAMPLES_PASTE)->isEnabled());
    Click(dialog, IDC_SAMPLES_SAVE);
    EXPECT_FALSE(dialog.IsChecked(IDC_SAMPLES_CLOSE) || dialog.Control(IDC_SAMPLES_CLOSE)->isEnabled());

    QGuiApplication::clipboard()->setText(QStringLiteral("A\nB\n"));
    Click(dialog, IDC_SAMPLES_PASTE);
    EXPECT_EQ(ListOf(dialog).topLevelItemCount(), 2);
    EXPECT_EQ(dialog.GetText(IDC_SAMPLES_FILE), "");
    Click(dialog, IDC_SAMPLES_DEFAULTS);
    EXPECT_EQ(ListOf(dialog).topLevelItemCount(), 0);
}

TEST(SampleListDialog, CancelAsksBeforeItDropsWhatNoFileHas) {
    CTestServices app;
    TSamplesToMeasureOptions options{app.Folder() / "Last.txt"};
    ASSERT_TRUE(ReplaceWholeFile(options.LastFileName, "Ring\n") && options.Save(app.Settings()));
    CSamplesToMeasureDialog untouched(nullptr, app);
    untouched.show();
    Click(untouched, IDCANCEL);
    EXPECT_FALSE(untouched.isVisible());

    CSamplesToMeasureDialog dialog(nullptr, app);
    dialog.show();
    TypeIntoCell(ListOf(dialog), 0, "Chain");
    app.Questions().answers = {{IDS_ASK_DROP_SAMPLES, {EAnswer::No, EAnswer::Yes}}};
    for (const bool staysOpen : {true, false}) {
        Click(dialog, IDCANCEL);
        EXPECT_EQ(dialog.isVisible(), staysOpen);
    }
}

TEST(HallmarkingDialog, StartsWithTheTickedTagsOfTheJobThatWasFetched) {
    CTestServices app;
    app.ActiveProduct().Settings().SetFlag(ESetting::ProcessAfterAcq, false);
    CTestHallmarkingServer server;
    CBisService service([&] { return TBisServerSettings{server.Address(), "secret"}; });
    TBisSamplesToMeasureOptions options;
    options.Job = {"Asha", "", "77"};
    ASSERT_TRUE(options.Save(app.Settings()));
    CBisSamplesToMeasureDialog dialog(nullptr, app, service);
    dialog.show();
    EXPECT_TRUE(dialog.IsChecked(IDC_SAMPLES_PROCESS));
    EXPECT_FALSE(dialog.Control(IDC_SAMPLES_PASTE) || dialog.Control(IDC_SAMPLES_FILE));
    Click(dialog, IDC_SAMPLES_LOAD);
    EXPECT_EQ(dialog.focusWidget(), dialog.Control(IDC_JOB_REQUEST_NUMBER));
    EXPECT_TRUE(server.Requests().empty());

    Type(dialog, IDC_JOB_REQUEST_NUMBER, "1024");
    server.Answer(THREE_TAGS);
    Click(dialog, IDC_SAMPLES_LOAD);
    EXPECT_EQ(BalloonText(), "Samples in this job: 3");
    Type(dialog, IDC_JOB_NUMBER, "78");
    ExpectRefusal(dialog, IDS_SAMPLES_NONE_LISTED);

    server.Answer(R"([{"tag_id": "T0", "gold": ""}, {"error": "No such job"}])");
    Click(dialog, IDC_SAMPLES_LOAD);
    EXPECT_TRUE(Contains(BalloonText(), "No such job"));
    EXPECT_EQ(ListOf(dialog).topLevelItemCount(), 0);

    server.Answer(THREE_TAGS);
    Click(dialog, IDC_SAMPLES_LOAD);
    Tick(*ListOf(dialog).topLevelItem(1), false);
    QTest::keyClick(&ListOf(dialog), Qt::Key_F2);
    EXPECT_FALSE(ListOf(dialog).findChild<QLineEdit*>());
    SavePicture(dialog, "hallmarking-job");
    Click(dialog, IDC_SAMPLES_START);
    EXPECT_EQ(dialog.result(), IDOK);
    EXPECT_EQ(dialog.Run()->samples, (TSamples{{"T1", "916", 1}, {"T3", "585", 2}}));
    const TBisJob& job = dialog.Run()->job->job;
    EXPECT_EQ(job.identity, (TBisJobIdentity{"Asha", "1024", "78"}));
    EXPECT_EQ(job.samples[1].elements, (std::vector{47, 29, 79}));
}

// The report of a job with one result and its average.
struct TJobReport {
    explicit TJobReport(CTestHallmarkingServer::ETrust trust = CTestHallmarkingServer::ETrust::Trusted)
        : server(trust) {
        list.job = {{"Asha", "1024", "77"}, {{"T1", "916", {47, 29, 79}}}};
        for (TExarResult& result : results) {
            result = MakeResult({{"Au", 9165}, {"Ag", 500}, {"Cu", 0}});
            result.concentrations.unit = "%";
            result.fineness.SetValid();
            result.fineness.element = 79;
            result.fineness.standard = 916;
            result.documentInfo.sampleName = "T1";
        }
        results[1].documentInfo.seriesNumber = SERIES_AVERAGE;
        report.emplace(nullptr, reports.sources, reports.spectra, TReportRun{.results = results}, &handler);
        report->show();
    }

    std::string Post() {
        HideBalloon();
        Click(*report, IDC_REPORT_HANDLER);
        return BalloonText();
    }
    bool CanPost() const { return report->Control(IDC_REPORT_HANDLER)->isEnabled(); }

    CTestReports reports;
    CTestHallmarkingServer server;
    CBisService service{[this] { return TBisServerSettings{server.Address(), "top-secret"}; }};
    TBisJobRun list;
    CReportDialogPostBisSamplesToServer handler{reports.sources.services.questions, list, service};
    TExarResult results[2];
    std::optional<CReportDialog> report;
};

TEST(PostButton, PostsTwoReadingsInPerMilleOnceAlsoInGermany) {
    TJobReport job;
    const CRegion region(QLocale::German);
    job.server.Answer(POST_ACCEPTED);
    SavePicture(*job.report, "hallmarking-report");
    EXPECT_EQ(job.Post(), "Results posted to the hallmarking service: 1");
    EXPECT_FALSE(job.CanPost());

    ASSERT_EQ(job.server.Requests().size(), 1u);
    const CTestHallmarkingServer::TRequest request = job.server.Requests()[0];
    EXPECT_EQ(request.verb + " " + request.target, "POST /MANAK/getxrfJobdetails?reqno=1024&jobno=77");
    const auto expected = QJsonDocument::fromJson(R"({"username": "Asha", "key": "top-secret", "xrfdetail": [
        {"tag_id": "T1", "reading": "1", "declare_purity": "916", "silver": "50.0", "copper": "0.0", "gold": "916.5"},
        {"tag_id": "T1", "reading": "99", "declare_purity": "916", "silver": "50.0", "copper": "0.0", "gold": "916.5"}
    ]})");
    ASSERT_FALSE(expected.isNull());
    EXPECT_EQ(QJsonDocument::fromJson(QByteArray::fromStdString(request.body)), expected) << request.body;
    EXPECT_LT(request.body.find("silver"), request.body.find("copper"));
    EXPECT_LT(request.body.find("copper"), request.body.find("gold"));
}

TEST(PostButton, AsksBeforeItPostsWhatTheJobDoesNotExpect) {
    TJobReport job;
    job.server.Answer(POST_ACCEPTED);
    job.list.job.samples = {{"T1", "958", {29, 79, 77, 46}}};
    job.results[0].documentInfo.extraElements = {{{46, 1}}, "%"};
    AddDoubt(job.results[0].doubts, {EDoubt::NotExplained});
    AddDoubt(job.results[0].doubts, {EDoubt::OnlyMarked, "Au"});
    job.results[0].fineness.plating.verdict = EPlating::VeryPossible;
    CScriptedQuestions& questions = job.reports.app.Questions();
    questions.answers = {{IDS_ASK_POST_DOUBTFUL, {EAnswer::No, EAnswer::Yes}}};
    EXPECT_EQ(job.Post(), "");
    EXPECT_TRUE(job.server.Requests().empty());
    ASSERT_EQ(questions.asked.size(), 1u);
    for (const char* doubt : {"These contents may be wrong", "958 declared, fineness 916\n", "Plating is very likely\n",
                              "Not looked for, so posted as 0: Ir\n"})
        EXPECT_TRUE(Contains(questions.asked[0].shown, std::string("T1: ") + doubt)) << questions.asked[0].shown;
    EXPECT_TRUE(Contains(questions.asked[0].shown, "These contents were entered, not measured: Pd. "
                                                   "Only these elements were looked for: Au."));
    EXPECT_EQ(job.Post(), "Results posted to the hallmarking service: 1");
}

TEST(PostButton, WhatMayHaveArrivedIsOnlySentAgainWhenTheUserWantsIt) {
    TJobReport job;
    job.list.job.samples.push_back({"T2", "958", {79}});
    job.server.AnswerBytes("");
    EXPECT_TRUE(Contains(job.Post(), "may have arrived"));
    CScriptedQuestions& questions = job.reports.app.Questions();
    questions.answers = {{IDS_ASK_POST_AGAIN, {EAnswer::Yes, EAnswer::No, EAnswer::Yes}},
                         {IDS_ASK_POST_DOUBTFUL, {EAnswer::Yes}}};
    job.server.Answer("", 404);
    job.Post(); // what this refusal says of the second try is no news of the first

    job.results[1].documentInfo.seriesNumber = 2;
    job.results[1].documentInfo.acquisitionId = 2;
    job.results[1].documentInfo.sampleName = "T2";
    job.server.Answer(POST_ACCEPTED);
    EXPECT_EQ(job.Post(), "Results posted to the hallmarking service: 1");
    ASSERT_GE(questions.asked.size(), 2u);
    EXPECT_TRUE(questions.asked.end()[-2].shown.ends_with("\n\nT1"));
    EXPECT_TRUE(questions.asked.back().shown.ends_with("\n\nT2: 958 declared, fineness 916"));
    const std::string body = job.server.Requests().back().body;
    EXPECT_TRUE(Contains(body, "\"T2\"") && !Contains(body, "\"T1\"")) << body;
    EXPECT_TRUE(job.CanPost());
    EXPECT_EQ(job.Post(), "Results posted to the hallmarking service: 1");
    EXPECT_FALSE(job.CanPost());

    const size_t sent = job.server.Requests().size();
    const TBisJob fetched = job.list.job;
    job.list = TBisJobRun();
    job.list.job = fetched; // again
    questions.answers = {{IDS_ASK_POST_AGAIN, {EAnswer::No}}};
    job.handler.OnClick(*job.report, *job.report->Control(IDC_REPORT_HANDLER), job.results);
    EXPECT_TRUE(questions.asked.back().shown.ends_with("\n\nT1, T2"));
    EXPECT_EQ(job.server.Requests().size(), sent);
}

TEST(PostButton, EveryFailureHasAReasonSendsOnceAndAllowsAnotherTry) {
    TJobReport job;
    CTestHallmarkingServer& server = job.server;
    const std::string elsewhere = "Location: https://" + server.Host() + "/elsewhere\r\n";
    struct TCase {
        std::function<void()> prepare;
        const char* reason;
        bool mayHaveArrived;
    };
    const TCase cases[] = {
        {[&] { server.Answer("", 404); }, "Server returned status 404, \"Not Found\"", false},
        {[&] { server.Answer(POST_ACCEPTED, 299); }, "status 299, \"?\"", true},
        {[&] { server.Answer("", 504); }, "status 504", true},
        {[&] { server.Answer("", 307, elsewhere); }, "status 307, \"Temporary Redirect\"", false},
        {[&] { server.Answer("", 302, elsewhere); }, "status 302", true},
        {[&] { server.Answer("", 401, "WWW-Authenticate: Basic realm=\"a\"\r\n"); }, "status 401", false},
        {[&] { server.Answer(R"([{"error": "Bad key\ntop\u002dsecret"}])"); }, "an error, \"Bad key ***\"", false},
        {[&] { server.Answer("<html>"); }, "JSON format is invalid", true},
        {[&] { server.AnswerBytes(""); }, "connection has ended", true},
        {[&] { server.AnswerBytes(std::string("HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\n") + POST_ACCEPTED); },
         "connection has ended", true},
        {[&] { server.Answer(POST_ACCEPTED + std::string(16 << 20, ' ')); }, "larger than 16 MB", true},
    };
    size_t sent = 0;
    job.reports.app.Questions().answers[IDS_ASK_POST_AGAIN].assign(std::size(cases), EAnswer::Yes);
    for (const TCase& each : cases) {
        each.prepare();
        const std::string text = job.Post();
        EXPECT_TRUE(Contains(text, each.reason)) << text;
        EXPECT_EQ(Contains(text, "may have arrived"), each.mayHaveArrived) << text;
        EXPECT_FALSE(Contains(text, "secret")) << text;
        EXPECT_EQ(server.Requests().size(), ++sent) << text;
        ASSERT_TRUE(job.CanPost()) << text;
    }
    server.Answer(POST_ACCEPTED);
    job.Post();
    EXPECT_FALSE(job.CanPost());
}

TEST(PostButton, WhileTheServiceIsSilentTheWindowPaintsAndTakesNoClick) {
    struct TPaintWatch : QObject {
        std::function<void()> onPaint;
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() == QEvent::Paint && onPaint)
                std::exchange(onPaint, nullptr)();
            return false;
        }
    };
    TJobReport job;
    TPaintWatch watch;
    bool hasPainted = false;
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&*job.report));
    job.report->installEventFilter(&watch);
    job.server.StaySilent([&] {
        QTest::keyClick(job.report->Control(IDC_REPORT_HANDLER), Qt::Key_Space);
        QTest::keyClick(&*job.report, Qt::Key_Escape);
        watch.onPaint = [&] {
            hasPainted = true;
            QMetaObject::invokeMethod(&job.service.Deadline(), "timeout");
        };
        job.report->update();
    });
    const std::string text = job.Post();
    EXPECT_TRUE(Contains(text, "not answered in time") && Contains(text, "may have arrived")) << text;
    EXPECT_TRUE(hasPainted && job.report->isVisible() && job.CanPost());
    EXPECT_EQ(job.server.Requests().size(), 1u);
}

TEST(PostButton, NothingGoesToAnUntrustedServerOrWithoutAMatchingResult) {
    TJobReport job(CTestHallmarkingServer::ETrust::Untrusted);
    job.server.Answer(POST_ACCEPTED);
    const std::string text = job.Post();
    EXPECT_TRUE(Contains(text, "certificate") && !Contains(text, "may have arrived")) << text;

    job.list.job.samples[0].tagId = "T2";
    EXPECT_TRUE(Contains(job.Post(), LoadText(IDS_JOB_NO_MATCHING_RESULT)));
    EXPECT_TRUE(job.server.Requests().empty());
    EXPECT_TRUE(job.CanPost());
}
