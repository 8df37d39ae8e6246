#include "platform/ui/DataExchange.h"

#include "platform/Ids.h"
#include "platform/ui/Application.h"
#include "platform/ui/Dialog.h"

#include <QAbstractButton>
#include <QAbstractSlider>
#include <QButtonGroup>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QStackedWidget>

#include <algorithm>
#include <charconv>
#include <cmath>

static constexpr double LARGEST_FLOAT = std::numeric_limits<float>::max();

// The number that was meant when this one was stored as a float: 0.1 for 0.100000001490116.
static double AsTyped(double value) {
    if (!(std::abs(value) <= LARGEST_FLOAT) || static_cast<float>(value) != value)
        return value;
    char text[32];
    const char* end = std::to_chars(text, std::end(text), static_cast<float>(value)).ptr;
    std::from_chars(text, end, value);
    return value;
}

std::string FormatReal(double value) {
    return SafeFormat("%.15g", AsTyped(value));
}

template<class... TKinds>
static bool IsOneOf(const QWidget* widget) {
    return (qobject_cast<const TKinds*>(widget) || ...);
}

// Whether the exchange goes on with this control.
bool CDataExchange::Expect(int id, bool suits, const char* defect) {
    if (!m_failed && !suits) {
        m_dialog.ReportControl(id, defect);
        m_failed = true;
    }
    return !m_failed;
}

bool CDataExchange::ExpectText(int id) {
    return Expect(id, IsOneOf<QLineEdit, QPlainTextEdit, QComboBox, QLabel>(m_dialog.Control(id)), "is no field");
}

void CDataExchange::Text(int id, std::string& value) {
    if (!ExpectText(id))
        return;
    if (m_save)
        value = m_dialog.ReadText(id);
    else
        m_dialog.ShowText(id, value);
}

void CDataExchange::Int(int id, int32_t& value, int32_t lowest, int32_t highest) {
    if (!ExpectText(id))
        return;
    if (!m_save)
        return m_dialog.ShowText(id, std::to_string(value));
    const std::string text = m_dialog.ReadText(id);
    const std::optional<int32_t> number = ParseInt(TrimText(text));
    if (!number)
        return Refuse(id, IDS_NEED_WHOLE_NUMBER);
    // ParseInt brings what is too large to the nearest 32-bit number.
    const double exact = ParseDouble(TrimText(text)).value_or(*number);
    if (exact < lowest || exact > highest)
        return Refuse(id, IDS_NEED_WHOLE_NUMBER_IN_RANGE, {lowest, highest});
    value = *number;
}

void CDataExchange::Real(int id, double& value, double lowest, double highest) {
    if (!ExpectText(id))
        return;
    if (!m_save)
        return m_dialog.ShowReal(id, value, FormatReal(value));
    const std::optional<double> typed = ParseDouble(TrimText(m_dialog.GetText(id)));
    if (!typed)
        return Refuse(id, IDS_NEED_NUMBER);
    const CDialog::TShownValue* shown = m_dialog.Unedited(id);
    const double* stored = shown ? std::get_if<double>(&shown->value) : nullptr;
    const auto isAllowed = [&](double number) { return number >= lowest && number <= highest; };
    if (!isAllowed(*typed) && !(stored && isAllowed(*stored)))
        return Refuse(id, IDS_NEED_NUMBER_IN_RANGE, {FormatReal(lowest), FormatReal(highest)});
    value = stored ? *stored : *typed;
}

void CDataExchange::Check(int id, bool& value) {
    const QWidget* widget = m_dialog.Control(id);
    if (!Expect(id, widget && widget->property("checkable").toBool(), "cannot be checked"))
        return;
    if (m_save)
        value = m_dialog.IsChecked(id);
    else
        m_dialog.SetChecked(id, value);
}

// A stored index for which there is no button or row shows as none, and stays until the user chooses one.
void CDataExchange::KeepIndex(int id, int32_t shown, int32_t& index) {
    std::map<int, int32_t>& unshown = m_dialog.m_indexesWithoutRow;
    if (m_save)
        index = shown < 0 && unshown.contains(id) ? unshown[id] : shown;
    else if (shown < 0)
        unshown[id] = index;
    else
        unshown.erase(id);
}

void CDataExchange::Radio(int firstId, int32_t& index) {
    const auto* first = m_dialog.Control<QAbstractButton>(firstId);
    QButtonGroup* group = first ? first->group() : nullptr;
    if (!Expect(firstId, group && group->buttons().front() == first, "is not the first radio button of a group"))
        return;
    const QList<QAbstractButton*> buttons = group->buttons();
    if (!m_save) {
        group->setExclusive(false); // else the last mark could not be taken away
        for (qsizetype i = 0; i < buttons.size(); ++i)
            buttons[i]->setChecked(i == index);
        group->setExclusive(true);
    }
    const auto checked = std::find_if(buttons.begin(), buttons.end(), std::mem_fn(&QAbstractButton::isChecked));
    KeepIndex(firstId, checked == buttons.end() ? -1 : static_cast<int32_t>(checked - buttons.begin()), index);
}

void CDataExchange::Index(int id, int32_t& index) {
    const bool suits = IsOneOf<QComboBox, QListWidget, QStackedWidget>(m_dialog.Control(id));
    if (!Expect(id, suits, "has no index"))
        return;
    if (!m_save)
        m_dialog.SetIndex(id, index);
    if (!m_dialog.Control<QAbstractSlider>(id))
        KeepIndex(id, m_dialog.GetIndex(id), index);
    else if (m_save)
        index = m_dialog.GetIndex(id);
}

// These texts begin with the field's name.
void CDataExchange::Refuse(int id, int text, std::vector<TTextArgument> arguments) {
    const std::string name = m_dialog.Control(id)->accessibleName().toStdString();
    arguments.insert(arguments.begin(), name.empty() ? name : name + "\n\n");
    Fail(id, {text, std::move(arguments)});
}

void CDataExchange::Fail(int id, const TMessageText& message) {
    if (m_failed)
        return;
    m_failed = true;
    Application().Questions().Tell(message);
    m_dialog.FocusOn(id);
}
