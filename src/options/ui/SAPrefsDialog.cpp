#include "options/ui/SAPrefsDialog.h"

#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "options/Ids.h"
#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"
#include "services/Services.h"

#include <QKeyEvent>
#include <QTreeWidget>

static constexpr double HIGHEST_ENERGY = 50;

CSAPrefsSubDlg::CSAPrefsSubDlg(int id, int title, CSAPrefsDialog& dialog)
    : CPagedDialogPage(id, dialog), m_title(title), m_dialog(dialog) {}

void CSAPrefsSubDlg::Activate() {
    m_wasShown = true;
    CPagedDialogPage::Activate();
}

bool CSAPrefsSubDlg::IsGrey(int id) const {
    return !Control(id)->isEnabledTo(this);
}

void CSAPrefsSubDlg::ExchangeReal(CDataExchange& exchange, int id, double& value, double lowest, double highest) {
    if (!exchange.IsSaving() || !IsGrey(id))
        exchange.Real(id, value, lowest, highest);
    else if (const std::optional<double> typed = ReadReal(id); typed && lowest <= *typed && *typed <= highest)
        value = *typed;
    else
        ShowReal(id, value);
}

void CSAPrefsSubDlg::ExchangeInt(CDataExchange& exchange, int id, int32_t& value, int32_t lowest, int32_t highest) {
    if (!exchange.IsSaving() || !IsGrey(id))
        exchange.Int(id, value, lowest, highest);
    else if (const std::optional<int32_t> typed = ParseInt(TrimText(GetText(id)));
             typed && lowest <= *typed && *typed <= highest)
        value = *typed;
    else
        ShowText(id, std::to_string(value));
}

void CSAPrefsSubDlg::ExchangeRange(CDataExchange& exchange, int fromId, double& from, int toId, double& to) {
    double newFrom = from;
    double newTo = to;
    ExchangeReal(exchange, fromId, newFrom, 0, HIGHEST_ENERGY);
    ExchangeReal(exchange, toId, newTo, 0, HIGHEST_ENERGY);
    if (!exchange.IsSaving() || exchange.HasFailed())
        return;
    if (newFrom <= newTo) {
        from = newFrom;
        to = newTo;
    } else if (IsGrey(fromId)) {
        ShowReal(fromId, from);
        ShowReal(toId, to);
    } else {
        exchange.Fail(fromId, {IDS_RANGE_REVERSED});
    }
}

// Escape within a page leaves the dialog without any trace: it does not even remember the page.
void CSAPrefsSubDlg::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape)
        m_dialog.EndDialog(IDCANCEL);
    else
        CPagedDialogPage::keyPressEvent(event);
}

CSAPrefsDialog::CSAPrefsDialog(QWidget* parent, const TServices& services, const TUserSetting<int32_t>& startPage,
                               std::string_view caption)
    : CPagedDialog(IDD_OPTIONS, IDC_OPTIONS_PAGES, parent), m_services(services), m_startPage(startPage),
      m_tree(*Control<QTreeWidget>(IDC_OPTIONS_TREE)) {
    setWindowTitle(QtText(caption));
    m_tree.setRootIsDecorated(false);
    // Queued, because a refusal shows a message, which must not come while the tree handles a click.
    connect(&m_tree, &QTreeWidget::itemSelectionChanged, this, &CSAPrefsDialog::FollowTree, Qt::QueuedConnection);
}

int CSAPrefsDialog::FindPageIndex(int id) const {
    for (int index = 0; index < GetPageCount(); index++)
        if (Page(index)->Id() == id)
            return index;
    return -1;
}

int CSAPrefsDialog::GetCurrentPageId() const {
    const CSAPrefsSubDlg* page = Page(GetCurrentPageIndex());
    return page ? page->Id() : 0;
}

void CSAPrefsDialog::SetStartPage(int id) {
    if (const int index = FindPageIndex(id); index >= 0)
        StoreStartPage(index);
}

void CSAPrefsDialog::StoreStartPage(int index) const {
    (void)Set(m_services.settings, m_startPage, index); // not worth a message
}

bool CSAPrefsDialog::OnInitDialog() {
    for (int index = 0; index < GetPageCount(); index++) {
        Page(index)->Create();
        new QTreeWidgetItem(&m_tree, {QtText(Page(index)->GetTitle())});
    }
    const int start = Get(m_services.settings, m_startPage);
    SelectPage(Page(start) ? start : 0);
    m_tree.setFocus();
    return false;
}

void CSAPrefsDialog::ShowPage(int id) {
    if (const int index = FindPageIndex(id); index >= 0)
        SelectPage(index);
}

void CSAPrefsDialog::SelectPage(int index) {
    CPagedDialog::SelectPage(index);
    SetText(IDC_OPTIONS_CAPTION, Page(index)->GetTitle());
    m_tree.setCurrentItem(m_tree.topLevelItem(index), 0, QItemSelectionModel::ClearAndSelect);
}

void CSAPrefsDialog::FollowTree() {
    const int current = GetCurrentPageIndex();
    const int chosen = m_tree.indexOfTopLevelItem(m_tree.currentItem());
    const bool leaves = chosen >= 0 && chosen != current && Page(current)->UpdateData();
    SelectPage(leaves ? chosen : current);
}

// The page has put the focus on what it refuses, perhaps while it was hidden.
void CSAPrefsDialog::ReturnTo(int index) {
    QWidget* refused = Page(index)->focusWidget();
    SelectPage(index);
    if (refused)
        refused->setFocus();
}

void CSAPrefsDialog::OnOK() {
    for (int index = 0; index < GetPageCount(); index++)
        if (Page(index)->WasShown() && !Page(index)->UpdateData())
            return ReturnTo(index);
    for (int index = 0; index < GetPageCount(); index++)
        if (!Page(index)->Confirm())
            return ReturnTo(index);
    if (m_lastQuestion && !m_lastQuestion())
        return;
    StoreStartPage(GetCurrentPageIndex());
    EndDialog(IDOK);
}

void CSAPrefsDialog::OnCancel() {
    StoreStartPage(GetCurrentPageIndex());
    EndDialog(IDCANCEL);
}

void CSAPrefsDialog::OnHelp() {
    Application().Help().ShowTopic(DialogTopic(GetCurrentPageId()));
}

void CSAPrefsDialog::ShowBalloon(const CSAPrefsSubDlg& page, int control, const TMessageText& message) const {
    if (page.Id() == GetCurrentPageId())
        return ShowBalloonAtWindow(page.Control(control), message);
    const QRect title = m_tree.visualItemRect(m_tree.topLevelItem(FindPageIndex(page.Id())));
    ShowBalloonAtWindow(m_tree.viewport(), message, title.center());
}
