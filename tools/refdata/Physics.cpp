#include "refdata/Physics.h"

#include "xraydata/Symbols.h"

#include <xraylib/xraylib.h>

#include <cmath>
#include <initializer_list>
#include <numbers>

// Every call of the library ends in a reason for a failure, which it sends nowhere when none is asked for.
constexpr xrl_error** NO_REASON = nullptr;

static int ShellOfEdge(int32_t edge) {
    switch (edge) {
    case EDGE_K:
        return K_SHELL;
    case EDGE_L1:
        return L1_SHELL;
    case EDGE_L2:
        return L2_SHELL;
    default:
        return L3_SHELL;
    }
}

double AtomicWeightOf(int32_t element) {
    return AtomicWeight(element, NO_REASON);
}

double DensityOf(int32_t element) {
    return ElementDensity(element, NO_REASON);
}

// The library has two tables. The one summed over the shells is the better: the other is up to 12 % too high a little
// above an edge, where one metal absorbs the lines of its neighbour. But the better one ends earlier.
double Attenuation(int32_t element, double energy) {
    const double overShells = CS_Total_Kissel(element, energy, NO_REASON);
    return overShells > 0 ? overShells : CS_Total(element, energy, NO_REASON);
}

double Photoabsorption(int32_t element, double energy) {
    const double overShells = CS_Photo_Total(element, energy, NO_REASON);
    return overShells > 0 ? overShells : CS_Photo(element, energy, NO_REASON);
}

double EdgeEnergyOf(int32_t element, int32_t edge) {
    return EdgeEnergy(element, ShellOfEdge(edge), NO_REASON);
}

double FluorescenceYieldOf(int32_t element, int32_t edge) {
    return FluorYield(element, ShellOfEdge(edge), NO_REASON);
}

double JumpRatioOf(int32_t element, int32_t edge) {
    return JumpFactor(element, ShellOfEdge(edge), NO_REASON);
}

double JumpRatioAt(int32_t element, int32_t edge, double energy) {
    double rest = CS_Photo_Total(element, energy, NO_REASON);
    for (int deeper = K_SHELL; deeper < ShellOfEdge(edge); ++deeper)
        rest -= CS_Photo_Partial(element, deeper, energy, NO_REASON);
    const double own = CS_Photo_Partial(element, ShellOfEdge(edge), energy, NO_REASON);
    return own > 0 && own < rest ? rest / (rest - own) : JumpRatioOf(element, edge);
}

double ScatteredShare(int32_t element, double energy, double incidence, double takeoff) {
    constexpr double DEGREE = std::numbers::pi / 180;
    const double angle = (incidence + takeoff) * DEGREE;
    const double inward = Attenuation(element, energy);
    const double wayOut = std::sin(incidence * DEGREE) / std::sin(takeoff * DEGREE);
    const double recoiled = ComptonEnergy(energy, angle, NO_REASON);
    const double share =
        DCS_Rayl(element, energy, angle, NO_REASON) / (inward + wayOut * inward) +
        DCS_Compt(element, energy, angle, NO_REASON) / (inward + wayOut * Attenuation(element, recoiled));
    return 4 * std::numbers::pi * share;
}

double Transmission(const TFoil& layer, double energy) {
    const double centimetres = layer.thickness * 1e-4;
    return std::exp(-Attenuation(layer.element, energy) * DensityOf(layer.element) * centimetres);
}

double Transmission(std::span<const TFoil> layers, double energy) {
    double share = 1;
    for (const TFoil& layer : layers)
        share *= Transmission(layer, energy);
    return share;
}

// A line by the numbers of Symbols.h, and the transitions that it stands for.
struct TLineSource {
    int32_t line;
    int32_t edge;
    std::initializer_list<int> transitions;
};

static const TLineSource LINE_SOURCES[] = {
    {11, EDGE_K, {KL3_LINE}},    {12, EDGE_K, {KL2_LINE}},
    {31, EDGE_K, {KM3_LINE}},    {32, EDGE_K, {KN2_LINE, KN3_LINE}},
    {33, EDGE_K, {KM2_LINE}},    {51, EDGE_L3, {L3M5_LINE}},
    {52, EDGE_L3, {L3M4_LINE}},  {71, EDGE_L2, {L2M4_LINE}},
    {72, EDGE_L3, {L3N5_LINE}},  {73, EDGE_L1, {L1M3_LINE}},
    {74, EDGE_L1, {L1M2_LINE}},  {75, EDGE_L3, {L3O45_LINE}},
    {76, EDGE_L3, {L3N1_LINE}},  {77, EDGE_L3, {L3O1_LINE}},
    {79, EDGE_L1, {L1M5_LINE}},  {80, EDGE_L1, {L1M4_LINE}},
    {85, EDGE_L3, {L3N4_LINE}},  {87, EDGE_L2, {L2M3_LINE}},
    {91, EDGE_L2, {L2N4_LINE}},  {92, EDGE_L1, {L1N2_LINE}},
    {93, EDGE_L1, {L1N3_LINE}},  {94, EDGE_L1, {L1O2_LINE, L1O3_LINE}},
    {95, EDGE_L2, {L2N1_LINE}},  {96, EDGE_L2, {L2O4_LINE}},
    {98, EDGE_L2, {L2O1_LINE}},  {101, EDGE_L1, {L1N5_LINE}},
    {111, EDGE_L3, {L3M1_LINE}}, {112, EDGE_L2, {L2M1_LINE}},
};

// The library lacks two energies of osmium. Its outer electrons are hardly bound, so these lines lie at their edges.
static double TransitionEnergy(int32_t element, int32_t edge, int transition) {
    constexpr int32_t OSMIUM = 76;
    if (element == OSMIUM && (transition == L3O45_LINE || transition == L2O4_LINE))
        return EdgeEnergyOf(element, edge);
    return LineEnergy(element, transition, NO_REASON);
}

// Energy and rate of several transitions taken as one line; no rate when the library lacks either.
static TEmission MergeTransitions(int32_t element, const TLineSource& source) {
    TEmission result{source.line, source.edge, 0, 0};
    for (const int transition : source.transitions) {
        const double energy = TransitionEnergy(element, source.edge, transition);
        const double rate = RadRate(element, transition, NO_REASON);
        if (energy > 0 && rate > 0) {
            result.energy += energy * rate;
            result.share += rate;
        }
    }
    if (result.share > 0)
        result.energy /= result.share;
    return result;
}

std::vector<TEmission> EmissionsOf(int32_t element) {
    std::vector<TEmission> result;
    for (const TLineSource& source : LINE_SOURCES)
        if (const TEmission emission = MergeTransitions(element, source); emission.share > 0)
            result.push_back(emission);

    // KB1 and KB3: a fit could share their counts between them in any way.
    constexpr double INSEPARABLE = 0.005;
    TEmission* beta1 = nullptr;
    for (TEmission& emission : result) {
        if (emission.line == LINE_KB1)
            beta1 = &emission;
        if (emission.line == 33 && beta1 && std::abs(emission.energy - beta1->energy) < INSEPARABLE)
            emission.energy = beta1->energy;
    }
    return result;
}

double CosterKronigOf(int32_t element, int32_t from, int32_t to) {
    const auto transition = [element](int which) { return CosKronTransProb(element, which, NO_REASON); };
    if (from == EDGE_L1 && to == EDGE_L2)
        return transition(FL12_TRANS);
    if (from == EDGE_L2 && to == EDGE_L3)
        return transition(FL23_TRANS);
    if (from == EDGE_L1 && to == EDGE_L3)
        return transition(FL13_TRANS) + transition(FLP13_TRANS) + transition(FL12_TRANS) * transition(FL23_TRANS);
    return 0;
}
