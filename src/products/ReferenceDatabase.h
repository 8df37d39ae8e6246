#pragma once

#include "xraydata/LineLimits.h"
#include "xraydata/XRayDatabase.h"

#include <filesystem>
#include <optional>
#include <string>

// The reference database that the program has open: the physical data behind every analysis of the active product.
class CReferenceDatabase {
  public:
    // On failure the former one stays open, unless it is the same file. The separation energy (keV) is that between the
    // two passes of a dual measurement.
    TStatus Open(const std::filesystem::path& path, double separationEnergy);
    void Close();
    CWyvDatabase* Get() { return m_database ? &*m_database : nullptr; } // null when none is open
    std::filesystem::path GetPath() const;                              // empty then

    TStatus SetSeparationEnergy(double separationEnergy);
    const TLineLimits& GetLineLimits() const { return m_lineLimits; }
    // Kept as long as the file does not change. The error is a text for the user.
    TResult<const TReferenceData*> GetXrayData();

    // How an element is called where results are shown: by its symbol or its name.
    std::string GetElementLabel(int32_t number, bool bySymbol);
    // The compound that results name in place of the element, else its symbol.
    std::string GetElementAssocPrint(int32_t number);

  private:
    std::optional<CWyvDatabase> m_database;
    TLineLimits m_lineLimits;
    std::optional<TReferenceData> m_data;
    std::filesystem::file_time_type m_dataTime; // of the file when the data were loaded
};
