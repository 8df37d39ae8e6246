#pragma once

#include "periodic/LineFields.h"
#include "periodic/ReferenceEditor.h"
#include "platform/ui/Dialog.h"
#include "services/Services.h"

// The editors that the periodic table opens. They change the caller's values and store nothing.

// Energy and probability of a line. It ends with IDOK, with IDCANCEL, with ID_XRAY_LINE_COPY when the values are meant
// for a new line, or with ID_XRAY_LINE_DELETE.
class CXRayLineEditDialog : public CDialog {
  public:
    CXRayLineEditDialog(QWidget* parent, const TServices& services, std::string title, bool mayDelete,
                        std::string copyTitle, TLineValues& values, const TLineValues& original);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;

  private:
    void ShowFields();
    void UpdateRestore();
    void AskToCopy();
    void AskToDelete();

    const TServices& m_services;
    std::string m_title;
    std::string m_copyTitle;
    TLineValues& m_values;
    CLineFields m_fields;
    bool m_isAdding = false;
};

// The compound that stands for an element in results. The editor checks the formula.
class COxideEditDialog : public CDialog {
  public:
    COxideEditDialog(QWidget* parent, CReferenceEditor& editor, int32_t number, std::string& name,
                     std::string& formula);

  protected:
    void OnOK() override;

  private:
    CReferenceEditor& m_editor;
    int32_t m_number;
    std::string& m_name;
    std::string& m_formula;
};

// Whether an element is analysed by its K or its L series.
class CKleadEditDialog : public CDialog {
  public:
    CKleadEditDialog(QWidget* parent, int32_t number, bool& byKSeries, std::span<const TXrayRecord> lines);

  protected:
    void OnOK() override;

  private:
    bool& m_byKSeries;
};
