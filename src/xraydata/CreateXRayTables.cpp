#include "xraydata/ReferenceTables.h"
#include "xraydata/XRayDatabase.h"

template<class TRow>
static std::string TableDefinition(const char* table, const char* firstColumn = "") {
    return SafeFormat("CREATE TABLE [%s] (%s%s);", table, firstColumn,
                      JoinColumns(ColumnsOf<TRow>(CRowFields::EDirection::Write), "[%s] %s"));
}

TStatus CreateXRayTables(CDatabase& database, const std::vector<TChemicalProperties>& elements) {
    constexpr const char* ROW_NUMBER = "[Index] INTEGER PRIMARY KEY, ";
    return Transact(database, [&] {
        const TStatus created = database.Execute(
            TableDefinition<TChemicalProperties>("Chemical Properties") + TableDefinition<TXraysRow>("XRays") +
            "CREATE INDEX XRaysOfElement ON XRays (ANumb);" + TableDefinition<TAbsorptionEdge>("Edges") +
            TableDefinition<TPrimaryBeamLine>("PrimaryBeam", ROW_NUMBER) +
            TableDefinition<TPrimaryBeamLine>("PrimaryBeamLight", ROW_NUMBER) +
            TableDefinition<TPrimaryBeamSeries>("PrimaryBeamSeries") +
            TableDefinition<TPrimaryBeamSeries>("PrimaryBeamSeriesLight") +
            TableDefinition<TEnergyEffect>("DetectorEffects") + TableDefinition<TEnergyEffect>("NonEscapeEffects") +
            TableDefinition<TCosterKronigProbability>("CosterKronigTotalProbabs") +
            TableDefinition<TDataSetProperty>("DBProperties"));
        return created ? AppendRows(database, "Chemical Properties", elements) : created;
    });
}
