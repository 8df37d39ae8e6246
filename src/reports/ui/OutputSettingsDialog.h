#pragma once

#include "platform/ui/Dialog.h"
#include "results/OutputSettings.h"
#include "services/Services.h"

// What of a result the reports of a product show. Limits are shown in `unit`, and OK gives them back in it.
class CReportOutputSettingsDialog : public CDialog {
  public:
    CReportOutputSettingsDialog(QWidget* parent, const TServices& services, std::string_view productName,
                                std::string_view unit, TReportOutputSettings& settings);

  protected:
    void DoDataExchange(CDataExchange& exchange) override;
    void OnOK() override;

  private:
    void EditElementLimits();

    TServices m_services;
    TReportOutputSettings& m_settings;
    TReportOutputSettings m_edited;
    std::string m_limitCaption;
};

// Asks for the right to change products first. False leaves the settings as they were.
bool ShowReportOutputSettings(QWidget* parent, const TServices& services, std::string_view productName,
                              std::string_view unit, TReportOutputSettings& settings);
