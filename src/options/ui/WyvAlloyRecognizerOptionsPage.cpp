#include "options/ui/ProductPages.h"

#include "alloys/Ids.h"
#include "common/ui/ListRows.h"
#include "options/Ids.h"
#include "platform/ui/QtText.h"

#include <QEvent>
#include <QHeaderView>
#include <QTimer>
#include <QTreeWidget>

static constexpr int COLUMN_NAME = 0;
static constexpr int COLUMN_COUNT = 1;
// The page is drawn before the files are opened for their counts.
static constexpr std::chrono::milliseconds COUNT_DELAY(500);

CWyvAlloyRecognizerOptionsPage::CWyvAlloyRecognizerOptionsPage(CSAPrefsDialog& dialog,
                                                               TAlloyRecognitionSettings& settings,
                                                               AlloyDbList& databases)
    : CSAPrefsSubDlg(IDD_PAGE_ALLOYS, IDS_PAGE_ALLOYS, dialog), m_settings(settings), m_databases(databases),
      m_list(*Control<QTreeWidget>(IDC_RECOGNITION_DATABASES)), m_countTimer(*new QTimer(this)) {
    m_list.setHeaderLabels({QtText(LoadText(IDS_RECOGNITION_DATABASE)), QtText(LoadText(IDS_RECOGNITION_ALLOY_COUNT))});
    m_list.headerItem()->setTextAlignment(COLUMN_COUNT, Qt::AlignRight | Qt::AlignVCenter);
    m_list.header()->setStretchLastSection(false);
    m_list.header()->setSectionResizeMode(COLUMN_NAME, QHeaderView::Stretch);
    for (const auto& database : databases.Databases())
        new QTreeWidgetItem(&m_list, {QtText(database->DisplayName()), QtText("...")});
    if (AreCountsKnown())
        ShowCounts();

    m_countTimer.setSingleShot(true);
    connect(&m_countTimer, &QTimer::timeout, this, &CWyvAlloyRecognizerOptionsPage::ShowCounts);
    connect(&m_list, &QTreeWidget::itemSelectionChanged, this, &CWyvAlloyRecognizerOptionsPage::UpdateControls);
    connect(&m_list, &QTreeWidget::itemDoubleClicked, this, &CWyvAlloyRecognizerOptionsPage::EditSelected);
    OnCommand(IDC_RECOGNITION_ON, [this] { UpdateControls(); });
    OnCommand(IDC_RECOGNITION_EDIT, [this] { EditSelected(); });
    OnCommand(IDC_RECOGNITION_DEFAULTS, [this] {
        m_settings = {.algorithm = m_settings.algorithm, .skippedDatabases = {}};
        UpdateData(false);
    });
}

void CWyvAlloyRecognizerOptionsPage::DoDataExchange(CDataExchange& exchange) {
    exchange.Check(IDC_RECOGNITION_ON, m_settings.enabled);
    if (exchange.IsSaving())
        m_settings.skippedDatabases.clear();
    for (int index = 0; index < m_list.topLevelItemCount(); index++) {
        const AlloyDbDescriptor& database = *m_databases.Databases()[index];
        QTreeWidgetItem& row = *m_list.topLevelItem(index);
        if (!exchange.IsSaving())
            row.setCheckState(COLUMN_NAME,
                              database.IsSkipped(m_settings.skippedDatabases) ? Qt::Unchecked : Qt::Checked);
        else if (row.checkState(COLUMN_NAME) == Qt::Unchecked)
            m_settings.skippedDatabases.push_back(database.Name());
    }
    UpdateControls();
}

void CWyvAlloyRecognizerOptionsPage::Activate() {
    CSAPrefsSubDlg::Activate();
    m_countTimer.start(COUNT_DELAY);
}

// The user may have come back from the editor of a database.
bool CWyvAlloyRecognizerOptionsPage::event(QEvent* event) {
    if (event->type() == QEvent::WindowActivate && isVisible())
        m_countTimer.start(COUNT_DELAY);
    return CSAPrefsSubDlg::event(event);
}

bool CWyvAlloyRecognizerOptionsPage::AreCountsKnown() const {
    return std::ranges::all_of(m_databases.Databases(), &AlloyDbDescriptor::IsAlloyCountKnown);
}

void CWyvAlloyRecognizerOptionsPage::ShowCounts() {
    CQuestions& questions = Dialog().Services().questions;
    const auto wait = AreCountsKnown() ? nullptr : questions.ShowWait();
    if (wait)
        questions.ShowStatus(LoadText(IDS_ALLOY_DB_LOADING));
    for (int index = 0; index < m_list.topLevelItemCount(); index++) {
        const int32_t count = m_databases.Databases()[index]->GetAlloyCount();
        m_list.topLevelItem(index)->setText(COLUMN_COUNT, count < 0 ? QtText("?") : QString::number(count));
    }
    if (wait)
        questions.ShowStatus({});
}

void CWyvAlloyRecognizerOptionsPage::EditSelected() {
    if (const int index = SelectedRow(m_list); index >= 0)
        m_databases.EditAlloyDatabase(m_databases.Databases()[index]->Path());
}

void CWyvAlloyRecognizerOptionsPage::UpdateControls() {
    const bool isOn = IsChecked(IDC_RECOGNITION_ON);
    Enable({IDC_RECOGNITION_DATABASES, IDC_RECOGNITION_LABEL}, isOn);
    Enable({IDC_RECOGNITION_EDIT}, isOn && !m_list.selectedItems().empty());
}
