#include "xraydata/Atmosphere.h"

#include <gtest/gtest.h>

TEST(Atmosphere, FillsInWhatWasNotRecorded) {
    TAtmosphere atmosphere{0, 1, 2, 3};
    EXPECT_FALSE(AtmosphereDiffersFromDefaults(atmosphere));
    EXPECT_FALSE(ApplyAtmosphereDefaults(atmosphere));
    EXPECT_EQ(atmosphere.flags, 7);
    EXPECT_EQ(atmosphere.pressure, 101325);
    EXPECT_EQ(atmosphere.humidity, 0.75);
    EXPECT_EQ(atmosphere.temperature, 20);

    atmosphere = {ATMOSPHERE_PRESSURE, 101325, 0, 0};
    EXPECT_FALSE(ApplyAtmosphereDefaults(atmosphere));
    atmosphere = {ATMOSPHERE_TEMPERATURE, 0, 0, 25};
    EXPECT_TRUE(ApplyAtmosphereDefaults(atmosphere));
    EXPECT_EQ(atmosphere.temperature, 25);
}

TEST(Atmosphere, KnowsWhatAirIsMadeOf) {
    EXPECT_NEAR(ComputeHumidAir(STANDARD_ATMOSPHERE).vapourPressure, 1753.6, 0.1);
    const TGas air = GetAtmosphereComposition("Air, room", {});
    EXPECT_NEAR(air.density, 0.0011962, 5e-8);
    const TElementValue expected[] = {{7, 0.74682}, {8, 0.23861}, {18, 0.012760}, {1, 0.0012125}};
    ASSERT_EQ(air.composition.size(), std::size(expected));
    for (size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_EQ(air.composition[i].number, expected[i].number);
        EXPECT_NEAR(air.composition[i].value, expected[i].value, 6e-6);
    }

    const TGas dry = GetAtmosphereComposition("air", {ATMOSPHERE_HUMIDITY, 0, 0, 0});
    EXPECT_EQ(dry.composition, (std::vector<TElementValue>{{7, 0.755}, {8, 0.2315}, {18, 0.0129}}));
    EXPECT_NEAR(dry.density, 0.0012041, 5e-8);

    const TGas nothing = GetAtmosphereComposition("air", {ATMOSPHERE_PRESSURE, 0, 0, 0});
    EXPECT_EQ(nothing.density, 0);
    EXPECT_EQ(nothing.composition[0].value, 0);
}

TEST(Atmosphere, KnowsHeliumAndVacuum) {
    const TGas helium = GetAtmosphereComposition("HELIUM flush", {});
    EXPECT_EQ(helium.composition, (std::vector<TElementValue>{{2, 1.0}}));
    EXPECT_NEAR(helium.density, 0.00016641, 5e-9);
    EXPECT_EQ(GetAtmosphereDensity("Helium"), helium.density);
    EXPECT_EQ(GetAtmosphereDensity("vacuum"), 0);
    EXPECT_EQ(GetAtmosphereDensity("ai"), 0);
    EXPECT_TRUE(GetAtmosphereComposition("vacuum", {}).composition.empty());
}
