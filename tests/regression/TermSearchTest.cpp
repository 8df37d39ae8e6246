#include "regression/RegressionTermSearch.h"

#include "ReferenceDatasets.h"

#include "regression/FormulasText.h"

#include <gtest/gtest.h>

#include <cmath>

using TTerms = std::vector<std::pair<int, int>>;

static constexpr TElementIndex FIRST = TElementIndex::Of(1);
static constexpr TElementIndex SECOND = TElementIndex::Of(2);

// The response is the content of the element FIRST; the predictors are the inputs 1, 2 and so on.
struct TProblem {
    explicit TProblem(const TDataRows& rows) {
        product.ChangeElements({ALL_ELEMENTS.begin(), ALL_ELEMENTS.begin() + std::max<size_t>(rows[0].size() - 1, 2)});
        product.AddMethod(CProductMethod("M"));
        for (const std::vector<double>& row : rows) {
            CStandardSample sample(std::to_string(product.Samples().size()));
            sample.Certified[FIRST] = row[0];
            TElementValues intensities{};
            std::copy(row.begin() + 1, row.end(), intensities.begin());
            product.SetIntensities(sample.Name, "M", intensities);
            product.AddSample(sample);
        }
        Method().RegressionType.fill(ERegressionType::FreeChoice);
    }

    CProductMethod& Method() { return *product.CurrentMethod(); }

    ETermSearch Fit(const TTerms& allowed, int limit) {
        for (auto& [element, matrix] : Method().TermMatrices) {
            matrix.Clear();
            for (const auto& [a, b] : allowed)
                matrix.Allow(a, b);
        }
        Method().MaxTerms.fill(limit);
        return CRegressionTermSearch(product).FitRegressionTerms();
    }

    TTerms Terms() {
        TTerms terms;
        for (const TEceCell& cell : Method().Fit.value().front().terms)
            terms.emplace_back(cell.InputA, cell.InputB);
        return terms;
    }

    double Coefficient(int a, int b, size_t analyte = 0) {
        const TEceCell* cell = FindEceCell(Method().Fit.value().at(analyte).terms, a, b);
        return cell ? cell->Coeff : NAN;
    }

    CPlainWorkplace workplace;
    CProduct product{"P", workplace};
};

TEST(TermSearch, ReachesTheCertifiedValuesOfTheReferenceDatasets) {
    const struct {
        const TDataRows& rows;
        TTerms terms;
        std::vector<double> certified;
        double tolerance;
    } cases[] = {
        {NORRIS, {{0, 0}, {1, 0}}, {-0.262323073774029, 1.00211681802045}, 1e-10},
        {NOINT1, {{1, 0}}, {2.07438016528926}, 1e-10},
        {PONTIUS,
         {{0, 0}, {1, 0}, {1, 1}},
         {0.673565789473684e-3, 0.732059160401003e-6, -0.316081871345029e-14},
         1e-10},
        {LONGLEY,
         {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}, {5, 0}, {6, 0}},
         {-3482258.63459582, 15.0618722713733, -0.358191792925910e-1, -2.02022980381683, -1.03322686717359,
          -0.511041056535807e-1, 1829.15146461355},
         1e-6},
    };
    for (const auto& [rows, terms, certified, tolerance] : cases) {
        TProblem problem(rows);
        ASSERT_EQ(problem.Fit(terms, 10), ETermSearch::Fitted);
        for (size_t i = 0; i < terms.size(); i++)
            EXPECT_NEAR(problem.Coefficient(terms[i].first, terms[i].second) / certified[i], 1, tolerance)
                << certified[i];
    }
}

TEST(TermSearch, ChoosesTermsInTheirOrder) {
    const TTerms all = {{0, 0}, {1, 0}, {1, 1}, {2, 0}, {2, 1}, {2, 2}};
    const TDataRows second = {{3, 1, 1}, {12, 2, 4}, {6, 3, 2}, {21, 5, 7}, {9, 4, 3}}; // three times input 2
    const TDataRows twins = {{2, 1, 1}, {5, 2, 2}, {6, 3, 3}, {9, 4, 4}};
    const TDataRows noOwn = {{2, 0, 1}, {4, 0, 2}, {6, 0, 3}};
    const struct {
        const char* what;
        const TDataRows& rows;
        ERegressionType type;
        TTerms allowed;
        int limit;
        TTerms expected;
    } cases[] = {
        {"the best", second, ERegressionType::FreeChoice, all, 1, {{2, 0}}},
        {"the own one, though worse", second, ERegressionType::OwnTermFirst, all, 1, {{1, 0}}},
        {"never another's alone",
         second,
         ERegressionType::OwnTermFirst,
         {{1, 0}, {2, 0}, {2, 1}, {2, 2}},
         4,
         {{1, 0}, {2, 1}}},
        {"the earlier of equals; its twin is singular",
         twins,
         ERegressionType::FreeChoice,
         {{1, 0}, {2, 0}},
         2,
         {{1, 0}}},
        {"the first that solves", noOwn, ERegressionType::OwnTermFirst, all, 3, {{0, 0}}},
    };
    for (const auto& [what, rows, type, allowed, limit, expected] : cases) {
        TProblem problem(rows);
        problem.Method().RegressionType.fill(type);
        ASSERT_EQ(problem.Fit(allowed, limit), ETermSearch::Fitted) << what;
        EXPECT_EQ(problem.Terms(), expected) << what;
    }
}

TEST(TermSearch, TwiceTheErrorWeighsAQuarterButNotInTheResidual) {
    TProblem problem({{10, 1}, {20, 1}});
    problem.product.SetSampleCertifiedError("0", FIRST, 1);
    problem.product.SetSampleCertifiedError("1", FIRST, 2);
    problem.Method().UseWeightRegression.fill(true);
    ASSERT_EQ(problem.Fit({{0, 0}}, 1), ETermSearch::Fitted);
    EXPECT_DOUBLE_EQ(problem.Coefficient(0, 0), 12);
    const TFitStatistics& statistics = problem.Method().FitStatistics;
    EXPECT_DOUBLE_EQ(statistics.MeanFitError, std::sqrt(34));
    EXPECT_DOUBLE_EQ(statistics.ResidualRms[FIRST], std::sqrt(2.5));
    EXPECT_DOUBLE_EQ(statistics.TotalError[FIRST], std::sqrt(36.5));
}

TEST(TermSearch, EachAnalyteHasItsOwnSamplesAndNoMoreTermsThanThose) {
    TProblem problem({{1, 311.7, 97.1}, {2, 502.3, 411.9}, {6, 123.4, 733.3}, {100, 871.2, 55.5}});
    for (const char* name : {"2", "3"})
        problem.product.SetSampleConcentration(name, SECOND, name[0] == '2' ? 10 : 30);
    problem.Method().AddExclusion(FIRST, "3");
    ASSERT_EQ(problem.Fit({{0, 0}}, 1), ETermSearch::Fitted);
    EXPECT_DOUBLE_EQ(problem.Coefficient(0, 0), 3);
    EXPECT_DOUBLE_EQ(problem.Coefficient(0, 0, 1), 20);
    EXPECT_EQ(problem.Method().FitStatistics.MaxFitErrorElement, SECOND);

    ASSERT_EQ(problem.Fit({{0, 0}, {1, 0}, {1, 1}, {2, 0}, {2, 1}, {2, 2}}, 4), ETermSearch::Fitted);
    EXPECT_EQ(problem.Method().FittedTermCounts[FIRST], 3);
    EXPECT_EQ(problem.Method().FittedTermCounts[SECOND], 2);
}

TEST(TermSearch, AFailedSearchKeepsTheFormerFit) {
    TProblem problem({{2, 1, 0}, {4, 2, 0}});
    ASSERT_EQ(problem.Fit({{1, 0}}, 1), ETermSearch::Fitted);
    EXPECT_EQ(problem.Fit({{1, 0}}, 0), ETermSearch::NoTermsAllowed);
    EXPECT_EQ(problem.Fit({{2, 0}}, 1), ETermSearch::NothingFitted);
    problem.Method().RegressionType.fill(ERegressionType::OwnTermFirst);
    EXPECT_EQ(problem.Fit({{0, 0}, {1, 1}}, 1), ETermSearch::NothingFitted);
    EXPECT_DOUBLE_EQ(problem.Coefficient(1, 0), 2);
}

TEST(FormulasText, NamesInputsAndOrdersTerms) {
    TEceRegression regression{EEceInput::Intensities,
                              100,
                              "%",
                              {{29,
                                EEceIntensityKind::Model,
                                0,
                                0,
                                EEceNormalization::LiveTime,
                                0,
                                0,
                                {{0, 0, -0.02}, {30, 0, 2}, {0, 29, 1.25}, {30, 29, 1e-9}, {30, 30, 3}, {29, 29, 0.5}}},
                               {30, EEceIntensityKind::NetWindow, 8.4, 8.9, EEceNormalization::BgWindow, 3, 40}}};
    TElementFlags use;
    use.fill(true);
    TElementValues factors;
    factors.fill(1);
    factors[TElementIndex::Of(30)] = 1.03;
    EXPECT_EQ(BuildRegressionFormulasText(regression, use, factors),
              "[INPUT]\r\n\r\n"
              "i(Cu) = { Cu Model Intensity } / { LiveTime }\r\n"
              "i(Zn) = 1.0300 * { 8.4...8.9 keV NetWindow Intensity } / { 3...40 keV BgWindow Intensity }\r\n\r\n"
              "[OUTPUT]\r\n\r\nUnit: %\r\nNormalize To: 100\r\n\r\n"
              "C(Cu) = +0.5*i(Cu)*i(Cu) +3*i(Zn)*i(Zn) +1e-09*i(Zn)*i(Cu) +1.25*i(Cu) +2*i(Zn) -0.02\r\n");

    regression = {EEceInput::FpaOutput, 0, "ppm", {{.AtomicNumber = 29, .Cells = {{29, 0, 1}}}}};
    EXPECT_EQ(BuildRegressionFormulasText(regression, use, factors),
              "[OUTPUT]\r\n\r\nUnit: ppm\r\n\r\nC(Cu) = +1*c(Cu)\r\n");
}
