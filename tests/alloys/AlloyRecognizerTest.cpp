#include "AlloysFixture.h"

#include "ImportAlloys.h"
#include "alloys/AlloyRecognizer.h"
#include "platform/Files.h"
#include "resources/WyvRes.h"

#include <cmath>
#include <map>
#include <random>

using namespace AlloysDBSpace;

// The rule of recognition, each grade compared whole.
static std::vector<std::pair<double, std::string>> ComparePlainly(const AlloysDB& db, const TRecognizerParams& params,
                                                                  const std::vector<TElementValuePair>& sample) {
    std::map<int, double> measured;
    std::pair<double, int> dominant;
    for (const TElementValuePair& entry : sample)
        measured[entry.number] = entry.value;
    for (const auto& [number, value] : measured)
        if (value > dominant.first)
            dominant = {value, number};

    std::vector<std::pair<double, std::string>> found;
    for (const auto& alloy : db.alloys) {
        double missingLow = 0;
        double missingHigh = 0;
        const AlloyElement* base = nullptr;
        for (const AlloyElement& limit : alloy->elements) {
            if (limit.element->atomicNumber < params.lightestAtomicNumber &&
                !measured.contains(limit.element->atomicNumber)) {
                missingLow += limit.minConcentration;
                missingHigh += limit.maxConcentration;
            } else if (!base || limit.maxConcentration > base->maxConcentration) {
                base = &limit;
            }
        }
        const auto deviation = [&](int number, const AlloyElement* limit) {
            double low = limit ? limit->minConcentration : 0;
            double high = limit ? limit->maxConcentration : 0;
            if (limit && params.normaliseLimits) {
                low = 1 - missingLow > low ? low / (1 - missingLow) : 1;
                high = 1 - missingHigh > high ? high / (1 - missingHigh) : 1;
            }
            const double value = measured.contains(number) ? measured.at(number) : 0;
            const double distance = std::max({low - value, value - high, 0.0});
            return params.algorithm == EDeviation::Weighted ? distance * (3 - 2 * ((low + high) / 2)) : distance;
        };
        double sum = 0;
        for (const AlloyElement& limit : alloy->elements)
            if (limit.element->atomicNumber >= params.lightestAtomicNumber ||
                measured.contains(limit.element->atomicNumber))
                sum += std::pow(deviation(limit.element->atomicNumber, &limit), 2);
        for (const auto& entry : measured)
            if (!alloy->FindElement(entry.first))
                sum += std::pow(deviation(entry.first, nullptr), 2);

        if (missingHigh <= params.maxUnmeasuredShare && sum <= 0.25 &&
            (!base || deviation(base->element->atomicNumber, base) <= 0.5) &&
            (!dominant.second || deviation(dominant.second, alloy->FindElement(dominant.second)) <= 0.5))
            found.insert(found.begin(), {sum, alloy->name});
    }
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    found.resize(std::min<size_t>(found.size(), params.maxMatches));
    for (auto& match : found)
        match.first = std::sqrt(match.first);
    return found;
}

TEST(AlloyRecognizer, ShortcutsChangeNothing) {
    const CTemporaryFolder folder;
    AlloysDB db;
    MakeDatabase(db, folder / "random.db");
    std::mt19937 random(1);
    // Coarse steps, so that many grades are equally good.
    const auto fraction = [&](int most) { return random() % (most + 1) / 16.0; };
    const std::vector<int> numbers = {6, 13, 14, 24, 26, 28, 29, 50};
    for (int i = 0; i < 400; i++) {
        std::vector<TLimits> limits;
        for (const int number : numbers)
            if (random() % 2) {
                const double low = fraction(number < 20 ? 1 : 8);
                limits.push_back({number, low, low + fraction(number < 20 ? 2 : 4)});
            }
        AddAlloy(db, "grade " + std::to_string(i), limits);
    }
    ASSERT_TRUE(db.StoreAll());

    size_t compared = 0;
    for (int round = 0; round < 400; round++) {
        TRecognizerParams params;
        params.lightestAtomicNumber = round % 2 ? 12 : 22;
        params.normaliseLimits = round % 4 < 2;
        params.algorithm = round % 8 < 4 ? EDeviation::Plain : EDeviation::Weighted;
        params.maxMatches = round % 3 ? 5 : 200;
        std::vector<TElementValuePair> sample;
        for (const int number : numbers)
            if (round > 0 && random() % 2)
                sample.push_back({number, fraction(number < 20 ? 2 : 12), 0});
        std::shuffle(sample.begin(), sample.end(), random);

        std::vector<std::pair<double, std::string>> found;
        for (const TAlloyMatch& match : MatchAlloyGrades(db, params, sample))
            found.emplace_back(match.score, match.name);
        ASSERT_EQ(found, ComparePlainly(db, params, sample)) << round;
        compared += found.size();
    }
    EXPECT_GT(compared, 2000u);
}

TEST(AlloyRecognizer, TellsHowEachElementFits) {
    const CTemporaryFolder folder;
    AlloysDB db;
    MakeDatabase(db, folder / "one.db");
    AddAlloy(db, "grade", {{6, 0, 0.01}, {26, 0.8, 1}, {28, 0.055, 0.07}});
    ASSERT_TRUE(db.StoreAll());

    using enum EElementMatchStatus;
    const struct {
        double nickel;
        double uncertainty;
        EElementMatchStatus status;
    } cases[] = {
        {0, 0, Missing},
        {0.050, 0.004, BelowMinimum},
        {0.052, 0.004, WithinLimits},
        {0.073, 0.004, WithinLimits},
        {0.075, 0.004, AboveMaximum},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.nickel);
        const auto matches =
            MatchAlloyGrades(db, {}, {{29, 0.01, 0}, {28, entry.nickel, entry.uncertainty}, {26, 0.9, 0}});
        ASSERT_EQ(matches.size(), 1u);
        std::vector<std::pair<std::string, EElementMatchStatus>> found;
        for (const TAlloyElementMatch& element : matches[0].elements)
            found.emplace_back(element.symbol, element.status);
        EXPECT_EQ(found, (std::vector<std::pair<std::string, EElementMatchStatus>>{
                             {"C", NotConsidered}, {"Fe", WithinLimits}, {"Ni", entry.status}, {"Cu", NotInGrade}}));
    }

    // What is no number fits no grade.
    EXPECT_TRUE(MatchAlloyGrades(db, {}, {{26, 0.9, 0}, {28, std::nan(""), 0}}).empty());
}

// What the system's own database says about steels that everybody has on the bench.
TEST(AlloyRecognizer, FindsCommonSteels) {
    const CTemporaryFolder folder;
    AlloysDB db;
    MakeDatabase(db, folder / "system.db");
    const TResult<std::string> table = ReadWholeFile(std::filesystem::path(WYV_SOURCE_DIR) / "data/alloys.csv");
    ASSERT_TRUE(table);
    const TStatus imported = ImportAlloys(db, *table);
    ASSERT_TRUE(imported) << imported.Error().text;

    const struct {
        const char* grade;
        std::vector<TElementValuePair> sample;
    } cases[] = {
        {"304", {{24, 0.182, 0.001}, {25, 0.016, 0.001}, {26, 0.719, 0.002}, {28, 0.081, 0.001}}},
        {"316", {{24, 0.168, 0.001}, {25, 0.015, 0.001}, {26, 0.688, 0.002}, {28, 0.103, 0.001}, {42, 0.021, 0.001}}},
        {"430", {{24, 0.163, 0.001}, {25, 0.004, 0.001}, {26, 0.827, 0.002}}},
        // Their limits of sulphur and carbon have no upper end.
        {"303", {{24, 0.181, 0.001}, {25, 0.017, 0.001}, {26, 0.709, 0.002}, {28, 0.088, 0.001}}},
        {"420", {{24, 0.131, 0.001}, {25, 0.005, 0.001}, {26, 0.856, 0.002}}},
    };
    for (const auto& entry : cases)
        for (const EDeviation algorithm : {EDeviation::Plain, EDeviation::Weighted}) {
            SCOPED_TRACE(entry.grade);
            TRecognizerParams params;
            params.algorithm = algorithm;
            const auto matches = MatchAlloyGrades(db, params, entry.sample);
            const auto found = std::find_if(matches.begin(), matches.end(),
                                            [&](const TAlloyMatch& match) { return match.name == entry.grade; });
            ASSERT_NE(found, matches.end());
            EXPECT_EQ(found->score, matches.front().score);
            ASSERT_EQ(found->standards.size(), 1u);
            EXPECT_EQ(found->standards[0].country, "USA");
        }
}

TEST(AlloyRecognizer, SummaryNamesTheBestGrades) {
    SetCurrentResources(WyvRes());
    const auto summary = [](const std::vector<double>& scores) {
        TAlloyRecognitionResult result;
        for (const double score : scores) {
            result.matches.emplace_back();
            result.matches.back().name = std::string(1, 'A' + static_cast<char>(result.matches.size()) - 1);
            result.matches.back().score = score;
        }
        return GetRecognitionSummary(result);
    };
    EXPECT_EQ(summary({0.1}).percentage, "90.0%");
    EXPECT_EQ(summary({0.0200, 0.0204, 0.0205}).names, "A, B");
    EXPECT_EQ(summary({0.0200, 0.0204, 0.0205}).sentence, "98.0% match: A, B");
    EXPECT_EQ(summary({0.1001}).percentage, "");
    EXPECT_EQ(summary({0.1001}).sentence, summary({}).sentence);
    EXPECT_FALSE(summary({}).sentence.empty());
}
