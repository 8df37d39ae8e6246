#include "regression/SampleFiles.h"

#include "common/Ids.h"
#include "common/Paths.h"
#include "common/TextLists.h"
#include "document/FileFailures.h"
#include "platform/Resources.h"
#include "products/SampleQueries.h"
#include "profile/ProfileLimits.h"
#include "regression/Ids.h"
#include "xraydata/Symbols.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

namespace fs = std::filesystem;

namespace {

struct TLoadedSample {
    fs::path file;
    CStandardSample sample;
    fs::path unreadable; // the file or its twin; empty when all was loaded
};

// Checks samples against a product. Where the product has no voltage, the first sample sets it for the others.
class CSampleCheck {
  public:
    CSampleCheck(const CProductSettings& settings, CQuestions& questions)
        : m_questions(questions), m_task(settings.GetEnum<ETaskType>(ESetting::TaskType)),
          m_mainVoltage(settings.GetReal(ESetting::Voltage, ECondition::Main)),
          m_lightVoltage(settings.GetReal(ESetting::Voltage, ECondition::Light)) {}

    bool Accept(const TLoadedSample& loaded) {
        const int refusal = !CheckSampleTaskType(loaded.sample)   ? IDS_SAMPLE_WRONG_SPECTRA
                            : !CheckSampleVoltages(loaded.sample) ? IDS_SAMPLE_WRONG_VOLTAGE
                                                                  : 0;
        if (refusal)
            m_questions.Tell({refusal, {loaded.file.stem().string()}});
        return !refusal;
    }

  private:
    bool CheckSampleTaskType(const CStandardSample& sample) const {
        return m_task == (!sample.Light ? TASK_MAIN : sample.Main ? TASK_BOTH : TASK_LIGHT);
    }

    bool CheckSampleVoltages(const CStandardSample& sample) {
        return Agrees(sample.Main.get(), m_mainVoltage) && Agrees(sample.Light.get(), m_lightVoltage);
    }

    static bool Agrees(const CSampleSpectrum* measured, double& expected) {
        if (!measured || measured->Voltage() == UNKNOWN_VOLTAGE)
            return true;
        if (expected == UNKNOWN_VOLTAGE)
            expected = measured->Voltage();
        return std::abs(measured->Voltage() - expected) <= VOLTAGE_TOLERANCE;
    }

    CQuestions& m_questions;
    ETaskType m_task;
    double m_mainVoltage;
    double m_lightVoltage;
};

} // namespace

// A position that was not recorded suits every product.
static bool HasPositionsOf(const CProductSettings& settings, const CStandardSample& sample) {
    return std::ranges::all_of(std::array{ECondition::Main, ECondition::Light}, [&](ECondition condition) {
        const auto suits = [&](uint8_t position, ESetting setting) {
            return position == 0 || position == settings.GetInt(setting, condition) + 1;
        };
        const CSampleSpectrum* measured = sample.GetSpectrum(condition);
        return !measured || (suits(measured->Conditions().filter, ESetting::Filter) &&
                             suits(measured->Conditions().collimator, ESetting::Collimator));
    });
}

// Those measured through another filter or collimator than the product's stay only if the user wants them.
static void AskForOtherPositions(const CProductSettings& settings, std::vector<TLoadedSample>& samples,
                                 CQuestions& questions) {
    const auto isOther = [&](const TLoadedSample& loaded) { return !HasPositionsOf(settings, loaded.sample); };
    std::string names;
    for (const TLoadedSample& loaded : samples)
        if (isOther(loaded))
            names += "* " + loaded.sample.Name + "\n";
    if (!names.empty() && !questions.Confirm({IDS_ASK_SAMPLES_OF_OTHER_CONDITIONS, {names}}))
        std::erase_if(samples, isOther);
}

static TLoadedSample LoadSample(const fs::path& file) {
    TLoadedSample loaded{file, CStandardSample()};
    if (const std::optional<fs::path> twin = FindTwinSpectrumFile(file); twin && !loaded.sample.LoadSpectrum(*twin))
        loaded.unreadable = *twin;
    if (!loaded.sample.LoadSpectrum(file))
        loaded.unreadable = file;
    return loaded;
}

static bool AddLoadedSample(CProduct& product, const TLoadedSample& loaded, CQuestions& questions) {
    const std::string& name = loaded.sample.Name;
    if (product.FindSample(name) && !questions.Confirm({IDS_ASK_REPLACE_SAMPLE, {name}, EIcon::Question}))
        return false;
    product.RemoveSample(name);
    product.AddSample(loaded.sample);
    return true;
}

std::optional<std::string> AddStandardSamples(CProduct& product, std::span<const fs::path> files,
                                              CQuestions& questions) {
    const auto wait = questions.ShowWait();
    CSampleCheck check(product.Settings(), questions);
    std::vector<TLoadedSample> samples;
    std::set<fs::path> names;
    for (const fs::path& file : files)
        if (names.insert(file.stem()).second && !check.Accept(samples.emplace_back(LoadSample(file))))
            return std::nullopt;
    AskForOtherPositions(product.Settings(), samples, questions);

    std::optional<std::string> last;
    std::vector<TFileFailure> failures;
    for (const TLoadedSample& loaded : samples)
        if (!loaded.unreadable.empty())
            failures.push_back(UnreadableFile(loaded.unreadable));
        else if (AddLoadedSample(product, loaded, questions))
            last = loaded.sample.Name;
    TellFailures(questions, failures);
    if (last) {
        product.ClearAllMethodFits();
        product.SortSamples();
    }
    return last;
}

bool SetReferenceSample(CProduct& product, const fs::path& file, CQuestions& questions) {
    std::vector<TLoadedSample> samples = {LoadSample(file)};
    if (const fs::path& unreadable = samples.front().unreadable; !unreadable.empty()) {
        questions.Tell({IDS_REFERENCE_SAMPLE_NOT_READ, {unreadable.string()}});
        return false;
    }
    if (!CSampleCheck(product.Settings(), questions).Accept(samples.front()))
        return false;
    AskForOtherPositions(product.Settings(), samples, questions);
    if (samples.empty())
        return false;
    product.SetACReferenceSample(std::move(samples.front().sample));
    return true;
}

static std::string DescribeConditions(const CStandardSample& sample) {
    if (!sample.Main)
        return sample.Light ? LoadText(IDS_CONDITION_LIGHT) : "Unknown";
    return LoadText(sample.Light ? int{IDS_CONDITIONS_BOTH} : int{IDS_CONDITION_MAIN});
}

// An imported model is not fitted to samples.
static std::string ListExclusions(const CProduct& product, const CStandardSample& sample) {
    std::string symbols;
    if (const CProductMethod* method = product.CurrentMethod(); method && !method->UsesEceRegression())
        for (const auto& [analyte, terms] : method->TermMatrices)
            if (method->IsExcluded(analyte, sample.Name))
                AppendToList(symbols, ", ", ElementSymbol(analyte.AtomicNumber()));
    return symbols;
}

std::string DescribeStandardSample(const CProduct& product, const CStandardSample& sample) {
    std::string details = DescribeConditions(sample);
    for (const CSampleSpectrum* measured : {sample.Main.get(), sample.Light.get()})
        if (measured)
            details += SafeFormat(", %.1f%s", measured->Voltage(), LoadText(IDS_SAMPLE_VOLTAGE_UNIT));
    const std::string description = SafeFormat("%s (%s)", sample.Name, details);
    const std::string exclusions = ListExclusions(product, sample);
    return exclusions.empty() ? description : SafeFormat(LoadText(IDS_SAMPLE_LEFT_OUT), description, exclusions);
}

std::string DescribeReferenceSample(const CProduct& product) {
    const std::optional<CStandardSample>& sample = product.GetACReferenceSample();
    return sample ? SafeFormat("%s (%s)", sample->Name, DescribeConditions(*sample))
                  : LoadText(IDS_NO_REFERENCE_SAMPLE);
}
