#include "products/ui/ChangeDatabaseDialog.h"

#include "platform/Text.h"
#include "platform/ui/Application.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"

#include <QApplication>
#include <QLabel>

static constexpr int TOPIC = 132290;

enum EControlId {
    OTHER_PATH = 1251,
    BROWSE = 1252,
    SIGN = 1254,
    MESSAGE = 1255,
    USE_PROPOSED = 1256,
    USE_OTHER = 1257,
    KEEP_FORMER = 1258,
    USE_CHOSEN = 1259,
    PROPOSED = 1260,
};

CChangeDatabaseDialog::CChangeDatabaseDialog(QWidget* parent, CProductSession& session, const std::string& product,
                                             std::filesystem::path former)
    : CDialog(1222, parent), m_session(session), m_database(std::move(former)),
      m_proposed(session.ProposeDatabasePath(m_database)) {
    setWindowTitle(QtText(Application().Name()));

    Control<QLabel>(SIGN)->setPixmap(StandardIcon(EIcon::Warning).pixmap(Control(SIGN)->size()));
    SetText(MESSAGE, SafeFormat(GetText(MESSAGE), m_database.string(), product));
    MakeRoomForText(MESSAGE);
    SetText(PROPOSED, m_proposed.filename().string());
    QFont bold = Control(PROPOSED)->font();
    bold.setBold(true);
    Control(PROPOSED)->setFont(bold);
    SetChecked(USE_PROPOSED, true);

    OnCommand(USE_OTHER, [this] { FocusOn(OTHER_PATH); });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (now && now == Control(OTHER_PATH))
            SetChecked(USE_OTHER, true);
    });
    OnCommand(BROWSE, [this] { Browse(); });
    OnCommand(KEEP_FORMER, [this] { Use(m_database); });
    OnCommand(USE_CHOSEN, [this] { Use(IsChecked(USE_PROPOSED) ? m_proposed : PathFromStored(GetText(OTHER_PATH))); });
}

bool CChangeDatabaseDialog::OnInitDialog() {
    FocusOn(USE_CHOSEN);
    return false;
}

void CChangeDatabaseDialog::Browse() {
    CSafeFileDialog dialog(EFileDialog::Open, "mdb", PathFromStored(GetText(OTHER_PATH)), LoadText(50937), this);
    if (GetText(OTHER_PATH).empty())
        dialog.SetFolder(m_session.Folder().Paths().defaultDatabase.parent_path());
    if (dialog.DoModal() != IDOK)
        return;
    SetText(OTHER_PATH, dialog.GetPathName().string());
    FocusOn(OTHER_PATH);
}

void CChangeDatabaseDialog::Use(const std::filesystem::path& database) {
    if (!m_session.CheckChosenDatabase(database))
        return;
    m_database = database;
    EndDialog(IDOK);
}

void CChangeDatabaseDialog::OnHelp() {
    Application().Help().ShowTopic(TOPIC);
}
