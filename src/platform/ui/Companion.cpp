#include "platform/ui/Companion.h"

#include <QEvent>

CCompanion::CCompanion(QWidget& companion, const std::vector<QWidget*>& controls)
    : QObject(&companion), m_companion(companion), m_controls(controls.begin(), controls.end()) {
    for (QWidget* control : controls)
        Watch(*control);
    Follow();
}

void CCompanion::Replace(const QWidget& control, QWidget& other) {
    for (QPointer<QWidget>& known : m_controls)
        if (known == &control) {
            known = &other;
            Watch(other);
        }
}

// Containers around the control hide and disable it too. While one is disabled, the control reports no change.
void CCompanion::Watch(QWidget& control) {
    for (QWidget* widget = &control; widget; widget = widget->parentWidget()) {
        widget->installEventFilter(this);
        if (widget == m_companion.parentWidget())
            break;
    }
}

void CCompanion::Follow() {
    bool shown = false;
    bool enabled = false;
    for (const QWidget* control : m_controls) {
        if (!control)
            continue;
        shown |= control->isVisibleTo(m_companion.parentWidget());
        enabled |= control->isEnabledTo(m_companion.parentWidget());
    }
    m_companion.setVisible(shown);
    m_companion.setEnabled(enabled);
}

bool CCompanion::eventFilter(QObject*, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::ShowToParent || type == QEvent::HideToParent || type == QEvent::EnabledChange)
        Follow();
    return false;
}
