#pragma once

#include "platform/ui/Dialog.h"
#include "platform/ui/QtText.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QGroupBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPointer>
#include <QTest>
#include <gtest/gtest.h>

#include <deque>

// What users do in windows, and what they see.

// Shows the window if it is not shown. When the environment variable WYV_PICTURES names a folder, draws it there as
// NAME.png. TestProcess.h says how to choose palette, font and scale.
inline void SavePicture(QWidget& window, std::string_view name) {
    if (!window.isVisible())
        window.show();
    for (int depth = 0; depth < 8; ++depth) // a layout that has changed tells the one around it by an event
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    const QString folder = qEnvironmentVariable("WYV_PICTURES");
    if (folder.isEmpty())
        return;
    QDir().mkpath(folder);
    EXPECT_TRUE(window.grab().save(QDir(folder).filePath(QtText(name) + QStringLiteral(".png")))) << name;
}

// Null, and the test fails, when the user could not reach such a control.
template<class T = QWidget>
T* ReachableControl(const CDialog& dialog, int id) {
    T* control = dialog.Control<T>(id);
    const bool isReachable = control && control->isEnabled() && control->isVisibleTo(&dialog);
    EXPECT_TRUE(isReachable) << "Control " << id << " of dialog " << dialog.Id()
                             << " is missing, of another kind, disabled or hidden.";
    return isReachable ? control : nullptr;
}

// A button, check box, radio button or the check box of a group.
inline void Click(const CDialog& dialog, int id) {
    if (auto* group = dialog.Control<QGroupBox>(id); group && ReachableControl(dialog, id))
        QTest::keyClick(group, Qt::Key_Space);
    else if (auto* button = ReachableControl<QAbstractButton>(dialog, id))
        button->click();
}

// Replaces the text of a field or of an editable combo box; handlers of OnChange run once.
inline void Type(const CDialog& dialog, int id, std::string_view text) {
    QWidget* control = ReachableControl(dialog, id);
    if (auto* box = qobject_cast<QComboBox*>(control))
        control = box->lineEdit();
    if (auto* field = qobject_cast<QLineEdit*>(control); field && !field->isReadOnly()) {
        field->selectAll();
        field->insert(QtText(text));
    } else if (auto* lines = qobject_cast<QPlainTextEdit*>(control); lines && !lines->isReadOnly()) {
        lines->selectAll();
        lines->insertPlainText(QtText(text));
    } else {
        ADD_FAILURE() << "Nothing can be typed into control " << id;
    }
}

// A row of a combo box.
inline void Choose(const CDialog& dialog, int id, int row) {
    if (auto* box = ReachableControl<QComboBox>(dialog, id)) {
        EXPECT_LT(row, box->count());
        box->setCurrentIndex(row);
        Q_EMIT box->activated(row);
    }
}

// Answers the modal dialogs that the code under test opens, in the order given:
//
//     CDialogScript script;
//     script.Expect(IDD_PEAK, [](CDialog& dialog) { Type(dialog, IDC_PEAK_ENERGY, "6.4"); Click(dialog, IDOK); });
//     commands.RunCommand(ID_PEAK_ENERGY);
//
// The test fails, but never hangs, when a dialog is unexpected, is still open after its step, or does not come.
class CDialogScript : public QObject {
  public:
    CDialogScript() { qApp->installEventFilter(this); }
    ~CDialogScript() override { EXPECT_EQ(m_steps.size(), 0u) << "Dialogs that were expected have not come."; }

    // `T` may be the dialog's own class.
    template<class T = CDialog>
    CDialogScript& Expect(int id, std::type_identity_t<std::function<void(T&)>> step) {
        m_steps.push_back({[id](QDialog& dialog) { return dynamic_cast<T*>(&dialog) && IdOf(dialog) == id; },
                           [step](QDialog& dialog) { step(static_cast<T&>(dialog)); }});
        return *this;
    }
    // The user only presses a button.
    CDialogScript& Expect(int id, int button) {
        return Expect(id, [button](CDialog& dialog) { Click(dialog, button); });
    }
    // A dialog of Qt, by its class: Expect<QFileDialog>(…).
    template<class T>
    CDialogScript& Expect(std::function<void(T&)> step) {
        m_steps.push_back({[](QDialog& dialog) { return dynamic_cast<T*>(&dialog) != nullptr; },
                           [step](QDialog& dialog) { step(static_cast<T&>(dialog)); }});
        return *this;
    }
    // The dialog of the last step stays open after it, and ends by itself.
    CDialogScript& EndsByItself() {
        m_steps.back().endsByItself = true;
        return *this;
    }
    // The dialogs with this number may come at any time, and are left alone: windows that only show a wait.
    CDialogScript& Ignore(int id) {
        m_ignored.push_back(id);
        return *this;
    }

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        auto* dialog = event->type() == QEvent::Show ? qobject_cast<QDialog*>(watched) : nullptr;
        if (dialog && dialog->isWindow() && dialog->isModal() && !event->spontaneous() &&
            std::find(m_ignored.begin(), m_ignored.end(), IdOf(*dialog)) == m_ignored.end())
            QMetaObject::invokeMethod(
                this, [this, shown = QPointer(dialog)] { Answer(shown); }, Qt::QueuedConnection);
        return false;
    }

  private:
    struct TStep {
        std::function<bool(QDialog&)> fits;
        std::function<void(QDialog&)> run;
        bool endsByItself = false;
    };

    static int IdOf(const QDialog& dialog) {
        const auto* own = qobject_cast<const CDialog*>(&dialog);
        return own ? own->Id() : 0;
    }

    void Answer(QPointer<QDialog> dialog) {
        if (!dialog || !dialog->isVisible())
            return;
        if (m_steps.empty() || !m_steps.front().fits(*dialog)) {
            ADD_FAILURE() << "Nobody expected dialog " << IdOf(*dialog) << ": " << dialog->windowTitle().toStdString();
            return dialog->done(IDCANCEL);
        }
        const TStep step = std::move(m_steps.front());
        m_steps.pop_front();
        step.run(*dialog);
        if (dialog && dialog->isVisible() && !step.endsByItself) {
            ADD_FAILURE() << "Dialog " << IdOf(*dialog) << " is still open after its step.";
            dialog->done(IDCANCEL);
        }
    }

    std::deque<TStep> m_steps;
    std::vector<int> m_ignored;
};
