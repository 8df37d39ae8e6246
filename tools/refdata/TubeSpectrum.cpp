#include "refdata/TubeSpectrum.h"

#include "refdata/Physics.h"
#include "xraydata/Symbols.h"

#include <xraylib/xraylib.h>

#include <cmath>
#include <numbers>

// The mean depth at which electrons of energy e0 make photons of energy e, g/cm².
static double MeanDepth(double z, double atomicWeight, double e0, double e) {
    const double logZ = std::log(z);
    const double backscattered = std::pow(e0, 0.1382 - 0.9211 / std::sqrt(z)) *
                                 (0.1904 - 0.2236 * logZ + 0.1292 * logZ * logZ - 0.0149 * logZ * logZ * logZ);
    const double meanIonisation = 0.0135 * z;
    const double range =
        atomicWeight / z * (0.787e-5 * std::sqrt(meanIonisation) * std::pow(e0, 1.5) + 0.735e-6 * e0 * e0);
    const double logU = std::log(e0 / e);
    const double b = backscattered;
    return range * (0.49269 - 1.0987 * b + 0.78557 * b * b) * logU / (0.70256 - 1.09865 * b + 1.0046 * b * b + logU);
}

// The share of photons of energy `e`, made where electrons reach `threshold`, that leave the anode.
static double AnodeEscape(const TInstrument& instrument, double e0, double threshold, double e) {
    const int z = instrument.anode;
    const double sine = std::sin(instrument.anodeTakeoff * std::numbers::pi / 180);
    const double x = Photoabsorption(z, e) * 2 * MeanDepth(z, AtomicWeightOf(z), e0, threshold) / sine;
    return x > 0 ? -std::expm1(-x) / x : 1;
}

static double Continuum(const TInstrument& instrument, double e0, double e) {
    if (e >= e0)
        return 0;
    const double z = instrument.anode;
    const double exponent = 1.109 - 0.00435 * z + 0.00175 * e0;
    return 1.35e9 * z * std::pow(e0 / e - 1, exponent) * AnodeEscape(instrument, e0, e, e);
}

// Photons of one line for each steradian, second and mA.
static double LineYield(const TInstrument& instrument, double e0, const TEmission& emission) {
    const double z = instrument.anode;
    const double edge = EdgeEnergyOf(instrument.anode, emission.edge);
    if (edge <= 0 || edge >= e0)
        return 0;

    struct TShell {
        double constant;
        double electrons;
        double b;
    };
    const TShell shell = emission.edge == EDGE_K    ? TShell{5.0e13, 2, 0.35}
                         : emission.edge == EDGE_L1 ? TShell{0.71e13, 8, 0.25}
                         : emission.edge == EDGE_L2 ? TShell{2.70e13, 8, 0.25}
                                                    : TShell{4.94e13, 8, 0.25};
    const double u = e0 / edge;
    const double logU = std::log(u);
    const double rootU = std::sqrt(u);
    const double ionisation = u * logU + 1 - u;
    const double stopping = shell.electrons * shell.b / z *
                            (ionisation + 16.05 * std::sqrt(0.0135 * z / edge) * (rootU * logU + 2 * (1 - rootU)));
    const double backscatter = 1 - 0.0081517 * z + 3.613e-5 * z * z + 0.009583 * z * std::exp(-u) + 0.001141 * e0;
    return shell.constant * stopping * backscatter * FluorescenceYieldOf(instrument.anode, emission.edge) *
           emission.share * AnodeEscape(instrument, e0, edge, emission.energy);
}

std::vector<double> TubeSpectrum(const TInstrument& instrument, const TTubeSetting& setting,
                                 std::span<const double> energies) {
    std::vector<double> result;
    for (const double energy : energies)
        result.push_back(Continuum(instrument, setting.voltage, energy));

    const double deviation = 1.5 * (energies.back() - energies.front()) / static_cast<double>(energies.size() - 1);
    for (const TEmission& emission : EmissionsOf(instrument.anode)) {
        const double density =
            LineYield(instrument, setting.voltage, emission) / (deviation * std::sqrt(2 * std::numbers::pi));
        for (size_t i = 0; i < energies.size(); ++i) {
            const double x = (energies[i] - emission.energy) / deviation;
            if (std::abs(x) < 6)
                result[i] += density * std::exp(-x * x / 2);
        }
    }

    for (size_t i = 0; i < energies.size(); ++i)
        result[i] *= Transmission(instrument.tubeWindow, energies[i]) * Transmission(setting.filter, energies[i]);
    return result;
}

std::vector<int32_t> ScatteredAnodeSeries(const TInstrument& instrument, const TTubeSetting& setting) {
    constexpr double LEAST_TRANSMISSION = 0.01;
    std::vector<int32_t> result;
    for (const TEmission& emission : EmissionsOf(instrument.anode)) {
        const int32_t series = SeriesOfLine(emission.line);
        if (emission.line == MainLineOfSeries(static_cast<ESeries>(series)) &&
            EdgeEnergyOf(instrument.anode, emission.edge) < setting.voltage &&
            Transmission(setting.filter, emission.energy) > LEAST_TRANSMISSION)
            result.push_back(series);
    }
    return result;
}
