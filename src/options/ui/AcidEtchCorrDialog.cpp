#include "options/ui/AcidEtchCorrDialog.h"

#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/HotEdit.h"
#include "common/ui/ListRows.h"
#include "options/AcidEtchTable.h"
#include "options/Ids.h"
#include "periodic/ui/PeriodicTable.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "results/Ids.h"
#include "results/UnitTable.h"
#include "services/ElementLabels.h"

#include <QAbstractButton>
#include <QHeaderView>
#include <QKeyEvent>
#include <QListWidget>
#include <QTreeWidget>

static constexpr int COLUMN_NAME = 0;
static constexpr int NEEDS_VALUE = IDS_USER_FIELD_NEEDS_VALUE; // fits any field

// The columns after the name, each with the address of its value.
static std::array<std::pair<int, double*>, 4> LimitCells(TAcidEtchRange& range) {
    return {{{1, &range.From.Min}, {2, &range.From.Max}, {3, &range.To.Min}, {4, &range.To.Max}}};
}

CAcidEtchCorrDialog::CAcidEtchCorrDialog(QWidget* parent, const TServices& services, TAcidEtchCorrections& table,
                                         std::string_view unit)
    : CDialog(IDD_ACID_ETCH, parent), m_services(services), m_result(table),
      m_factor(GetUnitTable().GetConversionFactorOrOne("1", unit)),
      m_useCaption(Control<QAbstractButton>(IDC_ETCH_USE)->text().toStdString()),
      m_metals(*Control<QListWidget>(IDC_ETCH_METALS)), m_ranges(*Control<QTreeWidget>(IDC_ETCH_RANGES)),
      m_editor(*new CHotEdit(m_ranges, {COLUMN_NAME, 1, 2, 3, 4})) {
    SetText(IDC_ETCH_EXPLANATION, LoadText(IDS_ETCH_EXPLANATION));
    QStringList titles{QtText(LoadText(IDS_ETCH_COLUMN_NAME))};
    for (const int title :
         {IDS_ETCH_COLUMN_FROM_MIN, IDS_ETCH_COLUMN_FROM_MAX, IDS_ETCH_COLUMN_TO_MIN, IDS_ETCH_COLUMN_TO_MAX})
        titles << QtText(SafeFormat("%s, %s", LoadText(title), unit));
    m_ranges.setHeaderLabels(titles);
    m_ranges.header()->setStretchLastSection(false);
    m_ranges.header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    m_ranges.header()->setSectionResizeMode(COLUMN_NAME, QHeaderView::Stretch);
    for (int column = COLUMN_NAME + 1; column < titles.size(); column++)
        m_ranges.headerItem()->setTextAlignment(column, Qt::AlignRight | Qt::AlignVCenter);
    m_ranges.setAlternatingRowColors(true);
    m_ranges.installEventFilter(this);

    // Queued, because the selection cannot be put back while the list handles a click.
    connect(&m_metals, &QListWidget::itemSelectionChanged, this, &CAcidEtchCorrDialog::FollowMetalList,
            Qt::QueuedConnection);
    connect(&m_ranges, &QTreeWidget::itemSelectionChanged, this, &CAcidEtchCorrDialog::UpdateRangeButtons);
    connect(&m_editor, &CHotEdit::Activated, this,
            [this](QTreeWidgetItem* row, int column) { m_editor.Edit(*row, column); });
    connect(&m_editor, &CHotEdit::Committed, this, [](QTreeWidgetItem* row) {
        row->setText(COLUMN_NAME, QtText(FitRangeName(row->text(COLUMN_NAME).toStdString())));
    });
    OnCommand(IDC_ETCH_ADD, [this] { AddRange(); });
    OnCommand(IDC_ETCH_REMOVE, [this] { RemoveRange(); });
    OnCommand(IDC_ETCH_CHOOSE, [this] { ChooseMetals(); });
    OnCommand(IDC_ETCH_CLEAR, [this] { ShowTable({}, -1); });
    OnCommand(IDC_ETCH_EXPORT, [this] { Export(); });
    OnCommand(IDC_ETCH_IMPORT, [this] { Import(); });
}

bool CAcidEtchCorrDialog::OnInitDialog() {
    ShowTable(m_result, Get(m_services.settings, LAST_ETCHED_METAL));
    m_metals.setFocus();
    return false;
}

TAcidEtchMetal* CAcidEtchCorrDialog::CurrentMetal() {
    return 0 <= m_current && m_current < std::ssize(m_table) ? &m_table[m_current] : nullptr;
}

int CAcidEtchCorrDialog::SelectedRange() const {
    return SelectedRow(m_ranges);
}

// Without such a metal the first one becomes current.
void CAcidEtchCorrDialog::ShowTable(TAcidEtchCorrections table, int metal) {
    m_table = std::move(table);
    m_metals.clear();
    for (const TAcidEtchMetal& entry : m_table)
        m_metals.addItem(QtText(GetElementLabel(m_services, entry.Element)));
    Enable({IDC_ETCH_CLEAR, IDC_ETCH_EXPORT}, !m_table.empty());
    ShowMetal(m_metals.item(metal) ? metal : m_table.empty() ? -1 : 0);
}

void CAcidEtchCorrDialog::ShowMetal(int metal) {
    m_current = metal;
    m_metals.setCurrentRow(metal);
    const TAcidEtchMetal* current = CurrentMetal();
    SetCaption(IDC_ETCH_USE, SafeFormat(m_useCaption, current ? GetElementLabel(m_services, current->Element) : "X"));
    SetChecked(IDC_ETCH_USE, current && current->Use);
    Enable({IDC_ETCH_USE, IDC_ETCH_RANGES}, current);
    ShowRanges(-1);
}

void CAcidEtchCorrDialog::ShowRanges(int selected) {
    m_editor.Cancel();
    m_ranges.clear();
    if (TAcidEtchMetal* metal = CurrentMetal())
        for (TAcidEtchRange& range : metal->Ranges) {
            auto* row = new QTreeWidgetItem(&m_ranges, {QtText(range.Name)});
            for (const auto& [column, value] : LimitCells(range))
                ShowCellReal(*row, column, *value * m_factor, FormatDoubleTrimmed(*value * m_factor));
        }
    m_ranges.setCurrentItem(m_ranges.topLevelItem(selected));
    UpdateRangeButtons();
}

void CAcidEtchCorrDialog::UpdateRangeButtons() {
    const TAcidEtchMetal* metal = CurrentMetal();
    Enable({IDC_ETCH_ADD}, metal && metal->Ranges.size() < ACID_ETCH_RANGES);
    Enable({IDC_ETCH_REMOVE}, SelectedRange() >= 0);
}

void CAcidEtchCorrDialog::FollowMetalList() {
    const int chosen = m_metals.selectedItems().empty() ? -1 : m_metals.currentRow();
    if (chosen >= 0 && chosen != m_current && SaveMetal())
        ShowMetal(chosen);
    else
        m_metals.setCurrentRow(m_current, QItemSelectionModel::ClearAndSelect);
}

// Reads the controls into the current metal. False when a cell is wrong; the user is shown which.
bool CAcidEtchCorrDialog::SaveMetal() {
    m_editor.Commit();
    TAcidEtchMetal* metal = CurrentMetal();
    if (!metal)
        return true;
    metal->Use = IsChecked(IDC_ETCH_USE);
    std::vector<TAcidEtchRange> ranges;
    for (TAcidEtchRange range : metal->Ranges) {
        QTreeWidgetItem& row = *m_ranges.topLevelItem(static_cast<int>(ranges.size()));
        const auto refuse = [&](int column, int text) {
            ShowListCellError(m_ranges, row, column, {text});
            return false;
        };
        range.Name = row.text(COLUMN_NAME).toStdString();
        if (range.Name.empty())
            return refuse(COLUMN_NAME, NEEDS_VALUE);
        if (std::ranges::any_of(ranges,
                                [&](const TAcidEtchRange& other) { return EqualNoCase(other.Name, range.Name); }))
            return refuse(COLUMN_NAME, IDS_ETCH_NAME_TAKEN);
        for (const auto& [column, value] : LimitCells(range)) {
            const std::optional<double> shown = ReadCellReal(row, column);
            if (!shown)
                return refuse(column, NEEDS_VALUE);
            if (*shown != *value * m_factor) // the way there and back could change its last digit
                *value = *shown / m_factor;
        }
        ranges.push_back(std::move(range));
    }
    metal->Ranges = std::move(ranges);
    return true;
}

void CAcidEtchCorrDialog::AddRange() {
    TAcidEtchMetal* metal = CurrentMetal();
    if (!metal || metal->Ranges.size() >= ACID_ETCH_RANGES || !SaveMetal())
        return;
    const int place = SelectedRange() >= 0 ? SelectedRange() : m_ranges.topLevelItemCount();
    metal->Ranges.insert(metal->Ranges.begin() + place, TAcidEtchRange{NameNewRange(*metal), {}, {}});
    ShowRanges(place);
}

void CAcidEtchCorrDialog::RemoveRange() {
    const int place = SelectedRange();
    if (place < 0 || !SaveMetal())
        return;
    std::vector<TAcidEtchRange>& ranges = CurrentMetal()->Ranges;
    ranges.erase(ranges.begin() + place);
    ShowRanges(std::min(place, static_cast<int>(ranges.size()) - 1));
}

bool CAcidEtchCorrDialog::eventFilter(QObject* watched, QEvent* event) {
    const int key = watched == &m_ranges && event->type() == QEvent::KeyPress && !m_editor.IsEditing()
                        ? static_cast<QKeyEvent*>(event)->key()
                        : 0;
    if (key == Qt::Key_Insert)
        AddRange();
    else if (key == Qt::Key_Delete)
        RemoveRange();
    else
        return CDialog::eventFilter(watched, event);
    return true;
}

void CAcidEtchCorrDialog::ChooseMetals() {
    if (!SaveMetal())
        return;
    TElementList elements;
    for (const TAcidEtchMetal& metal : m_table)
        elements.push_back(metal.Element);
    const int32_t current = CurrentMetal() ? CurrentMetal()->Element : 0;

    const TElementSelection chosen = ChooseElements(this, m_services, elements);
    ShowTable(CorrectionsForElements(chosen.elements, m_table),
              static_cast<int>(std::ranges::find(chosen.elements, current) - chosen.elements.begin()));
    if (chosen.elements.size() > ACID_ETCH_METALS)
        TellOfMoreMetals();
}

void CAcidEtchCorrDialog::TellOfMoreMetals() {
    ShowBalloonAtWindow(&m_metals, {IDS_ETCH_TOO_MANY_METALS, {ACID_ETCH_METALS}});
}

// Empty when the user cancels.
std::filesystem::path CAcidEtchCorrDialog::ChooseFile(EFileDialog kind) {
    CSafeFileDialog file(kind, LoadText(IDS_ETCH_FILE_EXTENSION), Get(m_services.settings, LAST_ETCHING_FILE),
                         LoadText(IDS_ETCH_FILE_FILTER), this);
    return file.DoModal() == IDOK ? file.GetPathName() : std::filesystem::path();
}

void CAcidEtchCorrDialog::Export() {
    if (!SaveMetal())
        return;
    const std::filesystem::path path = ChooseFile(EFileDialog::Save);
    if (path.empty())
        return;
    if (const TStatus saved = SaveAcidEtchFile(path, m_table); !saved)
        return m_services.questions.Tell(saved.Error());
    (void)Set(m_services.settings, LAST_ETCHING_FILE, path); // not worth a message
}

void CAcidEtchCorrDialog::Import() {
    const std::filesystem::path path = ChooseFile(EFileDialog::Open);
    if (path.empty())
        return;
    const TResult<TAcidEtchImport> loaded = LoadAcidEtchFile(path);
    if (!loaded)
        return m_services.questions.Tell(loaded.Error());
    (void)Set(m_services.settings, LAST_ETCHING_FILE, path);
    ShowTable(loaded->table, 0);
    if (loaded->hasMoreMetals)
        TellOfMoreMetals();
}

void CAcidEtchCorrDialog::OnOK() {
    if (!SaveMetal())
        return;
    m_result = m_table;
    (void)Set(m_services.settings, LAST_ETCHED_METAL, m_current); // not worth a message
    EndDialog(IDOK);
}

bool RunAcidEtchCorrDialog(QWidget* parent, const TServices& services, TAcidEtchCorrections& table,
                           std::string_view unit) {
    return CAcidEtchCorrDialog(parent, services, table, unit).DoModal() == IDOK;
}
