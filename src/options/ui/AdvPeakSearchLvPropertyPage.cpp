#include "options/ui/ProductPages.h"

#include "analysis/AnalysisJob.h"
#include "common/UserSettings.h"
#include "common/ui/HotEdit.h"
#include "options/AdvancedOptions.h"
#include "options/Ids.h"
#include "options/ui/AcidEtchCorrDialog.h"
#include "periodic/ui/ExtraElementDialog.h"
#include "periodic/ui/PeriodicTable.h"
#include "platform/ui/DialogItems.h"
#include "platform/ui/QtText.h"
#include "results/UnitTable.h"

#include <QHeaderView>
#include <QTreeWidget>

#include <ranges>

static constexpr int COLUMN_LABEL = 0;
static constexpr int COLUMN_VALUE = 1;
static constexpr int VALUE_CHARACTERS = 18;
static constexpr QColor HEADING_COLOR(179, 210, 255);

CAdvPeakSearchLvPropertyPage::CAdvPeakSearchLvPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options)
    : CSAPrefsSubDlg(IDD_PAGE_ADVANCED, IDS_PAGE_ADVANCED, dialog), m_options(options),
      m_grid(*Control<QTreeWidget>(IDC_ADVANCED_GRID)), m_editor(*new CHotEdit(m_grid)) {
    m_grid.setHeaderLabels({QtText(LoadText(IDS_PROPERTY_COLUMN_NAME)), QtText(LoadText(IDS_PROPERTY_COLUMN_VALUE))});
    m_grid.header()->setStretchLastSection(false);
    m_grid.header()->setSectionResizeMode(COLUMN_LABEL, QHeaderView::Stretch);
    m_grid.setColumnWidth(COLUMN_VALUE, VALUE_CHARACTERS * fontMetrics().averageCharWidth());
    FillGrid();

    connect(&m_editor, &CHotEdit::Activated, this, &CAdvPeakSearchLvPropertyPage::ActivateRow);
    connect(&options, &CProductOptions::AdjustCalibrationChanged, this,
            [this] { ShowValue(IDS_ROW_ADJUST_CALIBRATION); });
    connect(&options, &CProductOptions::ProfileChanged, this, [this] {
        for (const int id : GetDefaultRefreshSettingIds())
            ShowValue(id);
    });
    connect(&dialog, &QDialog::finished, this, [this](int answer) {
        if (answer == IDOK && m_hasScrolled)
            (void)Set(Dialog().Services().settings, TOP_ADVANCED_OPTION,
                      m_grid.indexAt({0, 0}).row()); // not worth a message
    });
    OnCommand(IDC_ADVANCED_DEFAULTS, [this] {
        m_editor.Cancel();
        m_options.advanced = BuildAdvPeakSearchItems(m_options.MakeDefaults());
        for (const TPropertyItem& item : m_options.advanced)
            ShowValue(item.id);
        PassOnAdjustCalibration();
    });
}

// The rows are in the order of the items.
void CAdvPeakSearchLvPropertyPage::FillGrid() {
    const QFont bold = CreateBoldFont(QFont());
    for (const TPropertyItem& item : m_options.advanced) {
        auto* row = new QTreeWidgetItem(&m_grid, {QtText(item.label), QtText(item.value.Format())});
        if (!item.value.IsHeading())
            continue;
        row->setFont(COLUMN_LABEL, bold);
        row->setForeground(COLUMN_LABEL, Qt::black); // also where the desktop's texts are light
        row->setBackground(COLUMN_LABEL, HEADING_COLOR);
        row->setFirstColumnSpanned(true);
    }
}

// The grid cannot scroll before it knows its size.
void CAdvPeakSearchLvPropertyPage::showEvent(QShowEvent* event) {
    CSAPrefsSubDlg::showEvent(event);
    if (!std::exchange(m_hasScrolled, true))
        m_grid.scrollToItem(m_grid.topLevelItem(Get(Dialog().Services().settings, TOP_ADVANCED_OPTION)),
                            QAbstractItemView::PositionAtTop);
}

void CAdvPeakSearchLvPropertyPage::ShowValue(int id) {
    if (const int index = FindPropertyItemIndex(m_options.advanced, id); index >= 0)
        m_grid.topLevelItem(index)->setText(COLUMN_VALUE, QtText(m_options.advanced[index].value.Format()));
}

void CAdvPeakSearchLvPropertyPage::PassOnAdjustCalibration() {
    m_options.SetAdjustCalibration(*FindPropertyItem(m_options.advanced, IDS_ROW_ADJUST_CALIBRATION)->value.As<bool>());
}

void CAdvPeakSearchLvPropertyPage::ActivateRow(QTreeWidgetItem* row) {
    TPropertyItem& item = m_options.advanced[m_grid.indexOfTopLevelItem(row)];
    if (const TKeyedText* next = NextChoiceAfterText(item.value.Choices(), item.value.Format())) {
        item.value.Parse(next->text);
        ShowValue(item.id);
        PassOnAdjustCalibration();
    } else if (item.value.IsDialogEdited()) {
        EditRecord(item);
        ShowValue(item.id);
    } else if (!item.value.IsHeading()) {
        m_editor.Edit(*row, COLUMN_VALUE);
    }
}

static void EditSpuriousIntensities(QWidget* parent, const TServices& services, std::vector<TElementValue>& list) {
    TElementValuePairs pairs;
    for (const auto& [number, intensity] : list)
        pairs.push_back({number, intensity, 0});
    if (CSpuriousPeakCompensationDialog(parent, services, pairs).DoModal() != IDOK)
        return;
    list.clear();
    for (const TElementValuePair& pair : pairs | std::views::take(ELEMENT_LIST_LIMIT))
        list.push_back({pair.number, pair.value});
}

void CAdvPeakSearchLvPropertyPage::EditRecord(TPropertyItem& item) {
    if (auto* elements = item.value.As<TElementList>()) {
        const bool isUsualList = item.id == IDS_ROW_AUTOMATIC_ELEMENTS && elements->empty();
        TElementList edited = isUsualList ? DefaultProcessingElements(m_options.xray.task) : *elements;
        if (EditElementListInPeriodicTable(this, Dialog().Services(), edited))
            *elements = edited;
    } else if (auto* intensities = item.value.As<std::vector<TElementValue>>()) {
        EditSpuriousIntensities(this, Dialog().Services(), *intensities);
    } else if (auto* corrections = item.value.As<TAcidEtchCorrections>()) {
        const std::string unit = m_options.Product().GetMeasurementUnit();
        RunAcidEtchCorrDialog(this, Dialog().Services(), *corrections,
                              GetUnitTable().GetConversionFactor(unit, "1") ? unit : "%");
    }
}

static int RefusalOf(const TPropertyValue& value) {
    return !value.Choices().empty()                                  ? IDS_PROPERTY_NEEDS_CHOICE
           : value.As<int32_t>()                                     ? IDS_PROPERTY_NEEDS_INTEGER
           : value.As<double>() || value.As<std::optional<double>>() ? IDS_PROPERTY_NEEDS_NUMBER
                                                                     : IDS_PROPERTY_NOT_VALID;
}

bool CAdvPeakSearchLvPropertyPage::Confirm() {
    m_editor.Commit();
    TPropertyItems items = m_options.advanced;
    for (int index = 0; index < std::ssize(items); index++) {
        QTreeWidgetItem* row = m_grid.topLevelItem(index);
        if (items[index].value.Parse(row->text(COLUMN_VALUE).toStdString()))
            continue;
        Dialog().ShowPage(Id());
        m_grid.setCurrentItem(row);
        Dialog().Services().questions.Tell({RefusalOf(items[index].value), {items[index].label}});
        m_grid.setFocus();
        return false;
    }
    m_options.advanced = std::move(items);
    return true;
}
