#include "xraydata/GrossFormula.h"
#include "resources/WyvRes.h"

#include <gtest/gtest.h>

using TTerms = std::vector<TElementValue>;

TEST(GrossFormula, NeedsACountForEverySymbol) {
    const struct {
        const char* formula;
        std::optional<TTerms> terms;
    } cases[] = {{"Al2O3", TTerms{{13, 2}, {8, 3}}},
                 {"", TTerms{}},
                 {" (si1)-O2.5 ", TTerms{{14, 1}, {8, 2.5}}},
                 {"Fe1O1Fe2O3", TTerms{{26, 3}, {8, 4}}},
                 {"SiO2", {}},
                 {"Fe2O", {}},
                 {"2O", {}},
                 {"Fe0O1", {}},
                 {"Fe1.2.3O1", {}},
                 {"Xx1", {}}};
    for (const auto& [formula, terms] : cases)
        EXPECT_EQ(ParseGrossFormula(formula), terms) << formula;
}

TEST(GrossFormula, GivesMassesForTheMassOfItsElement) {
    SetCurrentResources(WyvRes());
    const std::string whole = "K1Al3Si3O10H2Fe0.25Mg0.25Ti0.125Na0.125";
    const auto associations = BuildAssociations({{8, 16, ""}, {13, 27, "Al2O3"}, {14, 28, "Si1O2"}, {19, 39, whole}});
    ASSERT_TRUE(associations) << associations.Error().text;
    ASSERT_EQ(associations->size(), 10u);
    EXPECT_EQ((*associations)[0], (TElementAssociation{8, 13, 3 * 16.0 / (2 * 27), 0}));
    EXPECT_EQ((*associations)[1], (TElementAssociation{8, 14, 2 * 16.0 / 28, 0}));
    EXPECT_EQ(associations->back().AtomicNumber, 11);
    EXPECT_EQ(associations->back().Master, 19);

    EXPECT_EQ(BuildAssociations({{20, 40, "Fe1O1"}}).Error().text,
              "The formula of the compound of Ca does not contain Ca itself.");
    EXPECT_EQ(BuildAssociations({{20, 40, "Ca1Am1"}}).Error().text,
              "X-ray data contain no element Am, which stands in the formula of the compound of Ca.");
    EXPECT_FALSE(BuildAssociations({{8, 16, ""}, {25, 0, "Mn1O1"}})) << "its share would be no number";
}
