#include "app/ui/AppCommands.h"

#include "alloys/AlloyDbList.h"
#include "app/Ids.h"
#include "app/ProgramActions.h"
#include "app/ui/AboutDlg.h"
#include "common/Paths.h"
#include "common/ShellOpen.h"
#include "common/UserSettings.h"
#include "document/Ids.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "products/ProductSession.h"
#include "profile/ui/HardwareProfileDialog.h"
#include "services/CommandIds.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"
#include "services/ui/PasswordDialogs.h"
#include "view/ui/SpectrumWindows.h"

#include <QMenu>
#include <QMenuBar>

CAppCommands::CAppCommands(const TServices& services, CFrameWindow& frame, AlloyDbList& alloys)
    : m_services(services), m_frame(frame), m_alloys(alloys) {
    OnCommand(ID_FILE_DATA_FOLDER, [this] { OpenDataFolder(); });
    OnCommand(ID_INSTRUMENT_PROFILE, [this] { ShowHardwareProfile(); });
    OnCommand(ID_EXTERNAL_COMMAND, [this] { OnStartExternalCommand(); });
    OnCommand(ID_EDIT_PASSWORDS, [this] { EditPasswords(m_services, &m_frame); });
    OnCommand(ID_APP_ABOUT, [this] { CAboutDlg(&m_frame).DoModal(); });
    OnCommand(
        ID_RECOMPUTE_XRAY_DATABASE,
        [this] {
            if (m_services.rights.CheckXrayDbRight())
                RecomputeXrayDatabase(m_services);
        },
        [this] { return m_services.products.Registry().ActiveProduct() != nullptr; });
    FillAlloyDatabaseMenu();
}

void CAppCommands::FillAlloyDatabaseMenu() {
    const auto databaseOf = [this](int id) {
        const size_t index = id - ID_ALLOY_DATABASE_FIRST;
        return index < m_alloys.Databases().size() ? m_alloys.Databases()[index].get() : nullptr;
    };
    OnCommands(
        ID_ALLOY_DATABASE_FIRST, ID_ALLOY_DATABASE_LAST,
        [this, databaseOf](int id) { m_alloys.EditAlloyDatabase(databaseOf(id)->Path()); },
        [databaseOf](int id) -> TCommandState {
            if (const AlloyDbDescriptor* database = databaseOf(id))
                return {.text = QtText(database->DisplayName()).replace(u'&', QStringLiteral("&&")).toStdString()};
            return {.enabled = false, .visible = id == ID_ALLOY_DATABASE_FIRST}; // it says that there are none
        });
    if (QMenu* menu = FindMenuContainingCommand(*m_frame.menuBar(), ID_ALLOY_DATABASE_FIRST))
        for (int id = ID_ALLOY_DATABASE_FIRST + 1; id <= ID_ALLOY_DATABASE_LAST; id++)
            menu->addAction(m_frame.Commands().Action(id));
}

void CAppCommands::OpenDataFolder() {
    ShellOpen(DataRoot(), m_frame, [&questions = m_services.questions](const TError& reason) {
        questions.Tell({IDS_DATA_FOLDER_NOT_OPENED, {DataRoot().string(), reason.text}});
    });
}

void CAppCommands::ShowHardwareProfile() {
    const CWorkplace& workplace = m_services.workplace;
    CHardwareProfileDialog(&m_frame, workplace.GetCurrentProfile(), workplace.GetLaunchMode() == ELaunchMode::Home)
        .DoModal();
}

void CAppCommands::OnStartExternalCommand() {
    const std::filesystem::path program = ProgramFolder() / LoadText(IDS_EXTERNAL_PROGRAM);
    if (const TStatus started = StartProgram(program, {}); !started)
        m_services.questions.Tell({IDS_EXTERNAL_PROGRAM_FAILED, {program.string(), started.Error().text}});
}

CFileCommands::CFileCommands(CFrameWindow& frame, CSpectrumWindows& spectra) : m_frame(frame), m_spectra(spectra) {
    const auto hasDocuments = [this] { return m_spectra.Active() != nullptr; };
    OnCommand(ID_FILE_OPEN, [this] { OnFileOpen(); });
    OnCommand(
        ID_FILE_CLOSE_ALL, [this] { m_spectra.CloseAll(); }, hasDocuments);
    OnCommand(
        ID_FILE_DISCARD_ALL, [this] { m_spectra.CloseAll(false); }, hasDocuments);
}

void CFileCommands::OnFileOpen() {
    CSettings& settings = m_spectra.Services().settings;
    CSafeFileDialog dialog(EFileDialog::OpenSeveral, "", {}, LoadText(IDS_OPEN_SPECTRA_FILTER), &m_frame);
    dialog.SetFolder(Get(settings, LAST_OPEN_FOLDER));
    if (dialog.DoModal() != IDOK)
        return;
    (void)Set(settings, LAST_OPEN_FOLDER, dialog.GetPathName().parent_path());
    std::vector<std::filesystem::path> files = dialog.GetPathNames();
    std::ranges::rotate(files, files.begin() + 1); // the first one comes to the front
    m_spectra.Open(files);
}
