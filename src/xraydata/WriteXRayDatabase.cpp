#include "common/Numbers.h"
#include "xraydata/ReferenceTables.h"
#include "xraydata/Symbols.h"
#include "xraydata/XRayDatabase.h"

#include <array>
#include <functional>
#include <limits>

namespace {

// The series whose main line in the usual data set lies in a range of energies.
struct TSeriesRange {
    const TXRayDataSet& usual;
    double lowest;
    double end;

    bool Holds(int32_t number, int32_t series) const {
        const TCharacterLine* main = usual.FindLine(number, MainLineOfSeries(series));
        return usual.FindElement(number) && main && main->Energy >= lowest && main->Energy < end;
    }
    bool HoldsElement(int32_t number) const { return Holds(number, usual.GetAnalyticalSeries(number)); }
};

// Writes tables one after the other; nothing is done after a failure.
class CTableWriter {
  public:
    explicit CTableWriter(CDatabase& database) : m_database(database) {}

    template<class TRow>
    void Replace(const char* table, const std::vector<TRow>& rows) {
        Do([&] { return m_database.Execute(SafeFormat("DELETE FROM [%s]", table)); });
        Do([&] { return AppendRows(m_database, table, rows); });
    }
    void Do(const std::function<TStatus()>& work) {
        if (m_status)
            m_status = work();
    }
    const TStatus& Status() const { return m_status; }

  private:
    CDatabase& m_database;
    TStatus m_status;
};

} // namespace

// A line's key tells its element, series and family, and counts the lines of the same family.
static void AddLineRows(std::vector<TXraysRow>& rows, const std::vector<TCharacterLine>& lines,
                        const TSeriesRange& range) {
    std::array<int32_t, 12> counters{};
    int32_t element = 0;
    for (const TCharacterLine& line : lines) {
        if (line.Atomic != element)
            counters = {};
        element = line.Atomic;
        const int32_t series = SeriesOfEdge(line.Edge);
        if (!range.Holds(element, series))
            continue;
        const int32_t group = 4 * series + LineFamilyOfLine(line.Line);
        rows.push_back({element * 10000 + group * 100 + ++counters[group], line, line.Intensity});
    }
}

static std::vector<TDataSetProperty> PropertyRows(const TXRayDataSet& usual, const TXRayDataSet& light) {
    std::vector<TDataSetProperty> rows = PropertiesOf(usual, "Sprax4 X-Ray Database");
    rows.push_back({"VoltageLight", FormatDoubleFixed(light.Voltage, 1)});
    rows.push_back({"FilterLight", light.Filter});
    return rows;
}

static TStatus UpdateElements(CDatabase& database, const std::vector<TXRayElement>& elements, const TSeriesRange& range,
                              bool withHydrogen) {
    TResult<CStatement> update =
        database.Prepare("UPDATE [Chemical Properties] SET ConcentrationCoeff = ?, Klead = ? WHERE AtNumb = ?");
    if (!update)
        return update.Error();
    for (const TXRayElement& element : elements) {
        if (!range.HoldsElement(element.Atomic) && !(withHydrogen && element.Atomic == 1))
            continue;
        update->Bind(1, element.ConcCoef);
        update->Bind(2, element.AnalytSeries == SERIES_K);
        update->Bind(3, element.Atomic);
        if (TStatus written = update->Run(); !written)
            return written;
    }
    return {};
}

TStatus WriteXRayDatabase(CDatabase& database, const TXRayDataSet& usual, const TXRayDataSet& light,
                          double separationEnergy, int32_t iFromP) {
    const TSeriesRange below{usual, 0, separationEnergy};
    const TSeriesRange above{usual, separationEnergy, std::numeric_limits<double>::infinity()};
    std::vector<TXraysRow> lines;
    AddLineRows(lines, light.CharacterLines, below);
    AddLineRows(lines, usual.CharacterLines, above);

    return Transact(database, [&] {
        CTableWriter writer(database);
        writer.Replace("XRays", lines);
        writer.Replace("Edges", usual.AbsorptionEdges);
        writer.Replace("PrimaryBeam", usual.PrimaryBeamLines);
        writer.Replace("PrimaryBeamLight", light.PrimaryBeamLines);
        writer.Replace("PrimaryBeamSeries", usual.PrimaryBeamSeries);
        writer.Replace("PrimaryBeamSeriesLight", light.PrimaryBeamSeries);
        writer.Replace("DetectorEffects", usual.DetectorEffects);
        writer.Replace("NonEscapeEffects", usual.NonEscapeEffects);
        writer.Replace("CosterKronigTotalProbabs", usual.CosterKronigTotalProbabs);
        writer.Replace("DBProperties", PropertyRows(usual, light));
        writer.Do([&] { return UpdateElements(database, light.Elements, below, false); });
        writer.Do([&] { return UpdateElements(database, usual.Elements, above, true); });
        writer.Do([&] {
            return database.Execute(SafeFormat("UPDATE [Chemical Properties] SET I_from_P = '%s'", IFromPName(iFromP)));
        });
        return writer.Status();
    });
}
