#include "platform/ui/DataExchange.h"

#include "platform/ui/Application.h"
#include "platform/ui/Dialog.h"

#include <QAbstractButton>
#include <QButtonGroup>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>

static std::string FormatReal(double value) {
    return SafeFormat("%.15g", value);
}

void CDataExchange::Text(int id, std::string& value, size_t maximumCharacters) {
    if (m_failed)
        return;
    if (!m_save) {
        if (auto* field = m_dialog.Control<QLineEdit>(id); field && maximumCharacters)
            field->setMaxLength(static_cast<int>(maximumCharacters));
        return m_dialog.SetText(id, value);
    }
    std::string text = m_dialog.GetText(id);
    if (maximumCharacters && CountCharacters(text) > maximumCharacters)
        return Fail(id, {61716, {maximumCharacters}});
    value = std::move(text);
}

void CDataExchange::Int(int id, int32_t& value, int32_t lowest, int32_t highest) {
    if (m_failed)
        return;
    if (!m_save)
        return m_dialog.SetText(id, std::to_string(value));
    const std::string text = m_dialog.GetText(id);
    const std::optional<int32_t> number = ParseInt(TrimText(text));
    if (!number)
        return Fail(id, {61712});
    // ParseInt brings what is too large to the nearest 32-bit number.
    const double exact = ParseDouble(TrimText(text)).value_or(*number);
    if (exact < lowest || exact > highest)
        return Fail(id, {61714, {lowest, highest}});
    value = *number;
}

void CDataExchange::Real(int id, double& value, double lowest, double highest) {
    if (m_failed)
        return;
    if (!m_save)
        return m_dialog.SetText(id, FormatReal(value));
    const std::string text = m_dialog.GetText(id);
    const std::optional<double> number = ParseDouble(TrimText(text));
    if (!number)
        return Fail(id, {61713});
    if (*number < lowest || *number > highest)
        return Fail(id, {61715, {FormatReal(lowest), FormatReal(highest)}});
    value = *number;
}

void CDataExchange::Check(int id, bool& value) {
    if (m_failed)
        return;
    if (m_save)
        value = m_dialog.IsChecked(id);
    else
        m_dialog.SetChecked(id, value);
}

void CDataExchange::Radio(int firstId, int32_t& index) {
    auto* first = m_dialog.Control<QAbstractButton>(firstId);
    if (m_failed || !first || !first->group())
        return;
    QButtonGroup* group = first->group();
    const QList<QAbstractButton*> buttons = group->buttons();
    if (m_save) {
        index = static_cast<int32_t>(buttons.indexOf(group->checkedButton()));
        return;
    }
    group->setExclusive(false); // else the last mark could not be taken away
    for (qsizetype i = 0; i < buttons.size(); ++i)
        buttons[i]->setChecked(i == index);
    group->setExclusive(true);
}

void CDataExchange::Index(int id, int32_t& index) {
    if (m_failed)
        return;
    if (auto* box = m_dialog.Control<QComboBox>(id)) {
        if (m_save)
            index = box->currentIndex();
        else
            box->setCurrentIndex(index);
    } else if (auto* list = m_dialog.Control<QListWidget>(id)) {
        if (m_save)
            index = list->currentRow();
        else
            list->setCurrentRow(index);
    }
}

void CDataExchange::Fail(int id, const TMessageText& message) {
    if (m_failed)
        return;
    m_failed = true;
    Application().Questions().Tell(message);
    m_dialog.FocusOn(id);
}
