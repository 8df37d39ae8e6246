#include "reports/ui/ReportCommands.h"

#include "document/Acquirer.h"
#include "document/OpenSpectra.h"
#include "products/ProductSession.h"
#include "products/SettingRecords.h"
#include "reports/ui/LogOptionsDialog.h"
#include "reports/ui/OutputSettingsDialog.h"
#include "reports/ui/StandardsManager.h"
#include "reports/ui/TemplateSelector.h"
#include "reports/ui/UserFieldsDialog.h"
#include "services/CommandIds.h"

CReportCommands::CReportCommands(QWidget& frame, const TReportSources& sources, const COpenSpectra& spectra)
    : m_frame(frame), m_services(sources.services) {
    const auto isIdle = [&spectra] { return !spectra.Acquirer() || spectra.Acquirer()->IsIdle(); };
    const auto ofProduct = [this](auto edit) {
        return [this, edit] {
            if (CProduct* product = m_services.products.Registry().ActiveProduct())
                edit(*product);
        };
    };
    CSpecStandardStore& standards = sources.standards;
    OnCommand(ID_REPORT_OUTPUT_SETTINGS, ofProduct([this](CProduct& product) { EditOutputSettings(product); }), isIdle);
    OnCommand(ID_USER_FIELDS, ofProduct([this](CProduct& product) { EditUserFields(product); }), isIdle);
    OnCommand(ID_REPORT_TEMPLATE,
              ofProduct([this](CProduct& product) { ChooseReportTemplate(&m_frame, m_services, product); }), isIdle);
    OnCommand(
        ID_LOG_OPTIONS, [this] { ShowMeasurementLogOptions(&m_frame, m_services); }, isIdle);
    OnCommand(ID_SPECIFICATION_STANDARDS, ofProduct([this, &standards](CProduct& product) {
                  RunStandardsManager(&m_frame, m_services, standards, product);
              }),
              isIdle);
}

void CReportCommands::EditOutputSettings(CProduct& product) {
    auto settings = ReadSettings<TReportOutputSettings>(product.Settings());
    if (ShowReportOutputSettings(&m_frame, m_services, product.GetName(), product.GetMeasurementUnit(), settings))
        WriteSettings(product.Settings(), settings);
}

void CReportCommands::EditUserFields(CProduct& product) {
    TUserFields definitions = product.Settings().GetUserFields();
    if (ShowUserFieldsDialog(&m_frame, m_services, product.GetName(), definitions))
        product.Settings().SetUserFields(definitions);
}
