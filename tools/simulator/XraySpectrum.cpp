#include "XraySpectrum.h"

#include <xraylib/xraylib.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

namespace simulator {

constexpr int BEAM_STEPS = 800; // up to the tube voltage; the nearer an edge lies to it, the more their width counts
constexpr double LOWEST = 1.0;  // keV, that reaches the detector
constexpr double DEGREE = std::numbers::pi / 180;
constexpr double ANODE_TAKE_OFF = 45; // degrees, at which the beam leaves the anode's surface

// Scales the model to an instrument that counts 14,500 pulses a second from steel at 40 kV and 20 µA, through 800 µm
// of aluminium and the widest collimator.
constexpr double GEOMETRY = 2.265e-9;

namespace {

struct TSample {
    const char* name;
    const char* composition;
};

struct TPhotons {
    double energy; // keV
    double rate;
};

// An emission line; its cross-section follows that of its shell's first line.
struct TLine {
    int element;
    int shellLine;
    double energy;
    double share; // of the shell's first line
};

} // namespace

constexpr TSample SAMPLES[] = {
    {"steel", "Cr 17 Mn 1.6 Fe 68.6 Ni 10.2 Cu 0.3 Mo 2.2 Si 0.1"},
    {"brass", "Cu 58 Zn 39 Pb 3"},
    {"gold", "Au 58.5 Ag 20 Cu 21.5"},
    {"silver", "Ag 92.5 Cu 7.5"},
    {"iron", "Fe 100"},
};

static TComposition ParseComposition(const std::string& text) {
    TComposition composition;
    std::istringstream words(text);
    std::string symbol;
    double share = 0;
    double sum = 0;
    while (words >> symbol) {
        const int element = SymbolToAtomicNumber(symbol.c_str(), nullptr);
        if (element == 0 || !(words >> share) || !(share > 0))
            return {};
        composition.emplace_back(element, share);
        sum += share;
    }
    for (auto& [element, fraction] : composition)
        fraction /= sum;
    return composition;
}

TComposition ParseSample(std::string_view text) {
    for (const TSample& sample : SAMPLES) {
        if (text == sample.name)
            return ParseComposition(sample.composition);
    }
    return ParseComposition(std::string(text));
}

std::string SampleNames() {
    std::string names;
    for (const TSample& sample : SAMPLES)
        names += (names.empty() ? "" : ", ") + std::string(sample.name);
    return names;
}

constexpr std::array<std::pair<int, std::array<int, 9>>, 4> SHELLS = {{
    {KL3_LINE, {KL3_LINE, KL2_LINE, KM3_LINE, KM2_LINE, KN3_LINE, KN2_LINE}},
    {L3M5_LINE, {L3M5_LINE, L3M4_LINE, L3N5_LINE, L3N4_LINE, L3M1_LINE, L3N1_LINE, L3O45_LINE, L3O1_LINE}},
    {L2M4_LINE, {L2M4_LINE, L2N4_LINE, L2M1_LINE, L2N1_LINE, L2O4_LINE, L2O1_LINE}},
    {L1M3_LINE, {L1M3_LINE, L1M2_LINE, L1N2_LINE, L1N3_LINE, L1M4_LINE, L1M5_LINE, L1O2_LINE, L1O3_LINE}},
}};

static std::vector<TLine> LinesOf(int element) {
    std::vector<TLine> result;
    for (const auto& [first, lines] : SHELLS) {
        const double strongest = RadRate(element, first, nullptr);
        for (const int line : lines) {
            const double energy = line != 0 ? LineEnergy(element, line, nullptr) : 0;
            const double share = energy > LOWEST && strongest > 0 ? RadRate(element, line, nullptr) / strongest : 0;
            if (share > 0.001)
                result.push_back({element, first, energy, share});
        }
    }
    return result;
}

static double Attenuation(const TComposition& sample, double energy) {
    double sum = 0;
    for (const auto& [element, fraction] : sample)
        sum += fraction * CS_Total_Kissel(element, energy, nullptr);
    return sum;
}

static double Transmission(const TLayer& layer, double energy) {
    const double mass = ElementDensity(layer.element, nullptr) * layer.thickness * 1e-4;
    return std::exp(-mass * CS_Total_Kissel(layer.element, energy, nullptr));
}

// The tube's radiation behind window and filter, after Ebel (X-Ray Spectrometry 28, 1999, 255): the continuum, and the
// anode's L lines, the only ones that 45 kV excite in heavy anodes.
static std::vector<TPhotons> PrimaryBeam(const TExcitation& excitation) {
    const double Z = excitation.anode;
    const double E0 = excitation.voltage;
    const double step = E0 / BEAM_STEPS;
    const double J = 0.0135 * Z;
    const double logZ = std::log(Z);
    const double eta = std::pow(E0, 0.1382 - 0.9211 / std::sqrt(Z)) *
                       (0.1904 - 0.2236 * logZ + 0.1292 * logZ * logZ - 0.0149 * logZ * logZ * logZ);
    const double depth = AtomicWeight(excitation.anode, nullptr) / Z *
                         (0.787e-5 * std::sqrt(J) * std::pow(E0, 1.5) + 0.735e-6 * E0 * E0);

    // What the anode itself lets out, for radiation that electrons above `edge` excite.
    const auto escape = [&](double energy, double edge) {
        const double logU = std::log(E0 / edge);
        const double mean = depth * (0.49269 - 1.0987 * eta + 0.78557 * eta * eta) * logU /
                            (0.70256 - 1.09865 * eta + 1.0046 * eta * eta + logU);
        const double path =
            2 * mean * CS_Photo_Total(excitation.anode, energy, nullptr) / std::sin(ANODE_TAKE_OFF * DEGREE);
        return path > 1e-9 ? -std::expm1(-path) / path : 1;
    };
    const auto transmission = [&](double energy) {
        double result = Transmission({4, 125}, energy);
        for (const TLayer& layer : excitation.filter)
            result *= layer.thickness > 0 ? Transmission(layer, energy) : 1;
        return result;
    };

    std::vector<TPhotons> beam;
    for (double energy = LOWEST + step / 2; energy < E0; energy += step) {
        const double continuum = 1.35e9 * Z * std::pow(E0 / energy - 1, 1.109 - 0.00435 * Z + 0.00175 * E0);
        beam.push_back({energy, continuum * step * escape(energy, energy) * transmission(energy)});
    }
    const std::pair<int, int> shells[] = {{L3_SHELL, L3M5_LINE}, {L2_SHELL, L2M4_LINE}, {L1_SHELL, L1M3_LINE}};
    for (const auto& [shell, first] : shells) {
        const double edge = EdgeEnergy(excitation.anode, shell, nullptr);
        const double U = E0 / edge;
        if (edge < LOWEST || U <= 1)
            continue;
        const double loss = U * std::log(U) + 1 - U;
        const double power = (shell == L3_SHELL ? 4 : 2) * 0.25 / Z *
                             (loss + 16.05 * std::sqrt(J / edge) * (std::sqrt(U) * std::log(U) + 2 - 2 * std::sqrt(U)));
        const double backscatter = 1 - 0.0081517 * Z + 3.613e-5 * Z * Z + 0.009583 * Z * std::exp(-U) + 0.001141 * E0;
        for (const TLine& line : LinesOf(excitation.anode)) {
            if (line.shellLine == first)
                beam.push_back(
                    {line.energy, 4.94e13 * power * backscatter * FluorYield(excitation.anode, shell, nullptr) *
                                      RadRate(excitation.anode, first, nullptr) * line.share *
                                      escape(line.energy, edge) * transmission(line.energy)});
        }
    }
    return beam;
}

// Fluorescence of a thick, flat sample, excited by the beam and by the sample's own harder lines, and the beam's
// scattering, as it leaves towards the detector.
static std::vector<TPhotons> Emission(const TExcitation& excitation, const TComposition& sample) {
    const double in = std::sin(excitation.incidence * DEGREE);
    const double out = std::sin(excitation.takeOff * DEGREE);
    const double angle = (excitation.incidence + excitation.takeOff) * DEGREE;

    std::vector<TLine> lines;
    std::vector<double> fractions;
    for (const auto& [element, fraction] : sample) {
        for (const TLine& line : LinesOf(element)) {
            lines.push_back(line);
            fractions.push_back(fraction * line.share);
        }
    }
    const size_t count = lines.size();
    // What each line is excited by radiation of an energy, for each unit of it that is absorbed per mass.
    const auto excite = [&](double energy) {
        std::vector<double> result(count);
        for (size_t i = 0; i < count; ++i) {
            const bool isSameShell =
                i > 0 && lines[i].element == lines[i - 1].element && lines[i].shellLine == lines[i - 1].shellLine;
            result[i] = isSameShell
                            ? result[i - 1] / fractions[i - 1] * fractions[i]
                            : fractions[i] * CS_FluorLine_Kissel(lines[i].element, lines[i].shellLine, energy, nullptr);
        }
        return result;
    };
    std::vector<double> attenuation(count);
    for (size_t i = 0; i < count; ++i)
        attenuation[i] = Attenuation(sample, lines[i].energy);
    // How line j excites line i, and the part of the path that depends on these two alone.
    std::vector<std::vector<double>> mutual(count);
    std::vector<std::vector<double>> outward(count, std::vector<double>(count));
    for (size_t j = 0; j < count; ++j) {
        mutual[j] = excite(lines[j].energy);
        for (size_t i = 0; i < count; ++i) {
            mutual[j][i] /= 2;
            outward[j][i] = mutual[j][i] * std::log1p(attenuation[i] / out / attenuation[j]) / (attenuation[i] / out);
        }
    }

    std::vector<double> rates(count);
    std::vector<TPhotons> result;
    for (const TPhotons& photons : PrimaryBeam(excitation)) {
        const double incoming = Attenuation(sample, photons.energy) / in;
        const std::vector<double> direct = excite(photons.energy);
        std::vector<double> excited = direct;
        for (size_t j = 0; j < count; ++j) {
            if (direct[j] <= 0)
                continue;
            const double inward = std::log1p(incoming / attenuation[j]) / incoming;
            for (size_t i = 0; i < count; ++i)
                excited[i] += direct[j] * (mutual[j][i] * inward + outward[j][i]);
        }
        for (size_t i = 0; i < count; ++i)
            rates[i] += photons.rate * excited[i] / (incoming + attenuation[i] / out);

        for (const bool isCompton : {false, true}) {
            const double energy = isCompton ? ComptonEnergy(photons.energy, angle, nullptr) : photons.energy;
            double scattered = 0;
            for (const auto& [element, fraction] : sample)
                scattered += fraction * (isCompton ? DCS_Compt : DCS_Rayl)(element, photons.energy, angle, nullptr);
            result.push_back({energy, 4 * std::numbers::pi * photons.rate * scattered /
                                          (incoming + Attenuation(sample, energy) / out)});
        }
    }
    for (size_t i = 0; i < count; ++i)
        result.push_back({lines[i].energy, rates[i]});
    return result;
}

// Adds a peak as wide as a silicon detector makes it: the noise of its electronics, 94 eV wide, and the statistics of
// the charge, for which each pair takes 3.65 eV, with a Fano factor of 0.115.
static void AddPeak(std::array<double, CHANNELS>& spectrum, double energy, double area) {
    constexpr double NOISE = 0.094 / 2.35482;
    constexpr double CHARGE = 0.115 * 0.00365;
    const double sigma = std::sqrt(NOISE * NOISE + CHARGE * std::max(energy, 0.0));
    const auto channelOf = [](double value) { return (value - KEV_AT_CHANNEL_0) / KEV_PER_CHANNEL; };
    const int first = std::max(0, static_cast<int>(channelOf(energy - 5 * sigma)));
    const int last = std::min(CHANNELS - 1, static_cast<int>(channelOf(energy + 5 * sigma)));
    for (int channel = first; channel <= last; ++channel) {
        const double distance = (KEV_AT_CHANNEL_0 + KEV_PER_CHANNEL * channel - energy) / sigma;
        spectrum[channel] += area * KEV_PER_CHANNEL / sigma * std::exp(-distance * distance / 2) / 2.50663;
    }
}

std::array<double, CHANNELS> ModelSpectrum(const TExcitation& excitation, const TComposition& sample) {
    constexpr int SILICON = 14;
    constexpr TLayer WINDOW{4, 25};
    constexpr double CRYSTAL = 500e-4; // cm
    constexpr double ESCAPE_ENERGY = 1.74;

    const double crystalMass = ElementDensity(SILICON, nullptr) * CRYSTAL;
    const double edge = EdgeEnergy(SILICON, K_SHELL, nullptr);
    const double jump = JumpFactor(SILICON, K_SHELL, nullptr);
    const double siliconShare = FluorYield(SILICON, K_SHELL, nullptr) * (jump - 1) / jump / 2;
    const double siliconAttenuation = CS_Total_Kissel(SILICON, ESCAPE_ENERGY, nullptr);

    std::array<double, CHANNELS> spectrum{};
    for (const TPhotons& photons : Emission(excitation, sample)) {
        if (photons.energy < LOWEST)
            continue;
        // What the crystal only scatters gives no full pulse.
        const double absorbed = -std::expm1(-crystalMass * CS_Photo_Total(SILICON, photons.energy, nullptr));
        const double seen = GEOMETRY * photons.rate * Transmission(WINDOW, photons.energy) * absorbed;
        // Silicon's own radiation escapes from the crystal's face and takes its energy along.
        double escaping = 0;
        if (photons.energy > edge) {
            const double ratio = siliconAttenuation / CS_Total_Kissel(SILICON, photons.energy, nullptr);
            escaping = siliconShare * (1 - ratio * std::log1p(1 / ratio));
        }
        AddPeak(spectrum, photons.energy, seen * (1 - escaping));
        if (escaping > 0)
            AddPeak(spectrum, photons.energy - ESCAPE_ENERGY, seen * escaping);
    }
    // Some charge gets lost on its way: a low shelf below every peak.
    double shelf = 0;
    for (int channel = CHANNELS - 1; channel > 0; --channel) {
        const double lost = spectrum[channel] * 0.01;
        shelf += lost / channel;
        spectrum[channel] += shelf - lost;
    }
    return spectrum;
}

} // namespace simulator
