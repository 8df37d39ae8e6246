#include "editor/EditorFixture.h"
#include "program/RandomUser.h"
#include "program/SavedFiles.h"

#include "editor/ui/KezApp.h"
#include "platform/ui/Application.h"
#include "platform/ui/Dialog.h"

#include <QApplication>

namespace fs = std::filesystem;

namespace Kez {

namespace {

// Somebody uses the editor of alloys databases at random, as in RandomUseTest.cpp.
class CRandomEditing : public CRandomUser {
  public:
    CRandomEditing(unsigned seed, int steps, fs::path settings)
        : CRandomUser(seed), m_lastStep(steps), m_settings(std::move(settings)) {}

    void Run() {
        Schedule();
        while (!IsOver()) {
            CApplication application(KezGetResourceInstance(), CSettings(m_settings, CSettings::MAIN_ROOT));
            EXPECT_TRUE(application.Settings().SetInt("Settings", "Kez Rights", !m_dice.OneIn(4)));
            m_dice.Step("start");
            m_kez.emplace();
            m_kez->MainFrame().show();
            const fs::path file = m_dice.Pick(UserFiles());
            if (file.extension() == ".db")
                QMetaObject::invokeMethod(
                    &m_kez->MainFrame(), [this, file] { m_kez->Documents().OpenDocument(file); }, Qt::QueuedConnection);
            QApplication::exec();
            m_kez.reset();
        }
        std::printf("seed %d: %d steps, %zu commands, %zu dialogs\n", m_dice.Seed(), m_dice.Steps(), m_commands.size(),
                    m_dialogs.size());
        // Somebody who leaves an alloy unfinished is told so again and again, and sees few dialogs.
        EXPECT_TRUE(HasFailure() || (m_commands.size() > 10 && !m_dialogs.empty()));
    }

  private:
    static bool HasFailure() { return testing::Test::HasFailure(); }
    bool IsOver() const { return m_dice.Steps() >= m_lastStep || HasFailure(); }

    void OnShown(QWidget& window) override {
        CRandomUser::OnShown(window);
        if (const auto* dialog = qobject_cast<CDialog*>(&window))
            m_dialogs.insert(dialog->Id());
    }

    void TakeTurn() override {
        static constexpr int MOST_TURNS_OF_A_WAIT = 60'000; // about a minute
        if (!m_kez)
            return;
        if (!m_screen.TakesInput(RESTING_LEVEL)) {
            if (m_waited++ > MOST_TURNS_OF_A_WAIT)
                GiveUp("The editor does not come back to the user.");
            return;
        }
        m_waited = 0;
        QWidget* front = CScreen::Front();
        if (IsOver() || m_dice.OneIn(500)) {
            m_dice.Step("the system ends the program");
            QApplication::exit();
            m_kez->KeepUnsavedChanges();
        } else if (front) {
            Attend(*front);
        } else if (m_floating && m_floating->isVisible()) {
            Attend(*m_floating);
        } else if (!Activate(m_kez->MainFrame())) {
            UseMainWindow();
        }
    }

    void UseMainWindow() {
        if (m_dice.OneIn(20))
            TurnToFloatingWindow(m_kez->MainFrame());
        else if (m_dice.OneIn(3))
            SendAnyCommand();
        else
            m_hands.Use(m_kez->MainFrame());
    }

    void SendAnyCommand() {
        CCommandRouter& router = m_kez->MainFrame().Commands();
        router.Update();
        std::vector<QAction*> actions;
        for (QAction* action : m_kez->MainFrame().findChildren<QAction*>(Qt::FindDirectChildrenOnly))
            if (action->data().toInt() && action->isEnabled())
                actions.push_back(action);
        if (actions.empty())
            return;
        const QAction* action = m_dice.Pick(actions);
        const int command = action->data().toInt();
        m_dice.Step("command " + action->text().toStdString());
        if (router.Send(command))
            m_commands.insert(command);
    }

    const int m_lastStep;
    const fs::path m_settings;
    std::optional<CKezApp> m_kez;
    std::set<int> m_commands;
    std::set<int> m_dialogs;
    int m_waited = 0;
};

class RandomEditing : public CDatabasesTest {};

TEST_F(RandomEditing, LeavesEveryDatabaseReadable) {
    const CTemporaryFolder settings;
    const fs::path formerFolder = fs::current_path();
    fs::current_path(m_folder.Path());
    MakeFile("Steels.db");
    MakeFile("System.db", EDbType::System);
    CRandomEditing(CRandomUser::FromEnvironment("WYV_RANDOM_SEED", 4),
                   CRandomUser::FromEnvironment("WYV_RANDOM_STEPS", 500), settings / "Settings.db")
        .Run();
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(m_folder.Path()))
        EXPECT_TRUE(file.path().extension() != ".db" || AlloysDB().OpenAndLoad(file.path())) << file.path();
    fs::current_path(formerFolder);
}

} // namespace

} // namespace Kez
