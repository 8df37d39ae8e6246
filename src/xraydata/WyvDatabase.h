#pragma once

#include "platform/Database.h"
#include "platform/Files.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// The reference database of a product: one SQLite file with the physical data of elements and lines. The program has it
// open, alone, as long as the product is active. Its last-write time tells whether something was changed.
class CWyvDatabase : public CDatabase {
  public:
    // Brings a file of an older form up to date, and converts one of former versions (FormerDatabase.h). The text of a
    // failure says why the file cannot be used: it is in use, damaged, or lacks a table. Nothing is changed then.
    static TResult<CWyvDatabase> Open(const std::filesystem::path& path);

    const std::filesystem::path& Path() const { return m_path; }

  private:
    CFileLock m_lock;
    std::filesystem::path m_path;
};

// How the intensities of an element's lines were made from their probabilities.
enum EIFromP : int32_t {
    I_FROM_P_UNKNOWN = 0,
    I_FROM_P_MAIN_LINE = 1, // "P/PL": against the main line of the series
    I_FROM_P_MODEL = 2,     // "FPA100": as the pure element emits them
};
const char* IFromPName(int32_t code); // "?" for an unknown one
int32_t IFromPCode(std::string_view name);

// An element, as the table "Chemical Properties" holds it. Members are named like their columns.
struct TChemicalProperties {
    static constexpr const char* TABLE = "Chemical Properties";

    int32_t AtNumb = 0; // the key
    std::string Symbol;
    std::string Name;
    float AtWt = 0;    // g/mol
    float Density = 0; // g/cm³; below 0: not known
    std::string Xtal;  // crystal structure
    double ConcentrationCoeff = 0;
    std::string FillOrbital;
    float Melt = 0; // °C; below -300: not known
    float Boil = 0;
    double Stranger = 0;
    std::string OxStates;
    bool Klead = false;            // analysed by its K series, else by L
    std::string AssocPrint;        // the compound that results name in place of the element
    std::string AssocGrossFormula; // its formula
    std::string I_from_P;          // a name of EIFromP
};

// A characteristic line, as the table "XRays" holds it, without the columns that only a data set needs.
struct TXrayRecord {
    static constexpr const char* TABLE = "XRays";

    int32_t Xkey = 0; // the key
    int32_t ANumb = 0;
    std::string Line;
    std::string Edge;
    float Energy = 0;    // keV
    float Intensity = 0; // NewProbability in percent
    double NewProbability = 0;
    double NewIntensityUsual = 0;
    double NewIntensityLight = 0;
    bool Use = false;
    float Effect = 0;
};

// A value for a "?" in a condition.
using TSqlValue = std::variant<int32_t, double, std::string_view>;

// The records of one of these two kinds that fit a condition, like "ANumb = ? AND Line = ?", with a value for each "?".
// Texts are compared without regard to case. Records come in the order of the table, which is that of their keys. They
// are copies: other queries and changes may run meanwhile.
template<class TRecord>
TResult<std::vector<TRecord>> SelectRecords(const CDatabase& database, std::string_view condition,
                                            const std::vector<TSqlValue>& values = {},
                                            std::string_view order = "rowid");

// The first of them. None also when the table cannot be read.
template<class TRecord>
std::optional<TRecord> FindRecord(const CDatabase& database, std::string_view condition,
                                  const std::vector<TSqlValue>& values = {});

// Writes the record over the one with its key; a failure when there is none.
template<class TRecord>
TStatus UpdateRecord(CDatabase& database, TRecord record);

// A new line that takes what the record lacks from the line with the record's key. Gives back the new line's own key.
TResult<int32_t> AddLineCopy(CDatabase& database, TXrayRecord record);
TStatus DeleteLine(CDatabase& database, int32_t key);
