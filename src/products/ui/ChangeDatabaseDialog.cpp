#include "products/ui/ChangeDatabaseDialog.h"

#include "platform/Text.h"
#include "platform/ui/SafeFileDialog.h"
#include "products/Ids.h"

#include <QApplication>

CChangeDatabaseDialog::CChangeDatabaseDialog(QWidget* parent, CProductSession& session, const std::string& product,
                                             std::filesystem::path former)
    : CDialog(IDD_CHANGE_DATABASE, parent), m_session(session), m_database(std::move(former)),
      m_proposed(session.ProposeDatabasePath(m_database)) {
    const TStatus checked = session.CheckDatabase(m_database);
    SetText(IDC_CHANGE_DATABASE_MESSAGE, SafeFormat(GetText(IDC_CHANGE_DATABASE_MESSAGE), m_database.string(), product,
                                                    checked ? "" : checked.Error().text));
    SetText(IDC_CHANGE_DATABASE_PROPOSED, m_proposed.filename().string());
    SetChecked(IDC_CHANGE_DATABASE_USE_PROPOSED, true);

    OnCommand(IDC_CHANGE_DATABASE_USE_OTHER, [this] { FocusOn(IDC_CHANGE_DATABASE_PATH); });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (now && now == Control(IDC_CHANGE_DATABASE_PATH))
            SetChecked(IDC_CHANGE_DATABASE_USE_OTHER, true);
    });
    OnCommand(IDC_CHANGE_DATABASE_BROWSE, [this] { Browse(); });
    OnCommand(IDC_CHANGE_DATABASE_KEEP_FORMER, [this] { Use(m_database); });
    OnCommand(IDC_CHANGE_DATABASE_USE_CHOSEN, [this] {
        Use(IsChecked(IDC_CHANGE_DATABASE_USE_PROPOSED) ? m_proposed
                                                        : PathFromStored(GetText(IDC_CHANGE_DATABASE_PATH)));
    });
}

bool CChangeDatabaseDialog::OnInitDialog() {
    FocusOn(IDC_CHANGE_DATABASE_KEEP_FORMER); // Enter costs no calibration
    return false;
}

void CChangeDatabaseDialog::Browse() {
    CSafeFileDialog dialog(EFileDialog::Open, "mdb", PathFromStored(GetText(IDC_CHANGE_DATABASE_PATH)),
                           LoadText(IDS_REFERENCE_DATABASE_FILTER), this);
    if (GetText(IDC_CHANGE_DATABASE_PATH).empty())
        dialog.SetFolder(m_session.Folder().Paths().defaultDatabase.parent_path());
    if (dialog.DoModal() != IDOK)
        return;
    SetText(IDC_CHANGE_DATABASE_PATH, dialog.GetPathName().string());
    FocusOn(IDC_CHANGE_DATABASE_PATH);
}

void CChangeDatabaseDialog::Use(const std::filesystem::path& database) {
    if (!m_session.CheckChosenDatabase(database))
        return;
    m_database = database;
    EndDialog(IDOK);
}
