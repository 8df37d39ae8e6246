#include "Bench.h"

#include "analysis/Processing.h"
#include "analysis/TestDocument.h"
#include "platform/Files.h"
#include "refdata/ReferenceDatabase.h"
#include "refdata/SampleSpectrum.h"

#include <optional>

namespace {

class CSilentQuestions : public CQuestions {
  public:
    EAnswer Ask(const TMessageText&, EButtons) override { return EAnswer::Cancel; }
    int Choose(const TMessageText&, const std::vector<int>&) override { return 0; }
    void ShowStatus(std::string_view) override {}
    std::unique_ptr<CWait> ShowWait() override { return std::make_unique<CWait>(); }
};

// One measured steel, the default product and the default reference data.
struct TAnalysisBench {
    CBenchFile file{"analysis-bench.mdb"};
    CPlainWorkplace workplace;
    CSilentQuestions questions;
    CProductRegistry products{workplace};
    CReferenceDatabase database;
    CTestDocument document{{}};
    TAnalysisTask task;
    std::optional<TProcessingRun> run;

    TAnalysisBench() {
        const TResult<std::string> elements = ReadWholeFile(WYV_SOURCE_DIR "/data/elements.csv");
        Need(elements && MakeReferenceDatabase(file.path, *elements) && database.Open(file.path, 4.5));
        products.Add(CProduct(DEFAULT_PRODUCT, workplace));
        products.SelectProduct(DEFAULT_PRODUCT);
        const TProcessingSettings settings = ReadProcessingSettings(products.ActiveSettings());
        task = *BuildAnalysisTask(settings, products.ActiveSettings(), database);

        const std::vector<TElementValue> steel{{24, 0.17},  {25, 0.016}, {26, 0.686},
                                               {28, 0.102}, {29, 0.003}, {42, 0.023}};
        document.spectrum = ModelSampleSpectrum(*task.For(ECondition::Main).dataSet, steel, 1e7);
        AddBackgroundAndNoise(document.spectrum, 0.05, 1);
        document.spectrum.filter = 1;
        CAnalysisDocument* const documents[] = {&document};
        run.emplace(std::move(*RunProcessingPipeline(documents, EResultKind::Automatic, nullptr, settings, task)));
    }

    void Process() { Need(ProcessDocuments(document, EResultKind::Automatic, {products, database, questions}).IsOk()); }

    void ProcessWithoutQuantification() {
        const CProductSettings& product = products.ActiveSettings();
        const TProcessingSettings settings = ReadProcessingSettings(product);
        const TResult<TAnalysisTask> newTask = BuildAnalysisTask(settings, product, database);
        TAnalysisJob job;
        Need(newTask &&
             AddAnalysisSpectrum(job, FillSpectrumFromDocument(document), ECondition::Main, settings, *newTask));
        AddAnalysisElements(job, ProcessingElementList(settings, TASK_MAIN), settings, *newTask);
        document.SetResult(BuildAnalysisResult(*run, settings, product), {});
    }
};

} // namespace

static std::optional<TAnalysisBench> bench;

static void Prepare() {
    if (!bench)
        bench.emplace();
}

static const CBenchRow whole("analysis: one document from its settings to its result", Prepare,
                             [] { bench->Process(); });
static const CBenchRow rest("analysis: the same without the quantification", Prepare,
                            [] { bench->ProcessWithoutQuantification(); });
