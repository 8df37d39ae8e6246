#pragma once

#include "editor/HandheldDbs.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/DialogLayout.h"

namespace Kez {

// The choice among several databases of a handheld analyser.
class CHandheldDbDialog : public CDialog {
    Q_OBJECT

  public:
    CHandheldDbDialog(QWidget* parent, const std::vector<THandheldDb>& databases);
    ~CHandheldDbDialog() override;

    int GetChosen() const;

  private:
    CDialogLayout m_layout;
};

} // namespace Kez
