#pragma once

#include "options/ProductOptions.h"
#include "options/ui/SAPrefsDialog.h"

class CHotEdit;
class QTimer;
class QTreeWidgetItem;

// The pages of a product, in the order of the dialog. Each has its own source file.

// Shows the product's own instrument profile. The maker's mode can give it another one.
class CProfilePropertyPage : public CSAPrefsSubDlg {
  public:
    CProfilePropertyPage(CSAPrefsDialog& dialog, CProductOptions& options);

  private:
    void ShowProfile();
    void LoadProfile();

    CProductOptions& m_options;
};

class CXRayPropertyPage : public CSAPrefsSubDlg {
  public:
    CXRayPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options);

    void Activate() override;
    bool Confirm() override;

  protected:
    void DoDataExchange(CDataExchange& exchange) override;

  private:
    void ExchangeTube(CDataExchange& exchange, ECondition condition);
    void ExchangePosition(CDataExchange& exchange, int id, int32_t& position);
    void FillChoices();
    void RefreshFromProfile();
    void PointAtCorrection();
    void Couple(int chosen, int partner);
    void SetDefaults();
    void UpdateControls();

    CProductOptions& m_options;
};

// When a measurement ends; nothing of a circuit board.
class CBoardPropertyPage : public CSAPrefsSubDlg {
  public:
    CBoardPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options);

  protected:
    void DoDataExchange(CDataExchange& exchange) override;

  private:
    void ExchangeBoard(bool save);
    void SetDefaults();
    void UpdateControls();

    CProductOptions& m_options;
};

// Background, escape and sum peaks; the search for peaks has no page.
class CPeakSearchPropertyPage : public CSAPrefsSubDlg {
  public:
    CPeakSearchPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options);

    bool Confirm() override;

  protected:
    void DoDataExchange(CDataExchange& exchange) override;

  private:
    void ConnectCondition(ECondition condition);
    void LoadBackground(ECondition condition);
    void SetDefaults();
    void UpdateControls();

    CProductOptions& m_options;
};

// The advanced settings in a property grid. What is typed into a row stays a text until OK.
class CAdvPeakSearchLvPropertyPage : public CSAPrefsSubDlg {
  public:
    CAdvPeakSearchLvPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options);

    bool Confirm() override;

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    void FillGrid();
    void PassOnAdjustCalibration();
    void ShowValue(int id);
    void ActivateRow(QTreeWidgetItem* row);
    void EditRecord(TPropertyItem& item);

    CProductOptions& m_options;
    QTreeWidget& m_grid;
    CHotEdit& m_editor;
    bool m_hasScrolled = false;
};

// Which alloys databases a result is compared with.
class CWyvAlloyRecognizerOptionsPage : public CSAPrefsSubDlg {
  public:
    CWyvAlloyRecognizerOptionsPage(CSAPrefsDialog& dialog, TAlloyRecognitionSettings& settings, AlloyDbList& databases);

    void Activate() override;

  protected:
    void DoDataExchange(CDataExchange& exchange) override;
    bool event(QEvent* event) override;

  private:
    bool AreCountsKnown() const;
    void ShowCounts();
    void EditSelected();
    void UpdateControls();

    TAlloyRecognitionSettings& m_settings;
    AlloyDbList& m_databases;
    QTreeWidget& m_list;
    QTimer& m_countTimer;
};
