#include "refdata/ReferenceDatabase.h"

#include "platform/Files.h"
#include "quantification/PureElement.h"
#include "refdata/ElementTable.h"
#include "refdata/Physics.h"
#include "refdata/ReferenceData.h"
#include "xraydata/DerivedIntensities.h"
#include "xraydata/Symbols.h"
#include "xraydata/XRayDatabase.h"

// The light spectrum of a pair is scaled to the other one by an element that shows its K lines in both. Below this
// energy (keV) windows and air weigh too much.
constexpr double LOWEST_LINK_LINE = 3.3;

static bool LinksSpectra(const TXRayDataSet& light, int32_t number) {
    const TCharacterLine* line = light.FindLine(number, LINE_KA1);
    return line && line->Energy > LOWEST_LINK_LINE && EdgeEnergyOf(number, EDGE_K) < light.Voltage;
}

// Elements without lines of their own only scatter. Together they count as aluminium does, and the row of hydrogen,
// which never shows, stands for them.
constexpr int32_t SCATTERING_ELEMENT = 13;

// The content that stands behind a scattered count, on the scale of the elements with lines.
static double ScatterCoefficient(const TXRayDataSet& usual) {
    const std::vector<TPrimaryBeamLine>& beam = usual.PrimaryBeamLines;
    const double step = (beam.back().Energy - beam.front().Energy) / static_cast<double>(beam.size() - 1);
    double scattered = 0;
    for (const TPrimaryBeamLine& row : beam)
        scattered += row.Intensity * step *
                     ScatteredShare(SCATTERING_ELEMENT, row.Energy, usual.IncidenceAngle, usual.TakeoffAngle);
    return 1 / scattered;
}

static TStatus FillDatabase(CDatabase& database, std::vector<TChemicalProperties> elements) {
    constexpr double SEPARATION_ENERGY = 4.5; // both data sets have the same lines: any value would do
    TXRayDataSet usual = MakeXRayDataSet({}, UsualTubeSetting());
    usual.FindElement(LIGHT_BALANCE)->ConcCoef = ScatterCoefficient(usual);
    const TXRayDataSet light = MakeXRayDataSet({}, LightTubeSetting());
    for (TChemicalProperties& element : elements) {
        element.Klead = usual.GetAnalyticalSeries(element.AtNumb) == SERIES_K;
        element.Stranger = LinksSpectra(light, element.AtNumb) ? 1 : 0;
        if (element.AtNumb == LIGHT_BALANCE) {
            element.Symbol = "LE";
            element.Name = "Light elements";
            element.Stranger = SCATTERING_ELEMENT;
        }
    }
    TStatus status = CreateXRayTables(database, elements);
    if (status)
        status = WriteXRayDatabase(database, usual, light, SEPARATION_ENERGY, I_FROM_P_MAIN_LINE);
    if (status)
        status = RecomputeLineIntensities(database, {}, I_FROM_P_MODEL, ComputeFpa100Intensities);
    return status;
}

TStatus MakeReferenceDatabase(const std::filesystem::path& path, std::string_view elementTable) {
    const TResult<std::vector<TChemicalProperties>> elements = ReadElementTable(elementTable);
    if (!elements)
        return elements.Error();
    CReplacementFile file;
    if (TStatus created = file.Create(path); !created)
        return created;
    {
        TResult<CDatabase> database = CDatabase::Open(file.TemporaryPath(), EOpenDatabase::Create);
        if (!database)
            return database.Error();
        if (TStatus filled = FillDatabase(*database, *elements); !filled)
            return filled;
    }
    return file.Commit();
}
