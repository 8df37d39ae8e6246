// The operations of CDialog that read and set its controls.

#include "platform/ui/Dialog.h"

#include "platform/ui/DialogItems.h"
#include "platform/ui/QtText.h"
#include "platform/ui/TextLabel.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QGroupBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QScopedValueRollback>

// The property that holds a control's text; null when it has none.
static const char* TextProperty(const QWidget& widget) {
    for (const char* name : {"plainText", "currentText", "text", "title"})
        if (widget.metaObject()->indexOfProperty(name) >= 0)
            return name;
    return nullptr;
}

static const char* IndexProperty(const QWidget& widget) {
    for (const char* name : {"currentIndex", "currentRow"})
        if (widget.metaObject()->indexOfProperty(name) >= 0)
            return name;
    return nullptr;
}

// Whether the control takes "&" for the mark of an access key.
static bool HasCaption(const QWidget& widget) {
    const auto* label = qobject_cast<const QLabel*>(&widget);
    return label ? label->buddy() != nullptr
                 : qobject_cast<const QAbstractButton*>(&widget) || qobject_cast<const QGroupBox*>(&widget);
}

std::string CDialog::GetText(int id) const {
    const QWidget* widget = FindControl(id);
    if (!widget || !TextProperty(*widget)) {
        ReportControl(id, "has no text");
        return {};
    }
    QString text = widget->property(TextProperty(*widget)).toString();
    if (const auto* label = qobject_cast<const QLabel*>(widget); label && label->wordWrap())
        text.remove(BREAK_MARK);
    return (HasCaption(*widget) ? WithoutAccessKey(text) : text).toStdString();
}

void CDialog::SetText(int id, std::string_view text) {
    QWidget* widget = FindControl(id);
    if (!widget || !TextProperty(*widget))
        return ReportControl(id, "has no text");
    const QScopedValueRollback filling(m_filling, true);
    const auto* label = qobject_cast<const QLabel*>(widget);
    const QString shown = label && label->wordWrap() ? BreakableText(text) : QtText(text);
    if (auto* box = qobject_cast<QComboBox*>(widget); box && !box->isEditable())
        box->setCurrentIndex(box->findText(shown));
    else
        widget->setProperty(TextProperty(*widget), HasCaption(*widget) ? AsCaption(shown) : shown);
    if (auto* field = qobject_cast<QLineEdit*>(widget); field && !field->hasFocus())
        field->setCursorPosition(0); // a text that is too long shows its beginning
}

void CDialog::SetCaption(int id, std::string_view caption) {
    QWidget* widget = FindControl(id);
    if (!widget || !HasCaption(*widget))
        return SetText(id, WithoutAccessKey(QtText(caption)).toStdString());
    widget->setProperty(TextProperty(*widget), QtText(caption));
    if (auto* label = qobject_cast<QLabel*>(widget))
        NameControl(*label, *label->buddy());
}

const CDialog::TShownValue* CDialog::Unedited(int id) const {
    const auto shown = m_shown.find(id);
    return shown != m_shown.end() && shown->second.text == GetText(id) ? &shown->second : nullptr;
}

bool CDialog::IsEdited(int id) const {
    return !Unedited(id);
}

void CDialog::ShowReal(int id, double value, std::string_view text) {
    SetText(id, text);
    m_shown[id] = {GetText(id), value};
}

std::optional<double> CDialog::ReadReal(int id) const {
    const std::optional<double> typed = ParseDouble(TrimText(GetText(id)));
    const TShownValue* shown = typed ? Unedited(id) : nullptr;
    const double* stored = shown ? std::get_if<double>(&shown->value) : nullptr;
    return stored ? *stored : typed;
}

void CDialog::ShowText(int id, std::string_view value) {
    SetText(id, value);
    m_shown[id] = {GetText(id), std::string(value)};
}

std::string CDialog::ReadText(int id) const {
    const TShownValue* shown = Unedited(id);
    const std::string* stored = shown ? std::get_if<std::string>(&shown->value) : nullptr;
    return stored ? *stored : GetText(id);
}

int CDialog::GetIndex(int id) const {
    if (const QWidget* widget = FindControl(id); widget && IndexProperty(*widget))
        return widget->property(IndexProperty(*widget)).toInt();
    ReportControl(id, "has no index");
    return -1;
}

void CDialog::SetIndex(int id, int index) {
    QWidget* widget = FindControl(id);
    if (!widget || !IndexProperty(*widget))
        return ReportControl(id, "has no index");
    const QScopedValueRollback filling(m_filling, true);
    widget->setProperty(IndexProperty(*widget), index);
}

bool CDialog::IsChecked(int id) const {
    if (const QWidget* widget = FindControl(id); widget && widget->property("checkable").toBool())
        return widget->property("checked").toBool();
    ReportControl(id, "cannot be checked");
    return false;
}

void CDialog::SetChecked(int id, bool checked) {
    QWidget* widget = FindControl(id);
    if (!widget || !widget->property("checkable").toBool())
        return ReportControl(id, "cannot be checked");
    widget->setProperty("checked", checked);
}

void CDialog::SetPicture(int id, int picture) {
    if (QWidget* widget = NeedControl(id))
        ShowPicture(*widget, picture);
}

void CDialog::SetSign(int id, EIcon icon) {
    if (QWidget* widget = NeedControl(id))
        ShowSign(*widget, icon);
}

void CDialog::SetReadOnly(int id, bool readOnly) {
    if (QWidget* widget = NeedControl(id))
        MakeReadOnly(*widget, readOnly);
}

void CDialog::Enable(std::span<const int> ids, bool enable) {
    for (const int id : ids)
        if (QWidget* widget = NeedControl(id))
            widget->setEnabled(enable);
}

void CDialog::Show(std::span<const int> ids, bool show) {
    for (const int id : ids)
        if (QWidget* widget = NeedControl(id))
            widget->setVisible(show);
}

void CDialog::FocusOn(int id) {
    FocusOn(id, 0, -1);
}

void CDialog::FocusOn(int id, int first, int last) {
    QWidget* widget = NeedControl(id);
    if (!widget)
        return;
    widget->setFocus();
    if (!TextProperty(*widget))
        return;
    const std::string text = GetText(id);
    const int begin = static_cast<int>(QtText(std::string_view(text).substr(0, first)).size());
    const int end = static_cast<int>(QtText(std::string_view(text).substr(0, last)).size());
    if (auto* box = qobject_cast<QComboBox*>(widget); box && box->isEditable())
        widget = box->lineEdit();
    if (auto* field = qobject_cast<QLineEdit*>(widget)) {
        field->setSelection(begin, end - begin);
    } else if (auto* lines = qobject_cast<QPlainTextEdit*>(widget)) {
        QTextCursor cursor = lines->textCursor();
        cursor.setPosition(begin);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        lines->setTextCursor(cursor);
    }
}

void CDialog::OnChange(int id, std::function<void()> handler) {
    QWidget* widget = FindControl(id);
    const auto run = [this, handler = std::move(handler)] {
        if (!m_filling)
            handler();
    };
    if (auto* box = qobject_cast<QComboBox*>(widget)) {
        connect(box, &QComboBox::activated, this, run);
        if (box->isEditable())
            connect(box->lineEdit(), &QLineEdit::textEdited, this, run);
    } else if (auto* field = qobject_cast<QLineEdit*>(widget)) {
        connect(field, &QLineEdit::textEdited, this, run);
    } else if (auto* lines = qobject_cast<QPlainTextEdit*>(widget)) {
        connect(lines, &QPlainTextEdit::textChanged, this, run);
    } else if (auto* list = qobject_cast<QAbstractItemView*>(widget); list && list->selectionModel()) {
        connect(list->selectionModel(), &QItemSelectionModel::selectionChanged, this, run);
    } else if (auto* button = qobject_cast<QAbstractButton*>(widget); button && button->isCheckable()) {
        connect(button, &QAbstractButton::clicked, this, run);
    } else if (auto* group = qobject_cast<QGroupBox*>(widget); group && group->isCheckable()) {
        connect(group, &QGroupBox::clicked, this, run);
    } else if (auto* date = qobject_cast<QDateTimeEdit*>(widget)) {
        connect(date, &QDateTimeEdit::dateTimeChanged, this, run);
    } else {
        ReportControl(id, "reports no changes");
    }
}
