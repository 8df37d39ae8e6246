#include "results/UnitTable.h"

#include "resources/WyvRes.h"
#include "results/Concentrations.h"
#include "results/Ids.h"

#include <gtest/gtest.h>

static CUnitTable BuildEnglishUnitTable() {
    SetCurrentResources(WyvRes());
    return BuildUnitTable();
}

TEST(UnitTable, ConvertsWithinADimension) {
    const CUnitTable units = BuildEnglishUnitTable();
    const struct {
        const char *from, *to;
        std::optional<double> factor;
    } cases[] = {
        {"%", "ppm", 1e4},     {"karat", "%", 100.0 / 24}, {"‰", "%", 0.1},         {"g/t", "µg/g", 1},
        {"ppm", "g/t", 1},     {"g/cm2", "mg/cm2", 1000},  {"g/m2", "mg/cm2", 0.1}, {"µg/m3", "mg/l", 1e-6},
        {"µin", "µm", 0.0254}, {"cm", "m", 0.01},          {"%", "kg/m3", {}},      {"%", "?", {}},
        {"PPM", "%", {}},
    };
    for (const auto& c : cases) {
        const std::optional<double> factor = units.GetConversionFactor(c.from, c.to);
        ASSERT_EQ(factor.has_value(), c.factor.has_value()) << c.from << " " << c.to;
        EXPECT_DOUBLE_EQ(factor.value_or(0), c.factor.value_or(0)) << c.from << " " << c.to;
    }
    EXPECT_EQ(units.GetConversionFactorOrOne("%", "kg/m3"), 1);
}

TEST(UnitTable, FindsUnitsByTheirTexts) {
    const CUnitTable units = BuildEnglishUnitTable();
    ASSERT_EQ(units.Units().size(), 18u);
    EXPECT_EQ(units.Units()[0].symbol, "1"); // its title is empty
    ASSERT_TRUE(units.FindUnit("g/cm^2"));
    EXPECT_EQ(units.FindUnit("g/cm^2")->dimension, "kg/m2");
    EXPECT_EQ(units.ListNameOf("xyz"), "xyz");
    for (const TUnit& unit : units.Units())
        for (const std::string& text : {unit.listName, unit.valueCaption, unit.passedCaption, unit.failedCaption})
            EXPECT_FALSE(text.empty()) << unit.symbol;
}

TEST(UnitTable, PerMilleInWordsWhereTheSignCannotBeShown) {
    static constexpr TTextResource texts[] = {{IDS_UNIT_PER_MILLE_SIGN, "?"}, {IDS_UNIT_PER_MILLE_WORDS, "per mille"}};
    CResourceLibrary library;
    library.AddTexts(texts);
    SetCurrentResources(library);
    const CUnitTable units = BuildUnitTable();
    SetCurrentResources(WyvRes());
    EXPECT_EQ(units.FindUnit("‰")->title, "per mille");
    EXPECT_EQ(units.FindUnit("‰")->listName, "per mille");
}

TEST(Concentrations, ListsConvertAsAWhole) {
    const CUnitTable units = BuildEnglishUnitTable();
    const TElementValueList list{{{26, 5, 0.5}, {29, 1, 0}}, "%"};
    EXPECT_EQ(ConvertElementValues(list, "ppm", units),
              (TElementValueList{{{26, 50000, 5000}, {29, 10000, 0}}, "ppm"}));
    EXPECT_EQ(ConvertElementValues(list, "%", units), list);
    EXPECT_EQ(ConvertElementValues(list, "m", units), std::nullopt);
}

TEST(Concentrations, AshOfCoal) {
    const TElementValue contents[] = {{6, 0.8}, {14, 0.06}, {13, 0.02}, {16, 0.02}, {20, 0.05}, {26, 0.05}, {29, -1}};
    const TCoalAsh ash = CoalAshIndices(contents, 17.95, 1237);
    EXPECT_DOUBLE_EQ(ash.heavyFraction, 0.18);
    EXPECT_DOUBLE_EQ(ash.temperature, 1237 + 17.95 * 0.8 + 273.15);

    const TElementValue light[] = {{6, 0.9}, {1, 0.1}};
    EXPECT_EQ(CoalAshIndices(light, 17.95, 1237).heavyFraction, 0);
    EXPECT_EQ(CoalAshIndices(light, 17.95, 1237).temperature, 0);
    EXPECT_EQ(CoalAshIndices({}, 17.95, 1237).heavyFraction, -1);
}
