#pragma once

#include "xraydata/DataSetProperties.h"
#include "xraydata/TableRows.h"
#include "xraydata/XRayDataSet.h"

// The tables of the reference database as loading, writing and making it see them: whole rows, most of them rows of a
// data set.

void Exchange(CRowFields& fields, TChemicalProperties& row);

struct TXraysRow {
    int32_t Key = 0; // not read
    TCharacterLine Line;
    double LightIntensity = 0; // the line's under the light excitation
};
void Exchange(CRowFields& fields, TXraysRow& row);
void Exchange(CRowFields& fields, TAbsorptionEdge& row);
void Exchange(CRowFields& fields, TPrimaryBeamLine& row);
void Exchange(CRowFields& fields, TPrimaryBeamSeries& row);
void Exchange(CRowFields& fields, TEnergyEffect& row);
void Exchange(CRowFields& fields, TCosterKronigProbability& row);
void Exchange(CRowFields& fields, TDataSetProperty& row);
