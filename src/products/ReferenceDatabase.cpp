#include "products/ReferenceDatabase.h"

#include "platform/Resources.h"
#include "xraydata/FormerDatabase.h"
#include "xraydata/Ids.h"
#include "xraydata/Symbols.h"

#include <sqlite3.h>

TStatus CReferenceDatabase::Open(const std::filesystem::path& path, double separationEnergy) {
    // An open database is locked even against this program, so it must be closed before it is opened again.
    if (m_database && SamePath(m_database->Path(), path))
        Close();
    TResult<CWyvDatabase> opened = CWyvDatabase::Open(path);
    if (!opened)
        return opened.Error();
    TResult<TLineLimits> limits = FindLineLimits(*opened, separationEnergy);
    if (!limits)
        return limits.Error();
    Close();
    m_former = TakeFormerDatabase(*opened);
    m_database.emplace(std::move(*opened));
    m_lineLimits = *limits;
    return {};
}

TStatus CReferenceDatabase::SetSeparationEnergy(double separationEnergy) {
    if (!m_database || m_lineLimits.SeparationEnergy == separationEnergy)
        return {};
    TResult<TLineLimits> limits = FindLineLimits(*m_database, separationEnergy);
    if (!limits)
        return limits.Error();
    m_lineLimits = *limits;
    return {};
}

void CReferenceDatabase::Close() {
    m_data.reset();
    m_lineLimits = {};
    m_database.reset();
}

std::filesystem::path CReferenceDatabase::GetPath() const {
    return m_database ? m_database->Path() : std::filesystem::path();
}

CWyvDatabase* CReferenceDatabase::GetToChange() {
    return m_database && (!m_discard || m_discard()) ? &*m_database : nullptr;
}

TResult<std::shared_ptr<const TReferenceData>> CReferenceDatabase::GetXrayData() {
    const auto error = [this](const std::string& reason) {
        return MakeError(IDS_XRAY_DATA_NOT_LOADED, GetPath().string(), reason);
    };
    if (!m_database)
        return error(FormatSystemError(ERROR_FILE_MISSING));
    std::error_code noTime;
    const auto time = std::filesystem::last_write_time(GetPath(), noTime);
    const int changes = sqlite3_total_changes(m_database->Handle());
    if (m_data && !noTime && time == m_dataTime && changes == m_dataChanges)
        return m_data;
    m_data.reset();
    TResult<TReferenceData> loaded = LoadXRayDataSets(*m_database);
    if (!loaded)
        return error(loaded.Error().text);
    m_data = std::make_shared<const TReferenceData>(std::move(*loaded));
    m_dataTime = time;
    m_dataChanges = changes;
    return m_data;
}

std::pair<double, double> CReferenceDatabase::GetDefaultIntensityWindow(int32_t number, const TDoubleTriple& width) {
    const char* name = LineName(m_lineLimits.IsKLineElement(number) ? LINE_KA1 : LINE_LA1);
    const auto line = Find<TXrayRecord>("ANumb = ? AND Line = ?", {number, name});
    const double energy = line ? line->Energy : 10;
    const double distance = WidthFromEnergy(energy, width);
    return {energy - distance, energy + distance};
}

std::string CReferenceDatabase::GetElementLabel(int32_t number, bool bySymbol) {
    const auto element = Find<TChemicalProperties>("AtNumb = ?", {number});
    return element ? bySymbol ? element->Symbol : element->Name : ElementSymbol(number);
}

std::string CReferenceDatabase::GetElementAssocPrint(int32_t number) {
    const auto element = Find<TChemicalProperties>("AtNumb = ?", {number});
    if (!element || element->AssocGrossFormula.empty())
        return GetElementLabel(number, true);
    return element->AssocPrint.empty() ? element->AssocGrossFormula : element->AssocPrint;
}
