#pragma once

#include "xraydata/ElementLists.h"
#include "xraydata/GrossFormula.h"
#include "xraydata/WyvDatabase.h"
#include "xraydata/XRayDataSet.h"

#include <vector>

// The data sets of a reference database (WyvDatabase.h). Both excitations share all but the primary beam, the tube's
// settings and the intensities of the lines.

struct TReferenceData {
    TXRayDataSet Usual;
    TXRayDataSet Light;
    TElementParameters Strangers; // the "Stranger" values in place of coefficients
    std::vector<TElementAssociation> Associations;
};

// The data sets come sorted. The error is a text for the user that names the table or the element.
TResult<TReferenceData> LoadXRayDataSets(const CDatabase& database);

// Replaces the physical data by those of two data sets, all of it or nothing. Each series of an element comes from the
// light data set when its main line in the usual one lies below the separation energy (keV), else from the usual one.
// The code (EIFromP) tells how the intensities of the data sets were made.
TStatus WriteXRayDatabase(CDatabase& database, const TXRayDataSet& usual, const TXRayDataSet& light,
                          double separationEnergy, int32_t iFromP);

// Makes the tables in a new database, with these elements. WriteXRayDatabase adds the rest.
TStatus CreateXRayTables(CDatabase& database, const std::vector<TChemicalProperties>& elements);
