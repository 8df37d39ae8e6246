#pragma once

#include "document/DocumentProperties.h"
#include "platform/ui/Dialog.h"
#include "services/Services.h"

class CWyvDoc;

// Shows how a spectrum was measured, and lets the user edit the description of its sample and its calibration. It works
// on copies, because a measurement may change or close the document meanwhile.
class CComentDlg : public CDialog {
  public:
    CComentDlg(const CWyvDoc& document, QWidget* parent);

    // After OK: gives the document what the user has changed, and nothing else.
    void ApplyTo(CWyvDoc& document) const;

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void showEvent(QShowEvent* event) override;
    void changeEvent(QEvent* event) override;

  private:
    struct TValues {
        std::string sampleName;
        std::string comment;
        TUserFieldValues userFields;
        TSpectrumCalibration calibration;
    };

    void ShowMeasurement(const CWyvDoc& document);
    void ShowSnapshot();
    void ShowCalibration();
    bool ReadCalibration();
    bool ReadUserFields();
    void UpdatePasteButton();

    TServices m_services;
    const TValues m_before;
    TValues m_values;
    TUserFieldValues m_furtherProperties;
    CImageData m_snapshot;
    std::filesystem::path m_snapshotPath;
};

// True when the dialog ended with OK and the document has taken the changes.
bool EditSpectrumProperties(QWidget* parent, CWyvDoc& document);
