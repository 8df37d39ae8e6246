#include "platform/ui/Dialog.h"

#include "platform/ui/Application.h"
#include "platform/ui/CommandRouter.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"
#include "platform/ui/WindowQuestions.h"

#include <QComboBox>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTreeWidget>
#include <QWindow>

#include <algorithm>

static const TDialogResource& DialogResource(int id) {
    static constexpr TDialogResource Missing = {0, "", 100, 50, {}};
    const TDialogResource* resource = CurrentResources().Dialog(id);
    return resource ? *resource : Missing;
}

CDialog::CDialog(int id, QWidget* parent) : QDialog(parent), m_id(id) {
    const TDialogResource& resource = DialogResource(id);
    if (HasStyle(resource.style, EStyle::Child))
        setWindowFlags(Qt::Widget);
    else if (HasStyle(resource.style, EStyle::HelpButton))
        setWindowFlag(Qt::WindowContextHelpButtonHint);
    setWindowTitle(QtText(resource.caption));
    if (resource.picture)
        setWindowIcon(LoadIcon(resource.picture));

    m_controls = MakeControls(resource, *this);
    PlaceControls(resource, m_controls, *this);
    m_size = size();
    for (const TDialogControl& control : m_controls)
        ConnectButton(control);
    if (HasStyle(resource.style, EStyle::Resizable))
        setMinimumSize(size());
    else if (!HasStyle(resource.style, EStyle::Child))
        setFixedSize(size());
}

CDialog::~CDialog() = default;

int CDialog::DoModal() {
    setModal(true);
    if (const QWidget* front = Application().FrontWindow(); !parentWidget() && front) {
        create(); // without a parent it still stays before the window in front
        windowHandle()->setTransientParent(front->windowHandle());
    }
    const CQuestionCursor cursor;
    return exec();
}

void CDialog::Create() {
    if (m_created)
        return;
    m_created = true;
    const bool focusFirst = OnInitDialog();
    UpdateData(false);
    if (focusFirst && isWindow())
        FocusFirst();
}

void CDialog::FocusFirst() {
    for (const TDialogControl& control : m_controls) {
        QWidget* widget = control.widget;
        if (!widget->isHidden() && widget->isEnabled() && (widget->focusPolicy() & Qt::TabFocus))
            return widget->setFocus(Qt::TabFocusReason);
    }
}

void CDialog::EndDialog(int result) {
    if (isWindow())
        done(result);
    else
        setResult(result);
}

bool CDialog::UpdateData(bool save) {
    if (save)
        Create(); // a page that nobody has looked at has its values too
    const QScopedValueRollback filling(m_filling, m_filling || !save);
    CDataExchange exchange(*this, save);
    DoDataExchange(exchange);
    return !exchange.HasFailed();
}

QWidget* CDialog::FindControl(int id) const {
    const auto found = std::find_if(m_controls.begin(), m_controls.end(),
                                    [id](const TDialogControl& control) { return control.resource.id == id; });
    return found == m_controls.end() ? nullptr : found->widget;
}

void CDialog::ConnectButton(const TDialogControl& control) {
    if (auto* button = qobject_cast<QAbstractButton*>(control.widget))
        connect(button, &QAbstractButton::clicked, this, [this, id = control.resource.id] { OnButton(id); });
    // Where no button is the default one, Qt would make the first one so.
    if (auto* button = qobject_cast<QPushButton*>(control.widget); button && !DefaultButton())
        button->setAutoDefault(false);
}

// Qt puts nothing behind a widget that never has the focus.
static QWidget* FocusBefore(QWidget* widget) {
    QWidget* before = widget->previousInFocusChain();
    while (before != widget && before->focusPolicy() == Qt::NoFocus)
        before = before->previousInFocusChain();
    return before;
}

void CDialog::PlaceControl(int id, QWidget* widget) {
    for (TDialogControl& control : m_controls) {
        if (control.resource.id != id)
            continue;
        widget->setParent(this);
        widget->setObjectName(control.widget->objectName());
        widget->setGeometry(control.widget->geometry());
        widget->setWhatsThis(control.widget->whatsThis());
        widget->setEnabled(control.widget->isEnabled());
        widget->setVisible(!control.widget->isHidden());
        for (const TDialogControl& other : m_controls)
            if (auto* label = qobject_cast<QLabel*>(other.widget); label && label->buddy() == control.widget)
                label->setBuddy(widget);
        setTabOrder(FocusBefore(control.widget), widget);
        delete std::exchange(control.widget, widget);
        ConnectButton(control);
    }
}

void CDialog::TabAt(QWidget& place) {
    QWidget* before = FocusBefore(&place);
    for (const TDialogControl& control : m_controls) {
        if (control.widget->focusPolicy() == Qt::NoFocus)
            continue;
        setTabOrder(before, control.widget);
        before = control.widget;
    }
}

QWidget* CDialog::CloneControl(int id, int newId, QPoint offset) {
    for (const TDialogControl& control : m_controls) {
        if (control.resource.id != id)
            continue;
        TDialogControl clone = control;
        clone.resource.id = newId;
        clone.resource.text = "";
        clone.widget = MakeControl(clone.resource, m_id, *this);
        clone.widget->setGeometry(control.widget->geometry().translated(offset));
        clone.widget->setFont(control.widget->font());
        clone.widget->show();
        ConnectButton(clone);
        m_controls.push_back(clone);
        return clone.widget;
    }
    return nullptr;
}

void CDialog::RemoveControl(int id) {
    std::erase_if(m_controls, [id](const TDialogControl& control) {
        if (control.resource.id == id)
            delete control.widget;
        return control.resource.id == id;
    });
}

void CDialog::MakeRoom(QRect place, QSize needed) {
    const QSize extra = (needed - place.size()).expandedTo({0, 0});
    for (const TDialogControl& control : m_controls) {
        QRect its = control.widget->geometry();
        const bool canGrow = control.resource.kind != EControl::Picture;
        if (its.left() > place.right())
            its.translate(extra.width(), 0);
        else if (canGrow && its.left() <= place.left() && its.right() >= place.right())
            its.setRight(its.right() + extra.width());
        if (its.top() > place.bottom())
            its.translate(0, extra.height());
        else if (canGrow && its.top() <= place.top() && its.bottom() >= place.bottom())
            its.setBottom(its.bottom() + extra.height());
        control.widget->setGeometry(its);
    }
    Grow(extra);
}

void CDialog::ShiftWindowsDown(int firstId, int offset) {
    const QWidget* first = FindControl(firstId);
    if (!first)
        return;
    bool follows = false;
    for (const TDialogControl& control : m_controls)
        if (follows |= control.widget == first; follows)
            control.widget->move(control.widget->pos() + QPoint(0, offset));
    Grow({0, offset});
}

void CDialog::Grow(QSize extra) {
    m_size += extra;
    const QSize now = size() + extra;
    const bool hasMaximum = maximumSize() == size();
    if (minimumSize() == size())
        setMinimumSize(now);
    if (hasMaximum)
        setMaximumSize(now);
    resize(now);
    updateGeometry(); // what holds a pane follows
}

void CDialog::MakeRoomForText(int id) {
    if (const QWidget* label = FindControl(id))
        MakeRoom(label->geometry(), QSize(label->width(), label->heightForWidth(label->width())));
}

CCommandRouter& CDialog::Commands() {
    if (!m_commands)
        m_commands = new CCommandRouter(*this, [this] { return std::vector<CCommandTarget*>{this}; });
    return *m_commands;
}

void CDialog::OnButton(int id) {
    if (HandlesCommand(id))
        RunCommand(id);
    else if (id == IDOK)
        OnOK();
    else if (id == IDCANCEL)
        OnCancel();
    else if (id == IDHELP)
        OnHelp();
}

void CDialog::OnOK() {
    if (UpdateData())
        EndDialog(IDOK);
}

void CDialog::OnCancel() {
    EndDialog(IDCANCEL);
}

void CDialog::OnHelp() {
    Application().Help().ShowTopic(CHelp::DialogTopic(m_id));
}

void CDialog::reject() {
    OnButton(IDCANCEL);
}

void CDialog::setVisible(bool visible) {
    if (visible)
        Create();
    QDialog::setVisible(visible);
}

QPushButton* CDialog::DefaultButton() const {
    for (const TDialogControl& control : m_controls)
        if (auto* button = qobject_cast<QPushButton*>(control.widget); button && button->isDefault())
            return button;
    return nullptr;
}

std::string CDialog::GetText(int id) const {
    const QWidget* widget = FindControl(id);
    if (const auto* field = qobject_cast<const QPlainTextEdit*>(widget))
        return field->toPlainText().toStdString();
    if (const auto* box = qobject_cast<const QComboBox*>(widget))
        return box->currentText().toStdString();
    if (const auto* group = qobject_cast<const QGroupBox*>(widget))
        return group->title().toStdString();
    return widget ? widget->property("text").toString().toStdString() : std::string();
}

void CDialog::SetText(int id, std::string_view text) {
    const QScopedValueRollback filling(m_filling, true);
    QWidget* widget = FindControl(id);
    if (auto* field = qobject_cast<QPlainTextEdit*>(widget))
        field->setPlainText(QtText(text));
    else if (auto* box = qobject_cast<QComboBox*>(widget); box && !box->isEditable())
        box->setCurrentIndex(box->findText(QtText(text)));
    else if (box)
        box->setEditText(QtText(text));
    else if (auto* group = qobject_cast<QGroupBox*>(widget))
        group->setTitle(QtText(text));
    else if (widget)
        widget->setProperty("text", QtText(text));
}

bool CDialog::IsChecked(int id) const {
    const auto* button = Control<QAbstractButton>(id);
    return button && button->isChecked();
}

void CDialog::SetPicture(int id, int picture) {
    if (QWidget* widget = FindControl(id))
        ShowPicture(*widget, picture);
}

void CDialog::SetChecked(int id, bool checked) {
    if (auto* button = Control<QAbstractButton>(id))
        button->setChecked(checked);
}

void CDialog::SetReadOnly(int id, bool readOnly) {
    if (QWidget* widget = FindControl(id))
        MakeReadOnly(*widget, readOnly);
}

void CDialog::Enable(std::span<const int> ids, bool enable) {
    for (const int id : ids)
        if (QWidget* widget = FindControl(id))
            widget->setEnabled(enable);
}

void CDialog::Show(std::span<const int> ids, bool show) {
    for (const int id : ids)
        if (QWidget* widget = FindControl(id))
            widget->setVisible(show);
}

void CDialog::FocusOn(int id) {
    FocusOn(id, 0, -1);
}

void CDialog::FocusOn(int id, int first, int last) {
    QWidget* widget = FindControl(id);
    if (!widget)
        return;
    widget->setFocus();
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
    } else if (auto* list = qobject_cast<QListWidget*>(widget)) {
        connect(list, &QListWidget::itemSelectionChanged, this, run);
    } else if (auto* tree = qobject_cast<QTreeWidget*>(widget)) {
        connect(tree, &QTreeWidget::itemSelectionChanged, this, run);
    }
}

// A page leaves Enter and Escape to the dialog around it.
void CDialog::keyPressEvent(QKeyEvent* event) {
    const bool isPage = !isWindow() && qobject_cast<QDialog*>(window());
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (event->key() == Qt::Key_F1 && event->modifiers() == Qt::NoModifier) {
        OnHelp();
    } else if (isPage && !isEnter) {
        event->ignore();
    } else if (isEnter) {
        auto* button = qobject_cast<QPushButton*>(focusWidget());
        if (!button || button->isCheckable())
            button = DefaultButton();
        if (button && button->isVisible())
            button->click();
        else
            event->setAccepted(!isPage);
    } else {
        QDialog::keyPressEvent(event);
    }
}
