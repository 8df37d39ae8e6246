#include "xraydata/DerivedIntensities.h"

#include "common/FindBy.h"
#include "platform/Resources.h"
#include "xraydata/Ids.h"
#include "xraydata/Symbols.h"
#include "xraydata/XRayDatabase.h"

#include <algorithm>
#include <cmath>

void ComputePPlIntensities(std::span<TCharacterLine> linesOfElement) {
    for (TCharacterLine& line : linesOfElement) {
        const TCharacterLine* main =
            FindBy(linesOfElement, &TCharacterLine::Line, MainLineOfSeries(SeriesOfEdge(line.Edge)));
        line.Intensity = line.Probability / (main && main->Probability != 0 ? main->Probability : 1);
    }
}

void AddRecomputeRequest(std::vector<TRecomputeRequest>& requests, int32_t number, int32_t series) {
    TRecomputeRequest* request = FindBy(requests, &TRecomputeRequest::AtomicNumber, number);
    if (!request)
        requests.push_back({number, series});
    else if (request->Series != series)
        request->Series = ALL_SERIES;
}

// How an element's intensities are computed (EIFromP): by its stored method, or by the given one, which is then stored.
static TResult<int32_t> WayOfElement(CDatabase& database, int32_t number, std::optional<int32_t> iFromP) {
    const auto found = SelectRecords<TChemicalProperties>(database, "AtNumb = ?", {number});
    if (!found)
        return found.Error();
    if (found->empty())
        return MakeError(IDS_XRAY_TABLE_DAMAGED, TChemicalProperties::TABLE);
    TChemicalProperties element = found->front();
    if (!iFromP) {
        const int32_t own = IFromPCode(element.I_from_P);
        return own == I_FROM_P_UNKNOWN ? I_FROM_P_MAIN_LINE : own;
    }
    element.I_from_P = IFromPName(*iFromP);
    const TStatus written = UpdateRecord(database, element);
    return written ? TResult(*iFromP) : written.Error();
}

static double IntensityIn(const TXRayDataSet& dataSet, const TXrayRecord& record) {
    for (const TCharacterLine& line : dataSet.GetElementLines(record.ANumb))
        if (line.Name() == record.Line && line.Energy == record.Energy && line.Probability == record.NewProbability)
            return line.Intensity;
    return 0;
}

static TStatus RecomputeElement(CDatabase& database, TReferenceData& data, const TRecomputeRequest& request,
                                std::optional<int32_t> iFromP, const TPureElementModel& model) {
    const auto& [number, series] = request;
    const TResult<int32_t> way = WayOfElement(database, number, iFromP);
    if (!way)
        return way.Error();
    for (TXRayDataSet* dataSet : {&data.Usual, &data.Light}) {
        const std::span<TCharacterLine> lines = dataSet->GetElementLines(number);
        if (*way != I_FROM_P_MODEL)
            ComputePPlIntensities(lines);
        else if (!lines.empty() && !dataSet->GetElementEdges(number).empty())
            if (TStatus computed = model(*dataSet, number); !computed)
                return computed;
    }

    const auto records = SelectRecords<TXrayRecord>(database, "ANumb = ?", {number});
    if (!records)
        return records.Error();
    for (TXrayRecord record : *records) {
        if (series != ALL_SERIES && series != SeriesOfEdge(EdgeFromName(record.Edge)))
            continue;
        const double usual = IntensityIn(data.Usual, record);
        const double light = IntensityIn(data.Light, record);
        // The data sets could no longer be loaded with such a number.
        if (!std::isfinite(usual) || !std::isfinite(light))
            return MakeError(IDS_LINE_INTENSITY_NOT_FINITE, ElementSymbol(number), record.Line);
        if (record.NewIntensityUsual == usual && record.NewIntensityLight == light)
            continue;
        record.NewIntensityUsual = usual;
        record.NewIntensityLight = light;
        if (TStatus written = UpdateRecord(database, record); !written)
            return written;
    }
    return {};
}

// Within a transaction of the caller.
static TStatus Recompute(CDatabase& database, std::vector<TRecomputeRequest> requests, std::optional<int32_t> iFromP,
                         const TPureElementModel& model) {
    TResult<TReferenceData> data = LoadXRayDataSets(database);
    if (!data)
        return data.Error();
    if (requests.empty()) {
        const auto elements = SelectRecords<TChemicalProperties>(database, "TRUE");
        if (!elements)
            return elements.Error();
        for (const TChemicalProperties& element : *elements)
            requests.push_back({element.AtNumb, ALL_SERIES});
    }
    for (const TRecomputeRequest& request : requests)
        if (TStatus done = RecomputeElement(database, *data, request, iFromP, model); !done)
            return done;
    return {};
}

TStatus RecomputeLineIntensities(CDatabase& database, const std::vector<TRecomputeRequest>& requests,
                                 std::optional<int32_t> iFromP, const TPureElementModel& model) {
    const TStatus done = Transact(database, [&] { return Recompute(database, requests, iFromP, model); });
    return done ? done : MakeError(IDS_XRAY_DB_NOT_CHANGED, done.Error().text);
}

static TResult<bool> HasIFromP(CDatabase& database) {
    TResult<CStatement> select = database.Prepare(
        "SELECT 1 FROM pragma_table_info('Chemical Properties') WHERE name = 'I_from_P' COLLATE NOCASE");
    return select ? select->Step() : select.Error();
}

TStatus UpgradeXRayDatabase(CDatabase& database) {
    const TResult<bool> isCurrent = HasIFromP(database);
    if (!isCurrent)
        return isCurrent.Error();
    if (*isCurrent)
        return {};

    return Transact(database, [&] {
        const TStatus completed = database.Execute(
            "ALTER TABLE [Chemical Properties] ADD COLUMN I_from_P TEXT COLLATE NOCASE;"
            "ALTER TABLE XRays ADD COLUMN NewProbability DOUBLE;"
            "ALTER TABLE XRays ADD COLUMN NewIntensityUsual DOUBLE;"
            "ALTER TABLE XRays ADD COLUMN NewIntensityLight DOUBLE;"
            "UPDATE XRays SET NewProbability = Intensity / 100, NewIntensityUsual = 0, NewIntensityLight = 0;");
        return completed ? Recompute(database, {}, I_FROM_P_MAIN_LINE, {}) : completed;
    });
}
