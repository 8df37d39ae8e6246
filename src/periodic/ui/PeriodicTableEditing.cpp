#include "periodic/ui/PeriodicTable.h"

#include "common/FindBy.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/HotEdit.h"
#include "common/ui/ListRows.h"
#include "periodic/Ids.h"
#include "periodic/ui/ElementTiles.h"
#include "periodic/ui/ReferenceDialogs.h"
#include "services/AccessRights.h"
#include "xraydata/Symbols.h"

#include <QTreeWidget>

// The editors refill the lists, so they open only after a list has finished with the click.
void CPeriodicTable::ConnectEditing() {
    const auto later = [this](auto work) { QMetaObject::invokeMethod(this, work, Qt::QueuedConnection); };
    const auto keyOf = [](const QTreeWidgetItem* row) { return row->data(COLUMN_LINE, Qt::UserRole).toInt(); };
    connect(&m_lines, &QTreeWidget::itemChanged, this, [=, this](QTreeWidgetItem* row) {
        later([this, key = keyOf(row), use = IsTicked(*row, COLUMN_LINE)] { ToggleLineUse(key, use); });
    });
    connect(new CHotEdit(m_lines), &CHotEdit::Activated, this,
            [=, this](QTreeWidgetItem* row) { later([this, key = keyOf(row)] { EditLine(key); }); });
    connect(new CHotEdit(m_properties), &CHotEdit::Activated, this, [=, this](QTreeWidgetItem* row) {
        later([this, index = m_properties.indexOfTopLevelItem(row)] { EditProperty(index); });
    });
    OnCommand(IDC_PERIODIC_APPLY, [this] { ApplyCoefficients(); });
    EnterPresses(IDC_PERIODIC_APPLY, {IDC_PERIODIC_COEFFICIENT, IDC_PERIODIC_STRANGER_VALUE});
    OnCommand(IDC_PERIODIC_STRANGER, [this] { ToggleStranger(); });
}

// No analysis finds an element without the main line of its analytical series.
bool CPeriodicTable::MayGoWithout(int32_t key) {
    const TXrayRecord* line = FindBy(m_element.lines, &TXrayRecord::Xkey, key);
    const bool isAnalysedByK = m_element.properties && m_element.properties->Klead;
    if (!line || !EqualNoCase(line->Line, LineName(isAnalysedByK ? LINE_KA1 : LINE_LA1)))
        return true;
    const std::string symbol = ElementSymbol(m_current);
    return m_services.questions.Ask({IDS_ASK_LEAVE_OUT_MAIN_LINE, {symbol, line->Line, symbol}}, EButtons::OkCancel) ==
           EAnswer::Ok;
}

void CPeriodicTable::ToggleLineUse(int32_t key, bool use) {
    if (m_services.rights.CheckXrayDbRight() && (use || MayGoWithout(key)) && Report(m_editor.SetLineUse(key, use)))
        ReadElement();
    ShowLines();
}

void CPeriodicTable::EditLine(int32_t key) {
    if (!m_services.rights.CheckXrayDbRight())
        return;
    const TXrayRecord* line = FindBy(m_element.lines, &TXrayRecord::Xkey, key);
    if (!line)
        return;
    const std::string copyName = NewLineName(line->Line, m_element.lines);
    const auto titleOf = [this](const std::string& name) {
        return SafeFormat("%s-%s", ElementSymbol(m_current), name);
    };
    TLineValues values = ValuesOfLine(*line);
    const TLineOriginal* original = m_editor.FindLineOriginal(key);
    CXRayLineEditDialog dialog(this, m_services, titleOf(line->Line), IsAddedLine(line->Line), titleOf(copyName),
                               values, original ? *original : values);

    TResult<int32_t> added = 0;
    switch (dialog.DoModal()) {
    case IDOK:
        Report(m_editor.SetLineValues(values));
        break;
    case ID_XRAY_LINE_COPY:
        if (added = m_editor.AddLine(copyName, values); !added)
            Report(added.Error());
        break;
    case ID_XRAY_LINE_DELETE:
        Report(m_editor.RemoveLine(key));
        break;
    default:
        return;
    }
    ReadElement();
    ShowLines();
    if (const TXrayRecord* copy = added ? FindBy(m_element.lines, &TXrayRecord::Xkey, *added) : nullptr)
        m_lines.scrollToItem(m_lines.topLevelItem(static_cast<int>(copy - m_element.lines.data())));
}

void CPeriodicTable::EditProperty(int row) {
    if (row < ROW_KLEAD || !m_element.properties || !m_services.rights.CheckXrayDbRight())
        return;
    if (row == ROW_KLEAD)
        EditKlead();
    else
        EditAssociatedCompound();
    ReadElement();
    ShowProperties();
}

void CPeriodicTable::EditAssociatedCompound() {
    std::string name = m_element.properties->AssocPrint;
    std::string formula = m_element.properties->AssocGrossFormula;
    if (COxideEditDialog(this, m_editor, m_current, name, formula).DoModal() == IDOK)
        Report(m_editor.SetCompound(m_current, name, formula));
}

void CPeriodicTable::EditKlead() {
    bool byKSeries = m_element.properties->Klead;
    if (CKleadEditDialog(this, m_current, byKSeries, m_element.lines).DoModal() == IDOK)
        Report(m_editor.SetKlead(m_current, byKSeries));
}

bool CPeriodicTable::HasTypedCoefficients() const {
    return m_element.properties && (ReadReal(IDC_PERIODIC_COEFFICIENT) != m_element.properties->ConcentrationCoeff ||
                                    ReadReal(IDC_PERIODIC_STRANGER_VALUE) != m_element.properties->Stranger);
}

bool CPeriodicTable::ApplyCoefficients() {
    if (m_element.properties && m_services.rights.CheckXrayDbRight()) {
        for (const int id : {IDC_PERIODIC_COEFFICIENT, IDC_PERIODIC_STRANGER_VALUE})
            if (ReadReal(id).value_or(-1) < 0) {
                ShowFieldError(*Control(id), IDS_NEED_NUMBER_FROM_ZERO);
                return false;
            }
        if (Report(m_editor.SetCoefficients(m_current, *ReadReal(IDC_PERIODIC_COEFFICIENT),
                                            *ReadReal(IDC_PERIODIC_STRANGER_VALUE)))) {
            ReadElement();
            std::erase(m_strangers, m_current);
            if (m_element.properties && IsStranger(m_current, m_element.properties->Stranger))
                m_strangers.push_back(m_current);
            m_tiles->Button(m_current)->update();
        }
    }
    ShowCoefficients();
    UpdateControls();
    return true;
}

void CPeriodicTable::ToggleStranger() {
    ShowCoefficient(IDC_PERIODIC_STRANGER_VALUE, IsChecked(IDC_PERIODIC_STRANGER) ? 1 : 0);
    UpdateControls();
}
