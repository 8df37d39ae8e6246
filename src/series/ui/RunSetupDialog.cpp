#include "series/ui/RunSetupDialog.h"

#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/ClipboardText.h"
#include "common/ui/HotEdit.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "products/ProductSession.h"
#include "series/Ids.h"
#include "services/AccessRights.h"
#include "services/Services.h"

#include <QClipboard>
#include <QEvent>
#include <QGuiApplication>
#include <QHeaderView>

namespace {

// Rows that are not ticked are grey.
class CSampleDelegate : public CListDelegate {
  public:
    using CListDelegate::CListDelegate;

  protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        CListDelegate::initStyleOption(option, index);
        if (index.column() != 0 && index.siblingAtColumn(0).data(Qt::CheckStateRole).toInt() != Qt::Checked)
            option->palette.setColor(QPalette::Text, option->palette.color(QPalette::PlaceholderText));
    }
};

} // namespace

static int NameColumn(const QTreeWidgetItem& row) {
    return row.treeWidget()->columnCount() - 2;
}

void CRunSetupDialog::SetSample(QTreeWidgetItem& row, std::string_view name, std::string_view comment) {
    row.setText(NameColumn(row), QtText(name));
    row.setText(NameColumn(row) + 1, QtText(comment));
}

std::string CRunSetupDialog::NameIn(const QTreeWidgetItem& row) {
    return row.text(NameColumn(row)).toStdString();
}

std::string CRunSetupDialog::CommentIn(const QTreeWidgetItem& row) {
    return row.text(NameColumn(row) + 1).toStdString();
}

static void ApplyLook(QTreeWidget& list) {
    QHeaderView& header = *list.header();
    header.show();
    header.setMinimumSectionSize(0);
    header.setResizeContentsPrecision(0); // the rows that are seen are enough
    for (int column = 0; column < header.count(); ++column)
        header.setSectionResizeMode(column,
                                    column < header.count() - 2 ? QHeaderView::ResizeToContents : QHeaderView::Stretch);
    list.setUniformRowHeights(true);
    list.setAlternatingRowColors(true);
    list.setItemDelegate(new CSampleDelegate(&list));
    // A tick gives its whole row another colour.
    QObject::connect(&list, &QTreeWidget::itemChanged, &list, [&list] { list.viewport()->update(); });
}

CRunSetupDialog::CRunSetupDialog(int id, QWidget* parent, const TServices& services, std::initializer_list<int> columns)
    : CDialog(id, parent), m_services(services), m_list(*Control<QTreeWidget>(IDC_SAMPLES_LIST)),
      m_editor(new CHotEdit(m_list, {static_cast<int>(columns.size()) - 1, static_cast<int>(columns.size())})),
      m_countFormat(GetText(IDC_SAMPLES_COUNT)) {
    QStringList headers{QString()};
    for (const int text : columns)
        headers << QtText(LoadText(text));
    m_list.setHeaderLabels(headers);
    ApplyLook(m_list);
    connect(&m_list, &QTreeWidget::itemChanged, this, &CRunSetupDialog::UpdateCheckedCount);
    connect(m_editor, &CHotEdit::Activated, this, [this](QTreeWidgetItem* row, int column) {
        if (IsEditable(*row))
            m_editor->Edit(*row, column);
    });
    // Not before: Tab opens cells in passing, and Escape gives up a name. An empty position would be measured.
    connect(m_editor, &CHotEdit::Committed, this, [](QTreeWidgetItem* row) { Tick(*row, true); });
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &CRunSetupDialog::UpdatePasteButton);

    Show({IDC_SAMPLES_LOG}, Get(services.settings, OFFER_RUN_LOGGING));
    OnCommand(IDC_SAMPLES_PROCESS, [this] { UpdateOptions(); });
    OnCommand(IDC_SAMPLES_SAVE, [this] {
        UpdateOptions();
        if (IsChecked(IDC_SAMPLES_SAVE))
            FocusOn(IDC_SAMPLES_FOLDER);
    });
    OnCommand(IDC_SAMPLES_BROWSE, [this] {
        const std::string title = LoadText(IDS_CHOOSE_SAVE_FOLDER);
        if (const auto folder = BrowseForFolder(this, GetText(IDC_SAMPLES_FOLDER), title))
            SetText(IDC_SAMPLES_FOLDER, folder->string());
    });
    OnCommand(IDC_SAMPLES_START, [this] { OnOK(); });
    OnCommand(IDC_SAMPLES_DEFAULTS, [this] { ShowSetup(true); });
    OnCommand(IDC_SAMPLES_ALL, [this] { TickAll(IsChecked(IDC_SAMPLES_ALL)); });
    if (Control(IDC_SAMPLES_PASTE))
        OnCommand(IDC_SAMPLES_PASTE, [this] {
            if (IsClipboardTextAvailable())
                OnPaste();
            UpdatePasteButton();
        });
    UpdatePasteButton();
}

std::optional<TSampleRun> CRunSetupDialog::Ask() {
    return DoModal() == IDOK ? std::move(m_run) : std::nullopt;
}

bool CRunSetupDialog::OnInitDialog() {
    ShowSetup(false);
    if (m_list.topLevelItemCount() == 0)
        return true; // nothing shows the focus of an empty list
    m_list.setFocus();
    return false;
}

void CRunSetupDialog::OnOK() {
    m_editor->Commit();
    std::optional<TSampleRun> run = ReadSamples();
    const std::optional<TRunOptions> options = run ? ReadOptions() : std::nullopt;
    if (!options || !StoreProcessAfterAcq())
        return;
    run->options = *options;
    if (const TStatus stored = StoreSetup(*run); !stored)
        m_services.questions.Tell({IDS_RUN_SETUP_NOT_SAVED, {stored.Error().text}});
    m_run = std::move(run);
    EndDialog(IDOK);
}

void CRunSetupDialog::ShowOptions(const TRunOptions& options, bool processesAlways) {
    m_processes = m_services.products.Registry().ActiveSettings().GetFlag(ESetting::ProcessAfterAcq);
    SetChecked(IDC_SAMPLES_PROCESS, processesAlways || m_processes);
    SetChecked(IDC_SAMPLES_LOG, options.LogAsap);
    SetChecked(IDC_SAMPLES_SAVE, options.Save);
    SetText(IDC_SAMPLES_FOLDER, options.SaveFolder.string());
    SetChecked(IDC_SAMPLES_CLOSE, options.Close);
    UpdateOptions();
}

std::optional<TRunOptions> CRunSetupDialog::ReadOptions() {
    const TRunOptions options{.SaveFolder = GetText(IDC_SAMPLES_FOLDER),
                              .Save = IsChecked(IDC_SAMPLES_SAVE),
                              .Close = IsChecked(IDC_SAMPLES_CLOSE),
                              .LogAsap = IsChecked(IDC_SAMPLES_LOG)};
    std::error_code ignored;
    if (!options.Save || std::filesystem::is_directory(options.SaveFolder, ignored))
        return options;
    ShowFieldError(*Control(IDC_SAMPLES_FOLDER), IDS_SAVE_FOLDER_MISSING);
    return std::nullopt;
}

// It is the product's own setting, and holds for all later measurements with it.
bool CRunSetupDialog::StoreProcessAfterAcq() {
    const bool processes = IsChecked(IDC_SAMPLES_PROCESS);
    CProduct* product = m_services.products.Registry().ActiveProduct();
    if (processes == m_processes || !product)
        return true;
    if (!m_services.rights.CheckProductRight())
        return false;
    product->Settings().SetFlag(ESetting::ProcessAfterAcq, processes);
    return true;
}

void CRunSetupDialog::UpdateOptions() {
    const auto offer = [this](int id, bool isOffered) {
        Enable({id}, isOffered);
        SetChecked(id, isOffered && IsChecked(id));
    };
    const bool processes = IsChecked(IDC_SAMPLES_PROCESS);
    const bool saves = IsChecked(IDC_SAMPLES_SAVE);
    offer(IDC_SAMPLES_LOG, processes);
    offer(IDC_SAMPLES_CLOSE, processes || saves);
    Enable({IDC_SAMPLES_FOLDER, IDC_SAMPLES_BROWSE}, saves);
}

void CRunSetupDialog::UpdatePasteButton() {
    if (Control(IDC_SAMPLES_PASTE))
        Enable({IDC_SAMPLES_PASTE}, IsClipboardTextAvailable());
}

// Some desktops tell only the active window what the clipboard holds.
void CRunSetupDialog::changeEvent(QEvent* event) {
    CDialog::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && isVisible())
        UpdatePasteButton();
}

void CRunSetupDialog::TickAll(bool ticked) {
    m_editor->Commit();
    {
        const QSignalBlocker blocker(m_list.model()); // else each of thousands of rows has them all counted
        for (int index = 0; index < m_list.topLevelItemCount(); ++index)
            if (QTreeWidgetItem& row = *m_list.topLevelItem(index); row.flags().testFlag(Qt::ItemIsUserCheckable))
                Tick(row, ticked);
    }
    m_list.viewport()->update();
    UpdateCheckedCount();
}

void CRunSetupDialog::UpdateCheckedCount() {
    int usable = 0;
    int ticked = 0;
    for (int index = 0; index < m_list.topLevelItemCount(); ++index) {
        usable += m_list.topLevelItem(index)->flags().testFlag(Qt::ItemIsUserCheckable);
        ticked += IsTicked(*m_list.topLevelItem(index));
    }
    SetChecked(IDC_SAMPLES_ALL, ticked == usable);
    SetText(IDC_SAMPLES_COUNT, SafeFormat(m_countFormat, ticked));
}
