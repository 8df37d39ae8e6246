#pragma once

#include "reports/ReportData.h"
#include "reports/TemplateEngine.h"

#include <functional>

// The vocabulary of report templates; the help page "report-template" describes it for users. A keyword that is unknown
// or finds no data gives the empty text. Numbers get the decimal sign of the user's region.
class CReportKeywords : public CTemplateValues {
  public:
    // Looks for the camera's picture of the sample, perhaps in files. Asked only when the template has a place for it.
    using TFindSnapshot = std::function<CImageData()>;

    // All but the function, which may be null, must outlive the object.
    CReportKeywords(const TServices& services, const TReportData& data, const TExarResult& result,
                    TFindSnapshot findSnapshot);

    std::vector<TTemplateTable> Tables() const override;
    TTemplateReplacement ResolveTemplateKeyword(const TTemplateKeyword& keyword,
                                                std::optional<size_t> row) const override;

  private:
    struct TRequest {
        std::string name; // in lower case
        std::string_view argument;
        std::optional<size_t> row;
    };
    // None: the keyword belongs to another group, or there are no data for it.
    using TAnswer = std::optional<TTemplateReplacement>;

    TAnswer ResolveElement(const TRequest& request) const;
    TAnswer ResolveIndividual(const TRequest& request) const;
    TAnswer ResolveCompliance(const TRequest& request) const;
    TAnswer ResolveUserField(const TRequest& request) const;
    TAnswer ResolveReport(const TRequest& request) const;
    TAnswer ResolveInstrument(const TRequest& request) const;
    TAnswer ResolveSurroundings(const TRequest& request) const;
    TAnswer ResolveAcquisition(const TRequest& request) const;
    TAnswer ResolveSnapshot(const TRequest& request) const;
    TAnswer ResolveSpectrum(const TRequest& request) const;
    TAnswer ResolveFormula(const TRequest& request) const;

    std::string Numeric(std::string_view text) const;

    const TServices& m_services;
    const TReportData& m_data;
    const TExarResult& m_result;
    TFindSnapshot m_findSnapshot;
    std::string m_decimalSymbol;
};
