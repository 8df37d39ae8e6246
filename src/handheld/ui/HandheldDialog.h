#pragma once

#include "handheld/HandheldConnection.h"
#include "platform/Questions.h"
#include "platform/ui/Dialog.h"

#include <QTimer>

// A dialog with a box of the handheld's modes and a button that reads them anew. It does so by itself just after it has
// appeared. No connection is held between the user's actions.
class CHandheldDialog : public CDialog {
  protected:
    struct TModeRow {
        std::string name;
        std::string title;
    };

    CHandheldDialog(int id, QWidget* parent, CQuestions& questions);

    bool OnInitDialog() override;
    virtual void OnRefresh() = 0;

    // None when there is no connection; the user has been told then.
    std::optional<CHandheldConnection> Connect();
    void ShowError(int control, const TError& error);
    // The only mode is chosen, or else the preferred one.
    void FillModeCombo(const std::vector<TModeRow>& modes, std::string_view preferred);

    CQuestions& m_questions;

  private:
    QTimer m_firstRefresh;
};
