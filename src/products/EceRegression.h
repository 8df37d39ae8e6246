#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// The empirical model of an analytical method: each analyte's concentration is a polynomial of degree two in what was
// measured of the elements. Energies are in keV.

// What goes into the polynomials.
enum class EEceInput : int32_t {
    None,
    Intensities,
    FpaOutput, // concentrations of the quantification by fundamental parameters
};

// Where the intensity of an analyte comes from.
enum class EEceIntensityKind : int32_t {
    None,
    Model,     // the line as the quantification fitted it
    Window,    // the counts between two energies
    NetWindow, // the same without background
};

// What the intensity is divided by.
enum class EEceNormalization : int32_t { None, LiveTime, Window, NetWindow, BgWindow };

// One term: Coeff x InputA x InputB. An input is an element's atomic number, or 0 for the constant 1.
struct TEceCell {
    int32_t InputA = 0;
    int32_t InputB = 0;
    double Coeff = 0;
    bool operator==(const TEceCell&) const = default;
};

struct TEceAnalyte {
    int32_t AtomicNumber = 0; // LIGHT_BALANCE: the balance of the quantification
    // With FpaOutput the intensity and its normalisation play no part.
    EEceIntensityKind IntensityFrom = EEceIntensityKind::None;
    double IntensityMinEnergy = 0;
    double IntensityMaxEnergy = 0;
    EEceNormalization NormalizeBy = EEceNormalization::None;
    double NormalizeMinEnergy = 0;
    double NormalizeMaxEnergy = 0;
    std::vector<TEceCell> Cells;
    bool operator==(const TEceAnalyte&) const = default;
};

struct TEceRegression {
    EEceInput Input = EEceInput::None;
    double NormalizeTo = 0; // total of the concentrations; 0: as they come
    std::string Unit;       // of the concentrations
    std::vector<TEceAnalyte> Analytes;
    bool operator==(const TEceRegression&) const = default;

    bool UsesFpaOutput() const { return Input == EEceInput::FpaOutput; }
};

// Whether the kind counts between two energies.
bool IntensityKindUsesWindow(EEceIntensityKind kind);
bool EceNormUsesEnergyWindow(EEceNormalization kind);

// Names as they are stored, read without regard to case. An unknown name gives None; no name at all means LiveTime.
const char* EceInputText(EEceInput input);
EEceInput EceInputFromText(std::string_view text);
const char* EceIntensityKindText(EEceIntensityKind kind);
EEceIntensityKind EceIntensityKindFromText(std::string_view text);
const char* EceNormalizationText(EEceNormalization kind);
EEceNormalization EceNormalizationFromText(std::string_view text);

// The name of a term: "(Fe, 1)", "(Fe,Cu)".
std::string FormatEceCellName(int32_t inputA, int32_t inputB);
std::optional<std::pair<int32_t, int32_t>> ParseEceCellName(std::string_view text);

// Null when there is none.
const TEceCell* FindEceCell(std::span<const TEceCell> cells, int32_t inputA, int32_t inputB);
