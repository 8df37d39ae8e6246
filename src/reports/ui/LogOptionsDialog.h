#pragma once

#include "reports/LogSettings.h"
#include "reports/ui/CheckedOrderList.h"
#include "services/Services.h"

// The settings of the measurement log. OK saves them only if the log can be opened with them.
class CMeasurementLogOptionsDialog : public CDialog {
  public:
    CMeasurementLogOptionsDialog(QWidget* parent, const TServices& services);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;

  private:
    std::filesystem::path Path() const;
    const TLogConcFormat* Format() const;
    CLogColumnSet Columns() const;
    void ShowColumns(const CLogColumnSet& columns);
    void UpdateControls();

    void Browse();
    void View();
    void Empty();
    void ChooseUserFields();

    TServices m_services;
    TMeasurementLogSettings m_settings;
    CCheckedOrderList m_columns;
};

// Which user fields get columns. Chosen names that are not among `all` are dropped.
class CMeasurementLogUserFieldsDialog : public CDialog {
  public:
    CMeasurementLogUserFieldsDialog(QWidget* parent, const TStringList& all, TStringList& chosen);

  protected:
    void OnOK() override;

  private:
    TStringList& m_chosen;
    CCheckedOrderList m_fields;
};

// Asks for the right to change products first. True when the settings were saved.
bool ShowMeasurementLogOptions(QWidget* parent, const TServices& services);
