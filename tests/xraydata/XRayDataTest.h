#pragma once

#include "xraydata/Symbols.h"
#include "xraydata/XRayDataSet.h"

// A small data set with something in every table.
inline TXRayDataSet MakeDataSet() {
    TXRayDataSet dataSet;
    dataSet.IncidenceAngle = 45.27;
    dataSet.TakeoffAngle = 40;
    dataSet.Anode = "W";
    dataSet.Voltage = 45;
    dataSet.Filter = "Al 800 µm";
    dataSet.PrimaryBeamSeries = {{74, SERIES_L}, {28, SERIES_K}};
    dataSet.Elements = {{79, SERIES_L, 0.9}, {26, SERIES_K, 1.05}};
    for (const double energy : {10.5, 10.0}) {
        TPrimaryBeamLine line{energy, energy * 2, {}, {}};
        line.mu[1] = 0.5;
        line.mu[92] = 120;
        line.tau[92] = 110;
        dataSet.PrimaryBeamLines.push_back(line);
    }
    TCharacterLine line;
    line.Used = true;
    line.Atomic = 79;
    line.Edge = EDGE_L3;
    line.Line = LINE_LA1;
    line.Energy = 9.713;
    line.Probability = 0.8;
    line.Intensity = 100;
    line.Effect = 0.95;
    line.EscapeIntensity = 0.01;
    line.mu[26] = 200;
    dataSet.CharacterLines.push_back(line);
    line.Line = LINE_OTHER;
    line.LineText = "LB2x";
    line.Energy = 8.5;
    dataSet.CharacterLines.push_back(line);
    line = {};
    line.Atomic = 26;
    line.Line = LINE_KA1;
    line.Edge = EDGE_K;
    line.Energy = 6.404;
    dataSet.CharacterLines.push_back(line);
    dataSet.AbsorptionEdges = {
        {79, EDGE_L1, 14.353, 0.1, 1.2}, {79, EDGE_L3, 11.919, 0.3, 2.5}, {26, EDGE_K, 7.112, 0.35, 8}};
    dataSet.DetectorEffects = {{20, 0.5}, {10, 0.9}, {2, 0.1}};
    dataSet.NonEscapeEffects = {{5, 0.9}, {2, 0.7}};
    dataSet.CosterKronigTotalProbabs = {{79, EDGE_L2, EDGE_L3, 0.12}, {79, EDGE_L1, EDGE_L3, 0.6}};
    return dataSet;
}
