#pragma once

#include "platform/ui/Dialog.h"
#include "reports/RecognizerOutput.h"
#include "services/Services.h"

class QTreeWidget;

// The grades that come near a sample, and how the selected one compares with it.
class CRecognizerOutputDialog : public CDialog {
  public:
    CRecognizerOutputDialog(QWidget* parent, const TServices& services, std::vector<TAlloyMatch> matches);

  private:
    void ShowMatches();
    void ShowElements();

    CRecognizerOutput m_output;
    QTreeWidget& m_matches;
    QTreeWidget& m_elements;
};

void ShowRecognizerOutput(QWidget* parent, const TServices& services, std::vector<TAlloyMatch> matches);
