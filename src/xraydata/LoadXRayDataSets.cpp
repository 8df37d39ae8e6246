#include "xraydata/ReferenceTables.h"
#include "xraydata/Symbols.h"
#include "xraydata/XRayDatabase.h"

#include <utility>

namespace {

// What the data sets and lists need of the table "Chemical Properties".
struct TElementRow {
    TXRayElement Element;
    double Stranger = 0;
    TElementCompound Compound;
};

// Reads tables one after the other; after a failure the rest stays empty.
class CTableLoader {
  public:
    explicit CTableLoader(const CDatabase& database) : m_database(database) {}

    template<class TRow>
    std::vector<TRow> Read(const char* table) {
        if (!m_status)
            return {};
        TResult<std::vector<TRow>> rows = ReadRows<TRow>(m_database, table);
        if (rows)
            return std::move(*rows);
        m_status = TableError(table);
        return {};
    }
    const TStatus& Status() const { return m_status; }

  private:
    const CDatabase& m_database;
    TStatus m_status;
};

} // namespace

static void Exchange(CRowFields& fields, TElementRow& row) {
    fields.Value("AtNumb", row.Element.Atomic);
    if (!fields.NeedsAbsorber(row.Element.Atomic))
        return;
    bool isAnalysedByK = false;
    fields.Value("Klead", isAnalysedByK);
    row.Element.AnalytSeries = isAnalysedByK ? SERIES_K : SERIES_L;
    fields.Value("ConcentrationCoeff", row.Element.ConcCoef);
    fields.Value("Stranger", row.Stranger);
    fields.Single("AtWt", row.Compound.Weight);
    fields.Value("AssocGrossFormula", row.Compound.Formula);
    row.Compound.AtomicNumber = row.Element.Atomic;
}

// The names of what belongs to one excitation alone end in "Light" for the light one.
static void ApplyProperties(TXRayDataSet& dataSet, const std::vector<TDataSetProperty>& properties,
                            const std::string& ending) {
    for (const auto& [name, value] : properties) {
        for (const char* shared : {"IncidenceAngle", "TakeoffAngle", "Anode"})
            if (EqualNoCase(name, shared))
                ApplyProperty(dataSet, shared, value);
        for (const char* own : {"Voltage", "Filter"})
            if (EqualNoCase(name, own + ending))
                ApplyProperty(dataSet, own, value);
    }
}

TResult<TReferenceData> LoadXRayDataSets(const CDatabase& database) {
    CTableLoader loader(database);
    const auto lines = loader.Read<TXraysRow>("XRays");
    TReferenceData data;
    data.Usual.AbsorptionEdges = loader.Read<TAbsorptionEdge>("Edges");
    data.Usual.DetectorEffects = loader.Read<TEnergyEffect>("DetectorEffects");
    data.Usual.NonEscapeEffects = loader.Read<TEnergyEffect>("NonEscapeEffects");
    data.Usual.CosterKronigTotalProbabs = loader.Read<TCosterKronigProbability>("CosterKronigTotalProbabs");
    const auto properties = loader.Read<TDataSetProperty>("DBProperties");
    const auto elements = loader.Read<TElementRow>("Chemical Properties");
    if (!loader.Status())
        return loader.Status().Error();

    std::vector<TElementCompound> compounds;
    for (const TElementRow& row : elements) {
        data.Usual.Elements.push_back(row.Element);
        SetElementEntry(data.Strangers, {row.Element.Atomic, row.Element.AnalytSeries, row.Stranger});
        compounds.push_back(row.Compound);
    }
    TResult<std::vector<TElementAssociation>> associations = BuildAssociations(compounds);
    if (!associations)
        return associations.Error();
    data.Associations = std::move(*associations);

    data.Light = data.Usual;
    for (const TXraysRow& row : lines) {
        data.Usual.CharacterLines.push_back(row.Line);
        data.Light.CharacterLines.push_back(row.Line);
        data.Light.CharacterLines.back().Intensity = row.LightIntensity;
    }
    ApplyProperties(data.Usual, properties, "");
    ApplyProperties(data.Light, properties, "Light");
    data.Usual.PrimaryBeamSeries = loader.Read<TPrimaryBeamSeries>("PrimaryBeamSeries");
    data.Usual.PrimaryBeamLines = loader.Read<TPrimaryBeamLine>("PrimaryBeam");
    data.Light.PrimaryBeamSeries = loader.Read<TPrimaryBeamSeries>("PrimaryBeamSeriesLight");
    data.Light.PrimaryBeamLines = loader.Read<TPrimaryBeamLine>("PrimaryBeamLight");
    if (!loader.Status())
        return loader.Status().Error();
    data.Usual.SortTables();
    data.Light.SortTables();
    return data;
}
