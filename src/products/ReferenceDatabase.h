#pragma once

#include "spectrum/EnergyScale.h"
#include "xraydata/LineLimits.h"
#include "xraydata/XRayDatabase.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

// The reference database that the program has open: the physical data behind every analysis of the active product.
class CReferenceDatabase {
  public:
    // On failure the former one stays open, unless it is the same file. The separation energy (keV) is that between the
    // two passes of a dual measurement.
    TStatus Open(const std::filesystem::path& path, double separationEnergy);
    void Close();
    const CWyvDatabase* Get() const { return m_database ? &*m_database : nullptr; } // null when none is open
    std::filesystem::path GetPath() const;                                          // empty then

    // The only way to change the data. What was computed with them is discarded first; null when that was refused, or
    // when no database is open.
    CWyvDatabase* GetToChange();
    // `discard` gives false when the data must stay as they are.
    void SetDiscard(std::function<bool()> discard) { m_discard = std::move(discard); }

    // The original, when the database was converted from that of a former version and this is the first time that it is
    // opened.
    const std::optional<std::filesystem::path>& GetFormer() const { return m_former; }

    TStatus SetSeparationEnergy(double separationEnergy);
    const TLineLimits& GetLineLimits() const { return m_lineLimits; }
    // The data are loaded once and shared, and loaded again when the file has changed. The error is a text for the
    // user.
    TResult<std::shared_ptr<const TReferenceData>> GetXrayData();

    // A window around the analytical line of an element that reaches one peak width to each side. Energies are in keV.
    std::pair<double, double> GetDefaultIntensityWindow(int32_t number, const TDoubleTriple& width);

    // How an element is called where results are shown: by its symbol or its name.
    std::string GetElementLabel(int32_t number, bool bySymbol);
    // The compound that results name in place of the element, else its symbol.
    std::string GetElementAssocPrint(int32_t number);

  private:
    template<class TRecord>
    std::optional<TRecord> Find(std::string_view condition, const std::vector<TSqlValue>& values) {
        return m_database ? FindRecord<TRecord>(*m_database, condition, values) : std::nullopt;
    }

    std::optional<CWyvDatabase> m_database;
    std::function<bool()> m_discard;
    std::optional<std::filesystem::path> m_former;
    TLineLimits m_lineLimits;
    std::shared_ptr<const TReferenceData> m_data;
    std::filesystem::file_time_type m_dataTime; // of the file when the data were loaded,
    int m_dataChanges = 0;                      // and how much this program had changed: times are too coarse for that
};
