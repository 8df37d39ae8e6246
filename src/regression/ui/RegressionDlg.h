#pragma once

#include "platform/Questions.h"
#include "platform/ui/Dialog.h"
#include "regression/ProductEditor.h"

#include <map>

class CHotEdit;
class QTreeWidget;
class QTreeWidgetItem;

// Products, their methods and standard samples, and the certificate of one sample. Every change is made at once, so
// there is nothing to cancel. CProductEditor does the work; after each command the window shows the products anew.
class CRegressionDlg : public CDialog {
  public:
    CRegressionDlg(QWidget* parent, const TServices& services, AlloyDbList& alloys);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override { OnOK(); }
    void changeEvent(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    using TAction = std::function<void()>;
    enum EAnalyteColumn { COLUMN_LABEL, COLUMN_INTENSITY, COLUMN_CONCENTRATION, COLUMN_ERROR, COLUMN_COUNT };

    void DeclareCommands();
    void OnAction(int id, TAction action);
    void FollowSelection(QTreeWidget& list, void (CProductEditor::*select)(const std::string&));
    void MakeEditable(QTreeWidget& list, std::vector<int> columns, std::function<bool(QTreeWidgetItem&)> mayEdit,
                      std::function<bool(int row, int column, const std::string& text)> store);

    // Lists report from within their mouse and focus handling, where no message box may open. So what they report waits
    // for the event loop, or for the next command: first the edit that has ended, then the choice that has ended it.
    void PostWaiting();
    bool RunWaiting(); // false when the edit was refused and is open again
    void Run(const TAction& action);

    void OnNewProduct();
    void EditNewName();
    void OnNewMethod();
    void OnEditMethod();
    void OnAddSamples();
    void OnSetReferenceSample();
    std::vector<std::filesystem::path> ChooseSpectrumFiles(bool several);
    bool TypeConcentration(const QString& text);
    bool IsAnalyte(QTreeWidgetItem& row) const;

    void DeclareHandheldCommands();
    std::optional<TMessageText> ImportHandheldMode();
    void ShowHandheldResult(const TMessageText& message, bool atProduct);

    void Refresh();
    void FillProductList();
    void FillMethodList();
    void FillSampleList();
    void FillAnalyteList();
    void UpdateSettings();
    void UpdateSummary();
    void UpdateControls();
    void UpdatePasteButton();
    void RestoreAnalyteColumnWidths();
    void SaveAnalyteColumnWidths();

    TServices m_services;
    AlloyDbList& m_alloys;
    CProductEditor m_editor;
    QTreeWidget& m_productList;
    QTreeWidget& m_methodList;
    QTreeWidget& m_sampleList;
    QTreeWidget& m_analyteList;
    std::string m_editCaption;

    std::map<const QTreeWidget*, CHotEdit*> m_edits; // children of their lists
    std::function<bool()> m_endedEdit;
    TAction m_choice;
    bool m_isRunning = false;
    bool m_isFilling = false;
};
