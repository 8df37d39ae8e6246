#pragma once

#include "platform/ui/Dialog.h"
#include "regression/MethodEditor.h"

class CAccuracyControl;
class CAnnouncingComboBox;
class CTermGridCtrl;

// The window over a CMethodEditor. Each handler tells the editor what the user has done, and Refresh shows all anew.
class CRegressionMethodDlg : public CDialog {
  public:
    CRegressionMethodDlg(QWidget* parent, const TServices& services, CMethodSolver& solver, bool isNew);
    ~CRegressionMethodDlg() override;

    bool WasMethodSwitched() const { return m_editor.WasMethodSwitched(); }

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

  private:
    struct TField {
        EMethodField field;
        int control;
    };
    static const std::array<TField, 6> FIELDS;

    template<class TKind>
    void ConnectChoice(int id, std::initializer_list<std::pair<int, TKind>> texts, void (CMethodEditor::*set)(TKind));
    void ConnectCheck(int id, void (CMethodEditor::*set)(bool));
    void ConnectSettings();
    void ConnectFields();
    void ConnectMethod();
    void ConnectPlot(CAccuracyControl& plot);

    void OnFocusLeft(const QWidget* left, const QWidget* entered);
    bool Report(const std::optional<TFieldError>& error);
    bool RenameMethod();
    bool CommitTypedTexts();
    void OnElementChosen(int list, const std::vector<TElementIndex>& elements);
    void OnMethodChosen(int row);
    void OnSolve();
    void OnBrowse();
    void OnPeriodicTable();
    void OnAccuracyDialog();
    void ToggleLayout();
    void Close(int result);

    // RegressionMethodDlgDisplay.cpp
    void FillMethodCombo();
    void FillDatabaseCombo();
    void FillElementLists();
    void Refill();
    void Refresh();
    void ShowSelection();
    void ShowSettings();
    void UpdateControlStates();
    void ShowFit();
    void RefreshTermGrid();
    void ShowLayout();

    TServices m_services;
    CMethodEditor m_editor;
    CAnnouncingComboBox* m_methods;
    CAnnouncingComboBox* m_databases;
    CAccuracyControl* m_plot;
    CTermGridCtrl* m_grid;
    QMetaObject::Connection m_focusWatch;
    bool m_isReturningFocus = false;

    TPerElement<std::string> m_names;          // of the product's elements, from the open database
    std::map<int, std::string> m_labelFormats; // of the controls that name the selected element
    std::optional<std::string> m_typedName;    // of the method, until it is taken or refused
    bool m_showCoefficients = false;
};
