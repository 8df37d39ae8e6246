#pragma once

#include "XRayDataTest.h"
#include "support/Fixture.h"
#include "xraydata/WyvDatabase.h"
#include "xraydata/XRayDatabase.h"

#include <gtest/gtest.h>

inline TCharacterLine MakeLine(int32_t element, int32_t line, int32_t edge, double energy, double probability) {
    TCharacterLine row;
    row.Used = true;
    row.Atomic = element;
    row.Line = line;
    row.Edge = edge;
    row.Energy = energy;
    row.Probability = probability;
    return row;
}

// Calcium, iron and tin with their strongest lines.
inline TXRayDataSet MakeUsualDataSet() {
    TXRayDataSet dataSet = MakeDataSet();
    dataSet.Elements = {{1, SERIES_K, 1}, {20, SERIES_K, 1}, {26, SERIES_K, 1.05}, {50, SERIES_L, 1}};
    dataSet.CharacterLines = {
        MakeLine(20, LINE_KA1, EDGE_K, 3.6917, 0.6),    MakeLine(26, LINE_KA1, EDGE_K, 6.4038, 0.6),
        MakeLine(26, LINE_KB1, EDGE_K, 7.058, 0.15),    MakeLine(50, LINE_LA1, EDGE_L3, 3.444, 0.8),
        MakeLine(50, LINE_LB1, EDGE_L2, 3.6628, 0.9),   MakeLine(50, LINE_KA1, EDGE_K, 25.2713, 0.5),
        MakeLine(50, LINE_OTHER, EDGE_L3, 3.905, 0.05), MakeLine(50, LINE_OTHER, EDGE_NONE, 4, 0.05)};
    for (TCharacterLine& line : dataSet.CharacterLines) {
        line.Intensity = 0.5;
        line.LineText = line.Line == LINE_OTHER ? "LAx1" : "";
    }
    dataSet.SortTables();
    return dataSet;
}

inline TXRayDataSet MakeLightDataSet() {
    TXRayDataSet dataSet = MakeUsualDataSet();
    dataSet.Voltage = 10;
    dataSet.Filter = "";
    dataSet.PrimaryBeamSeries.clear();
    for (TCharacterLine& line : dataSet.CharacterLines)
        line.Intensity = 0.25;
    return dataSet;
}

inline std::vector<TChemicalProperties> MakeElements() {
    std::vector<TChemicalProperties> elements;
    for (const int32_t number : {0, 1, 8, 20, 26, 50, 95}) {
        TChemicalProperties& element = elements.emplace_back();
        element.AtNumb = number;
        element.Symbol = ElementSymbol(number);
        element.AtWt = static_cast<float>(number * 2);
        element.ConcentrationCoeff = 1;
        element.Klead = number != 50;
    }
    return elements;
}

inline TStatus MakeReferenceDatabase(CDatabase& database) {
    const TStatus created = CreateXRayTables(database, MakeElements());
    return created ? WriteXRayDatabase(database, MakeUsualDataSet(), MakeLightDataSet(), 4.5, I_FROM_P_MAIN_LINE)
                   : created;
}

// A database in memory, and one in a file.
inline CDatabase OpenReferenceDatabase() {
    CDatabase database = *CDatabase::OpenInMemory();
    EXPECT_TRUE(MakeReferenceDatabase(database));
    return database;
}
inline void MakeReferenceFile(const std::filesystem::path& path) {
    TResult<CDatabase> database = CDatabase::Open(path, EOpenDatabase::Create);
    ASSERT_TRUE(database);
    ASSERT_TRUE(MakeReferenceDatabase(*database));
}
