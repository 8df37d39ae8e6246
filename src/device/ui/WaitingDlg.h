#pragma once

#include "device/ModalWait.h"

#include <QObject>
#include <QPointer>

class QEventLoop;
class QWidget;

// The modal wait of the running program. It shows nothing. Keys, clicks and the window manager's requests to close are
// dropped, not kept for later, so that a double click on Stop cannot become a click on Start. Only a dialog that opens
// during the wait, like a message about the instrument, takes input.
class CWaitingDlg final : public QObject, public CModalWait {
  public:
    void Run() override;
    void End() override;
    bool IsRunning() const { return m_loop != nullptr; }

  private:
    bool eventFilter(QObject* receiver, QEvent* event) override;

    QEventLoop* m_loop = nullptr; // of the wait that has not been ended
    QPointer<QWidget> m_formerModal;
};
