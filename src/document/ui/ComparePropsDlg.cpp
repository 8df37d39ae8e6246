#include "document/ui/ComparePropsDlg.h"

#include "common/Colors.h"
#include "common/Numbers.h"
#include "common/Paths.h"
#include "common/UserSettings.h"
#include "common/ui/ColorButton.h"
#include "common/ui/ComboLists.h"
#include "common/ui/HotEdit.h"
#include "document/Ids.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/QtText.h"

#include <QComboBox>
#include <QHeaderView>
#include <QLayout>
#include <QTreeWidget>

static constexpr int NAME_COLUMN = 0;
static constexpr int FACTOR_COLUMN = 1;

CComparePropsDlg::CComparePropsDlg(const TServices& services, const CComparison& comparison, EEntryId entry,
                                   QWidget* parent)
    : CDialog(IDD_COMPARE_PROPERTIES, parent), m_services(services),
      m_edit(comparison, entry, Get(services.settings, COMPARED_ORDER)),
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
        if (const QSize size(Get(services.settings, COMPARED_WINDOW_WIDTH),
                             Get(services.settings, COMPARED_WINDOW_HEIGHT));
            !size.isEmpty())
            resize(size);
    } else {
        Show({IDC_COMPARE_SUM}, false);
        layout()->setSizeConstraint(QLayout::SetFixedSize);
    }
}

void CComparePropsDlg::SetUpList() {
    m_list->setHeaderLabels({QtText(LoadText(IDS_SPECTRUM_COLUMN)), QtText(LoadText(IDS_FACTOR_COLUMN))});
    m_list->setAlternatingRowColors(true);
    for (const auto& [column, setting] :
         {std::pair(NAME_COLUMN, COMPARED_NAME_WIDTH), {FACTOR_COLUMN, COMPARED_FACTOR_WIDTH}})
        if (const int width = Get(m_services.settings, setting); width > 0)
            RestoreColumnWidth(*m_list, column, width);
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
    int index = 0;
    for (const CComparePropsEdit::TRow& row : m_edit.Rows()) {
        QTreeWidgetItem* item = m_list->topLevelItem(index++);
        if (!item)
            item = new QTreeWidgetItem(m_list);
        item->setText(NAME_COLUMN, QtText(row.name));
        item->setText(FACTOR_COLUMN, QtText(FormatDoubleTrimmed(row.factor)));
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
        m_services.questions.Tell({IDS_NOT_A_NUMBER});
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
    CSettings& settings = m_services.settings;
    const CSettings::CGroup group(settings);
    (void)Set(settings, COMPARED_ORDER, m_edit.Order());
    (void)Set(settings, COMPARED_NAME_WIDTH, m_list->columnWidth(NAME_COLUMN));
    (void)Set(settings, COMPARED_FACTOR_WIDTH, m_list->columnWidth(FACTOR_COLUMN));
    (void)Set(settings, COMPARED_WINDOW_WIDTH, width());
    (void)Set(settings, COMPARED_WINDOW_HEIGHT, height());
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
