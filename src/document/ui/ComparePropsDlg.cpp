#include "document/ui/ComparePropsDlg.h"

#include "common/Colors.h"
#include "common/Numbers.h"
#include "common/Paths.h"
#include "common/ui/ColorButton.h"
#include "common/ui/ComboLists.h"
#include "common/ui/HotEdit.h"
#include "document/Ids.h"
#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"

#include <QComboBox>
#include <QHeaderView>
#include <QLayout>
#include <QTreeWidget>

static constexpr const char* SECTION = "Compare";
static constexpr const char* ORDER = "Properties Sort Mode";
static constexpr const char* FACTOR_WIDTH = "Properties Column0";
static constexpr const char* NAME_WIDTH = "Properties Column1";
static constexpr const char* WINDOW_WIDTH = "Properties Window width";
static constexpr const char* WINDOW_HEIGHT = "Properties Window height";

static constexpr int NAME_COLUMN = 0;
static constexpr int FACTOR_COLUMN = 1;

static int ReadSetting(const char* name) {
    return Application().Settings().GetInt(SECTION, name);
}

CComparePropsDlg::CComparePropsDlg(const CComparison& comparison, EEntryId entry, QWidget* parent)
    : CDialog(IDD_COMPARE_PROPERTIES, parent), m_edit(comparison, entry, static_cast<ETermOrder>(ReadSetting(ORDER))),
      m_colour(Place(IDC_COMPARE_COLOUR, new CColorButton)), m_list(Control<QTreeWidget>(IDC_COMPARE_FACTORS)),
      m_factorField(new CHotEdit(*m_list, {FACTOR_COLUMN})) {
    FillComboFromList(LoadText(IDS_DRAW_MODES), '|', *Control<QComboBox>(IDC_COMPARE_DRAW_MODE));
    m_colour->SetDefaultText(QtText(LoadText(IDS_PRESENT_COLOUR)));
    m_colour->SetCustomText(QtText(LoadText(IDS_MORE_COLOURS)));
    m_colour->SetDefaultColor(ColorFromNumber(m_edit.properties.colour));
    m_colour->SetColor(m_colour->GetDefaultColor());
    connect(m_colour, &CColorButton::Selected, this, [this] {
        const QColor chosen = m_colour->GetColor();
        m_edit.properties.colour = NumberOfColor(chosen.isValid() ? chosen : m_colour->GetDefaultColor());
    });

    if (m_edit.IsCombination()) {
        SetUpList();
        if (const QSize size(ReadSetting(WINDOW_WIDTH), ReadSetting(WINDOW_HEIGHT)); !size.isEmpty())
            resize(size);
    } else {
        Show({IDC_COMPARE_SUM}, false);
        layout()->setSizeConstraint(QLayout::SetFixedSize);
    }
}

void CComparePropsDlg::SetUpList() {
    m_list->setHeaderLabels({QtText(LoadText(IDS_SPECTRUM_COLUMN)), QtText(LoadText(IDS_FACTOR_COLUMN))});
    m_list->setAlternatingRowColors(true);
    for (const auto& [column, setting] : {std::pair(NAME_COLUMN, NAME_WIDTH), std::pair(FACTOR_COLUMN, FACTOR_WIDTH)})
        if (const int width = ReadSetting(setting); width > 0)
            m_list->setColumnWidth(column, width);
    FillList();

    m_list->header()->setSectionsClickable(true);
    connect(m_list->header(), &QHeaderView::sectionClicked, this, [this](int column) {
        m_factorField->Commit();
        column == NAME_COLUMN ? m_edit.SortByName() : m_edit.SortByFactor();
        FillList();
    });
    connect(m_factorField, &CHotEdit::Activated, this,
            [this](QTreeWidgetItem* item, int column) { m_factorField->Edit(*item, column); });
    connect(m_factorField, &CHotEdit::Committed, this, [this](QTreeWidgetItem* item) { OnFactorEdited(*item); });
}

// The rows themselves stay, and with them the selection and the scroll position.
void CComparePropsDlg::FillList() {
    static constexpr int DECIMALS = 6;
    int index = 0;
    for (const CComparePropsEdit::TRow& row : m_edit.Rows()) {
        QTreeWidgetItem* item = m_list->topLevelItem(index++);
        if (!item)
            item = new QTreeWidgetItem(m_list);
        item->setText(NAME_COLUMN, QtText(row.name));
        item->setText(FACTOR_COLUMN, QtText(FormatDoubleTrimmed(row.factor, DECIMALS)));
    }
}

void CComparePropsDlg::OnFactorEdited(QTreeWidgetItem& item) {
    const QString text = item.text(FACTOR_COLUMN);
    m_factorRefused = !m_edit.SetFactor(m_list->indexOfTopLevelItem(&item), text.toStdString());
    FillList();
    if (!m_factorRefused)
        return;
    // The field may have ended because it is just losing the focus; no window may open in the middle of that.
    const auto editAgain = [this, row = &item] {
        if (!std::exchange(m_factorRefused, false))
            return;
        Application().Questions().Tell({IDS_NOT_A_NUMBER});
        m_factorField->Edit(*row, FACTOR_COLUMN);
    };
    QMetaObject::invokeMethod(this, editAgain, Qt::QueuedConnection);
}

void CComparePropsDlg::DoDataExchange(CDataExchange& exchange) {
    exchange.Text(IDC_COMPARE_NAME, m_edit.properties.name);
    if (exchange.IsSaving() && !m_edit.IsNameValid())
        exchange.Fail(IDC_COMPARE_NAME, {IDS_COMPARE_NAME_MISSING});
    exchange.Index(IDC_COMPARE_DRAW_MODE, m_edit.properties.drawMode);
}

void CComparePropsDlg::OnOK() {
    m_factorField->Commit();
    if (m_factorRefused || !UpdateData())
        return;
    StoreLayout();
    EndDialog(IDOK);
}

void CComparePropsDlg::OnCancel() {
    m_factorField->Cancel();
    m_factorRefused = false;
    StoreLayout();
    EndDialog(IDCANCEL);
}

void CComparePropsDlg::StoreLayout() {
    if (!m_edit.IsCombination())
        return;
    CSettings& settings = Application().Settings();
    const CSettings::CGroup group(settings);
    for (const auto& [name, value] : {std::pair(ORDER, static_cast<int>(m_edit.Order())),
                                      {NAME_WIDTH, m_list->columnWidth(NAME_COLUMN)},
                                      {FACTOR_WIDTH, m_list->columnWidth(FACTOR_COLUMN)},
                                      {WINDOW_WIDTH, width()},
                                      {WINDOW_HEIGHT, height()}})
        (void)settings.SetInt(SECTION, name, value);
}

void CComparePropsDlg::resizeEvent(QResizeEvent* event) {
    CDialog::resizeEvent(event);
    const auto caption = [](const std::string& subject) {
        return QtText(SafeFormat("%s - [%s]", LoadText(IDS_COMPARE_PROPERTIES_CAPTION), subject));
    };
    const int room = width() - 4 * fontMetrics().height(); // less the title's icon and buttons
    setWindowTitle(caption(CompactPath(m_edit.Subject(), [&](const std::string& shortened) {
        return fontMetrics().horizontalAdvance(caption(shortened)) <= room;
    })));
}
