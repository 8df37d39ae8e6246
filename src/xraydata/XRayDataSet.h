#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Coefficients by the atomic number of the absorbing element, 1 to 92; place 0 is 0.
constexpr int LAST_ABSORBER = 92;
using TAbsorberCoefficients = std::array<double, LAST_ABSORBER + 1>;

// Series, lines and edges are the numbers of Symbols.h, energies keV.

struct TPrimaryBeamSeries {
    int32_t Atomic = 0;
    int32_t Series = 0;
};

struct TPrimaryBeamLine {
    double Energy = 0;
    double Intensity = 0;
    TAbsorberCoefficients mu{};  // attenuation
    TAbsorberCoefficients tau{}; // photoabsorption
};

struct TXRayElement {
    int32_t Atomic = 0;
    int32_t AnalytSeries = 0; // the series by which the element is analysed
    double ConcCoef = 0;
    bool operator==(const TXRayElement&) const = default;
};

struct TCharacterLine {
    bool Used = false;
    int32_t Atomic = 0;
    int32_t Line = 0;
    std::string LineText; // the name of a LINE_OTHER, at most 7 characters; else empty
    int32_t Edge = 0;     // where the vacancy begins
    double Energy = 0;
    double Probability = 0;
    double Intensity = 0;
    double Effect = 0;          // the detector's efficiency at this energy
    double EscapeIntensity = 0; // of the line's escape peak, relative to the line
    TAbsorberCoefficients mu{};

    const char* Name() const;
    void SetName(std::string_view name); // an unknown one makes it a LINE_OTHER
};

struct TAbsorptionEdge {
    int32_t Atomic = 0;
    int32_t Edge = 0;
    double Energy = 0;
    double FluorYield = 0;
    double JumpRatio = 0;
};

struct TEnergyEffect {
    double Energy = 0;
    double Effect = 0; // 0 to 1
};

struct TCosterKronigProbability {
    int32_t Atomic = 0;
    int32_t SrcEdge = 0;
    int32_t DstEdge = 0;
    double Probability = 0;
};

// All physical data of one excitation that a quantification needs. It is filled, sorted once by SortTables, and then
// read: every search relies on that order. What a search returns lives as long as the tables stay as they are.
struct TXRayDataSet {
    double IncidenceAngle = 0; // degrees
    double TakeoffAngle = 0;   // degrees
    std::string Anode;
    double Voltage = 0; // kV
    std::string Filter;
    std::vector<TPrimaryBeamSeries> PrimaryBeamSeries;
    std::vector<TPrimaryBeamLine> PrimaryBeamLines; // on a uniform grid of energies
    std::vector<TXRayElement> Elements;
    std::vector<TCharacterLine> CharacterLines;
    std::vector<TAbsorptionEdge> AbsorptionEdges;
    std::vector<TEnergyEffect> DetectorEffects;  // efficiency
    std::vector<TEnergyEffect> NonEscapeEffects; // share of the photons that leave no escape peak
    std::vector<TCosterKronigProbability> CosterKronigTotalProbabs;

    // By atomic number, then energy or edges; the series of the primary beam keep their order.
    void SortTables();

    // Null when there is none.
    const TXRayElement* FindElement(int32_t number) const;
    TXRayElement* FindElement(int32_t number);
    const TCharacterLine* FindLine(int32_t number, int32_t line) const;
    const TCosterKronigProbability* FindCosterKronigProbab(int32_t number, int32_t from, int32_t to) const;
    int32_t GetAnalyticalSeries(int32_t number) const; // 0 for an element without a row

    // The rows of one element, in ascending energy.
    std::span<const TCharacterLine> GetElementLines(int32_t number) const;
    std::span<TCharacterLine> GetElementLines(int32_t number);
    std::span<const TAbsorptionEdge> GetElementEdges(int32_t number) const;
    std::span<const TCosterKronigProbability> GetCosterKronigProbabs(int32_t number) const;

    // Interpolated, beyond the table continued along its last two rows, and kept within 0 to 1. A table without rows
    // gives 0, one row its value.
    double GetDetectorEffect(double energy) const;
    double GetNonEscapeEffect(double energy) const;
};
