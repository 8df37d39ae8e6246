#include "refdata/ReferenceData.h"

#include "refdata/Detector.h"
#include "refdata/Physics.h"
#include "refdata/TubeSpectrum.h"
#include "xraydata/DerivedIntensities.h"
#include "xraydata/Symbols.h"

#include <algorithm>
#include <cmath>

// The tube spectrum begins here and goes up to the tube voltage. An integral over it begins with the first row above an
// edge: at a low voltage, where edges lie close to the end, only narrow steps keep what it loses small.
constexpr double FIRST_ENERGY = 1;
constexpr int BEAM_STEPS = 780; // an even number, for Simpson's rule

// The last element that is analysed by its K lines. Those of the next ones are excited too weakly at 40 kV.
constexpr int32_t LAST_K_ELEMENT = 55;

static double Single(double value) {
    return static_cast<float>(value);
}

// Where the filtered beam excites: about the mean energy of its photons, or a little above an edge that lies higher.
constexpr double EXCITING_ENERGY = 21;
constexpr double ABOVE_EDGE = 1.1;

// A data set has one jump ratio for each edge. It is the one that holds where the edge is excited.
static double EffectiveJumpRatio(int32_t element, int32_t edge) {
    return JumpRatioAt(element, edge, std::max(EXCITING_ENERGY, ABOVE_EDGE * EdgeEnergyOf(element, edge)));
}

static void AddElement(TXRayDataSet& set, int32_t element) {
    set.Elements.push_back({element, element <= LAST_K_ELEMENT ? SERIES_K : SERIES_L, 1.0});

    for (const int32_t edge : {EDGE_K, EDGE_L1, EDGE_L2, EDGE_L3})
        if (const double energy = EdgeEnergyOf(element, edge); energy > 0)
            set.AbsorptionEdges.push_back(
                {element, edge, energy, FluorescenceYieldOf(element, edge), EffectiveJumpRatio(element, edge)});

    constexpr int32_t WAYS[][2] = {{EDGE_L1, EDGE_L2}, {EDGE_L1, EDGE_L3}, {EDGE_L2, EDGE_L3}};
    for (const auto& [from, to] : WAYS)
        if (const double probability = CosterKronigOf(element, from, to); probability > 0)
            set.CosterKronigTotalProbabs.push_back({element, from, to, probability});
}

static void AddLines(TXRayDataSet& set, const TInstrument& instrument, int32_t element) {
    for (const TEmission& emission : EmissionsOf(element)) {
        TCharacterLine& line = set.CharacterLines.emplace_back();
        line.Used = true;
        line.Atomic = element;
        line.Line = emission.line;
        line.Edge = emission.edge;
        line.Energy = Single(emission.energy);
        line.Probability = emission.share;
        line.Effect = DetectorEfficiency(instrument, line.Energy);
        const double escape = EscapeShare(line.Energy);
        line.EscapeIntensity = escape / (1 - escape);
        for (int32_t absorber = 1; absorber <= LAST_ABSORBER; ++absorber)
            line.mu[absorber] = Attenuation(absorber, line.Energy);
    }
}

static void AddPrimaryBeam(TXRayDataSet& set, const TInstrument& instrument, const TTubeSetting& setting) {
    for (const int32_t series : ScatteredAnodeSeries(instrument, setting))
        set.PrimaryBeamSeries.push_back({instrument.anode, series});

    std::vector<double> energies;
    for (int i = 0; i <= BEAM_STEPS; ++i)
        energies.push_back(Single(FIRST_ENERGY + i * (setting.voltage - FIRST_ENERGY) / BEAM_STEPS));
    const std::vector<double> intensities = TubeSpectrum(instrument, setting, energies);
    const double highest = *std::max_element(intensities.begin(), intensities.end());

    for (size_t i = 0; i < energies.size(); ++i) {
        TPrimaryBeamLine& row = set.PrimaryBeamLines.emplace_back();
        row.Energy = energies[i];
        row.Intensity = intensities[i] / highest;
        for (int32_t absorber = 1; absorber <= LAST_ABSORBER; ++absorber) {
            row.mu[absorber] = Attenuation(absorber, row.Energy);
            row.tau[absorber] = Photoabsorption(absorber, row.Energy);
        }
    }
}

static void AddDetector(TXRayDataSet& set, const TInstrument& instrument) {
    const double edge = EdgeEnergyOf(14, EDGE_K);
    std::vector<double> energies{edge, edge + 1e-4};
    for (int i = 2; i <= 1200; ++i)
        energies.push_back(i * 0.05);
    std::sort(energies.begin(), energies.end());
    for (const double energy : energies) {
        set.DetectorEffects.push_back({energy, DetectorEfficiency(instrument, energy)});
        set.NonEscapeEffects.push_back({energy, 1 - EscapeShare(energy)});
    }
}

TXRayDataSet MakeXRayDataSet(const TInstrument& instrument, const TTubeSetting& setting) {
    TXRayDataSet set;
    set.IncidenceAngle = instrument.incidence;
    set.TakeoffAngle = instrument.takeoff;
    set.Anode = ElementSymbol(instrument.anode);
    set.Voltage = setting.voltage;
    for (const TFoil& layer : setting.filter)
        set.Filter += std::string(set.Filter.empty() ? "" : " + ") + ElementSymbol(layer.element) + " " +
                      std::to_string(std::lround(layer.thickness)) + " µm";

    for (int32_t element = 1; element <= LAST_ABSORBER; ++element) {
        AddElement(set, element);
        AddLines(set, instrument, element);
    }
    AddPrimaryBeam(set, instrument, setting);
    AddDetector(set, instrument);
    set.SortTables();
    for (const TXRayElement& element : set.Elements)
        ComputePPlIntensities(set.GetElementLines(element.Atomic));
    return set;
}
