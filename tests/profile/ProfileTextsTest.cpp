#include "profile/ProfileTexts.h"

#include <gtest/gtest.h>

TEST(ProfileTexts, Filters) {
    const struct {
        TProfileFilter filter;
        const char *longText, *shortText;
    } cases[] = {
        {{.maAt = 13, .maTh = 800}, "Al, 800 µm", "Al800"},
        {{.maAt = 22, .maTh = 50, .seAt = 29, .seTh = 100}, "Ti, 50 µm + Cu, 100 µm", "Ti50+Cu100"},
        {{.maAt = 0, .maTh = 800}, "no filter", "no filter"},
        {{.descr = "Thick", .maAt = 13, .maTh = 800}, "Thick", "Thick"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FormatFilterDescription(c.filter, true), c.longText);
        EXPECT_EQ(FormatFilterDescription(c.filter, false), c.shortText);
    }

    THardwareProfile profile;
    EXPECT_EQ(FormatProfileFilterCode(profile), "");
    profile.filters[0] = cases[1].filter;
    EXPECT_EQ(FormatProfileFilterCode(profile), "TiCu");
    profile.filters[2] = TProfileFilter{};
    EXPECT_EQ(FormatProfileFilterCode(profile), "mf");
    EXPECT_EQ(FormatProfileFilters(profile, false), "1=Ti50+Cu100, 3=no filter");
    EXPECT_EQ(FormatProfileFilters(profile, true), "\r\n\t1\tTi, 50 µm + Cu, 100 µm\r\n\t3\tno filter");
}

TEST(ProfileTexts, CameraTurnsByQuarters) {
    const std::pair<int, const char*> cases[] = {{0, ""}, {5, " R90"}, {2, " R180"}, {3, " R270"}, {-1, ""}};
    for (const auto& [turns, suffix] : cases)
        EXPECT_EQ(FormatProfileCamera({.camera = true, .cam = {.imgRotate = turns}}),
                  "present, view 0.0 mm" + std::string(suffix));
}

TEST(ProfileTexts, WholeInstrument) {
    THardwareProfile profile = MakeBuiltInDefaultProfile();
    profile.changer = profile.spinner = profile.camera = true;
    profile.chn = {.pos = 8, .unavail = 0x5};
    profile.spd = 50;
    profile.cam = {ETriState::Yes, 8, 0.25, true, false, 2, {640, 480}};
    profile.outerLight = true;
    profile.aux = {"Aux", "A-1", 3, 1.5};
    profile.peri[PERIPHERY_PRINTER] = profile.peri[PERIPHERY_WIFI] = ETriState::Yes;
    profile.dsp.ver = 3;
    profile.dsp.baud = 921600;
    profile.dsp.E1tK = 1.64e-5;
    profile.tub.man = "Tube";
    profile.tub.serial = "T-1";
    profile.tub.caseTemp = 55;
    profile.det = {
        .man = "Det", .serial = "D-1", .type = "SDD", .wndAt = 4, .wndTh = 12.7, .crystTemp = -35, .caseTemp = 60};
    profile.film = "Ultralene";
    profile.geo = {1, 2, 45, 40, 30};
    profile.filters = {TProfileFilter{.maAt = 13, .maTh = 800}};
    profile.collimators = {TProfileCollimator{.holeDiam = 1, .spotDiam = 1.2, .spotYDiamK = 0.5},
                           TProfileCollimator{.holeDiam = 2, .spotDiam = 2.3}};

    EXPECT_EQ(FormatProfileDescription(profile, true),
              "Serial number:\tX000\r\n"
              "Model:\t\tX\r\n"
              "Lid:\t\tno\r\n"
              "Task switcher:\tyes\r\n"
              "Filter changer:\tyes\r\n"
              "Spot control:\tindependent collimator changer\r\n"
              "Camera:\t\tPC-accessible, view 8.0 mm shrink 0.25 FH R180 WARP(640x480)\r\n"
              "Outer camera:\tflashlight only\r\n"
              "Add. mechanics:\tchanger (6 pos), spinner (50%)\r\n"
              "Periphery:\t\tprinter, Wi-Fi\r\n"
              "Aux. power supply:\tAux, 1.5/3.0 A (#A-1)\r\n"
              "Tube:\t\tTube, W, 4.5 W, 3-45 kV, 0.1-100 µA, <+55°C (#T-1)\r\n"
              "Detector:\t\tDet, SDD, 0.50 mil Be, <-35°C, <+60°C (#D-1)\r\n"
              "DSP:\t\tver. C2, slots 4, 921 kBd, E1(t°)=1.6e-5\r\n"
              "ADC:\t\ttest volt. ver. '?'\r\n"
              "Window:\t\tUltralene\r\n"
              "Geometry:\tin 1.0 cm/45.0°/30.0°, out 2.0 cm/40.0°\r\n"
              "Filters:\t\r\n\t1\tAl, 800 µm\r\n"
              "Tasks:\t\r\n\t1\t1 (X, 0.0 s wait), opt. 14 kcps\r\n\t2\t2 (X, 5.0 s wait), opt. 14 kcps\r\n"
              "Collimators:\t\r\n\t1\t1.0 mm (spot 1.2 x 1.8 mm)\r\n\t2\t2.0 mm (spot 2.3 mm)\r\n");
    EXPECT_EQ(FormatProfileDescription(profile, false),
              "serial: X000; model: X; tube: Tube, W, 4.5 W, 3-45 kV, 0.1-100 µA, <+55°C; detector: Det, SDD, 0.50 mil "
              "Be, <-35°C, <+60°C; filters: 1=Al800");
    EXPECT_EQ(FormatProfileCollimators(profile, false), "1=1.0 mm, 2=2.5 mm");
}

TEST(ProfileTexts, WhatAProfileDoesNotSayOfItsPartsLeavesNoGaps) {
    const std::string text = FormatProfileDescription(MakeBuiltInDefaultProfile(), true);
    EXPECT_NE(text.find("Tube:\t\tW, 4.5 W, 3-45 kV, 0.1-100 µA\r\nDetector:\t\t?\r\n"), std::string::npos) << text;
}
