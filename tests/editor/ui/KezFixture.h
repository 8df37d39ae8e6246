#pragma once

#include "editor/EditorFixture.h"
#include "support/TestApplication.h"
#include "support/Windows.h"

#include "editor/ui/AlloyEditorDialog.h"
#include "editor/ui/KezApp.h"
#include "editor/ui/KezView.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QTest>
#include <QTimer>

namespace Kez {

// The whole editor with its windows, in extended mode, driven as its user does.
class CKezTest : public CDatabasesTest {
  protected:
    CKezTest() {
        EXPECT_TRUE(m_application.Settings().SetInt("Settings", "Kez Rights", 1));
        Start();
    }

    void Start(const std::filesystem::path& database = {}) {
        m_kez.reset();
        m_kez.emplace(database);
        m_kez->MainFrame().show();
        m_view = m_kez->MainFrame().findChild<CKezView*>();
        m_editor = m_kez->MainFrame().findChild<CAlloyEditorDialog*>();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&m_kez->MainFrame()));
    }

    CMainFrame& Frame() { return m_kez->MainFrame(); }
    CScriptedQuestions& Questions() { return m_application.Questions(); }
    bool Open(const std::filesystem::path& file) { return m_kez->Documents().OpenDocument(file); }
    COpenAlloysDb* Db() { return static_cast<CKezDoc*>(m_kez->Documents().ActiveDocument())->Db(); }

    // A key for whatever has the focus.
    static void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) {
        Application().MainWindow()->Commands().Update(); // as between two keys of a user
        QTest::keyClick(Focus(), key, modifiers);
        QApplication::processEvents();
    }
    static void Type(std::string_view text) {
        for (const char c : text)
            c == '\n' ? QTest::keyClick(Focus(), Qt::Key_Return) : QTest::keyClick(Focus(), c);
    }
    // Without a screen nobody gives it to the window in front.
    static QWidget* Focus() {
        QApplication::setActiveWindow(Application().FrontWindow());
        return QApplication::focusWidget();
    }

    // What the user does in the next dialog.
    template<class TDialog>
    static void Expect(std::function<void(TDialog&)> work) {
        QTimer::singleShot(0, qApp, [work = std::move(work)] {
            auto* dialog = qobject_cast<TDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            work(*dialog);
            if (dialog == QApplication::activeModalWidget()) {
                ADD_FAILURE() << "still open: " << dialog->windowTitle().toStdString();
                dialog->reject();
            }
        });
    }

    // In the file dialog that comes next.
    static void Choose(const std::filesystem::path& file) {
        Expect<QFileDialog>([file](QFileDialog& dialog) {
            dialog.findChild<QLineEdit*>()->setText(QString::fromStdString(file.string()));
            QTest::keyClick(dialog.findChild<QLineEdit*>(), Qt::Key_Return);
        });
    }

    void Select(const char* name) {
        std::vector<int> items;
        for (int item = 0; item < m_view->model()->rowCount(); item++)
            if (Text(item) == name)
                items.push_back(item);
        m_view->setFocus();
        m_view->SelectItems(items);
        QApplication::processEvents();
    }
    std::string Text(int item, int column = 0) const {
        return m_view->model()->index(item, column).data().toString().toStdString();
    }
    std::string Selected() const {
        std::string names;
        for (const int item : m_view->GetSelectedItems())
            names += Text(item) + " ";
        return names;
    }

    CTestApplication m_application{KezGetResourceInstance()};
    std::optional<CKezApp> m_kez;
    CKezView* m_view = nullptr;
    CAlloyEditorDialog* m_editor = nullptr;
};

} // namespace Kez
