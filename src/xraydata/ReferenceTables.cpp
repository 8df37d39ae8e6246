#include "xraydata/ReferenceTables.h"

#include "xraydata/Symbols.h"

void Exchange(CRowFields& fields, TXraysRow& row) {
    TCharacterLine& line = row.Line;
    if (!fields.IsReading())
        fields.Key("Xkey", row.Key);
    fields.Value("Use", line.Used);
    fields.Value("ANumb", line.Atomic);
    if (!fields.NeedsAbsorber(line.Atomic))
        return;
    std::string name = line.Name();
    fields.Value("Line", name);
    line.SetName(name);
    fields.Named("Edge", line.Edge, EdgeName, EdgeFromName);
    fields.Single("Energy", line.Energy);
    fields.Value("NewProbability", line.Probability);
    fields.Value("NewIntensityUsual", line.Intensity);
    fields.Value("NewIntensityLight", row.LightIntensity);
    fields.Single("Effect", line.Effect);
    fields.Single("EscapeIntensity", line.EscapeIntensity);
    fields.Coefficients("e", line.mu);
    if (fields.IsReading())
        return;
    double percent = line.Probability * 100;
    fields.Single("Intensity", percent);
    for (const char* column : {"Correct", "CorrectLight", "Probability"}) {
        double unused = 1;
        fields.Value(column, unused);
    }
}

void Exchange(CRowFields& fields, TAbsorptionEdge& row) {
    fields.Value("Z", row.Atomic);
    if (!fields.NeedsAbsorber(row.Atomic))
        return;
    fields.Named("Edge", row.Edge, EdgeName, EdgeFromName);
    if (!fields.Needs(row.Edge != EDGE_NONE))
        return;
    fields.Value("Energy", row.Energy);
    fields.Value("FluorYield", row.FluorYield);
    fields.Value("JumpRatio", row.JumpRatio);
}

void Exchange(CRowFields& fields, TPrimaryBeamLine& row) {
    fields.Single("Energy", row.Energy);
    double percent = row.Intensity * 100;
    fields.Single("Intensities", percent);
    row.Intensity = percent / 100;
    fields.Coefficients("a", row.mu);
    fields.Coefficients("pure", row.tau);
}

void Exchange(CRowFields& fields, TPrimaryBeamSeries& row) {
    fields.Value("Atomic", row.Atomic);
    if (!fields.NeedsAbsorber(row.Atomic))
        return;
    fields.Named("Series", row.Series, SeriesName, SeriesFromName);
    fields.Needs(row.Series != SERIES_NONE);
}

void Exchange(CRowFields& fields, TEnergyEffect& row) {
    fields.Value("Energy", row.Energy);
    fields.Value("Effect", row.Effect);
}

void Exchange(CRowFields& fields, TCosterKronigProbability& row) {
    fields.Value("Atomic", row.Atomic);
    if (!fields.NeedsAbsorber(row.Atomic))
        return;
    fields.Named("SrcEdge", row.SrcEdge, EdgeName, EdgeFromName);
    if (!fields.Needs(row.SrcEdge != EDGE_NONE))
        return;
    fields.Named("DstEdge", row.DstEdge, EdgeName, EdgeFromName);
    if (!fields.Needs(row.DstEdge != EDGE_NONE))
        return;
    fields.Value("Probability", row.Probability);
}

void Exchange(CRowFields& fields, TDataSetProperty& row) {
    fields.Value("Name", row.Name);
    fields.Value("Value", row.Value);
}
