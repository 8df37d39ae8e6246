#include "platform/ui/Dialog.h"

#include "platform/Defects.h"
#include "platform/ui/Application.h"
#include "platform/ui/CommandRouter.h"
#include "platform/ui/Companion.h"
#include "platform/ui/DialogScroll.h"
#include "platform/ui/DialogStructure.h"
#include "platform/ui/PartLayout.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"
#include "platform/ui/WindowQuestions.h"

#include <QApplication>
#include <QBoxLayout>
#include <QContextMenuEvent>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QScreen>
#include <QWhatsThis>
#include <QWindow>

#include <algorithm>

static const TDialogResource& DialogResource(int id) {
    static const TDialogResource missing = {0, "", 100, 50, {}};
    const TDialogResource* resource = CurrentResources().Dialog(id);
    if (!resource)
        ReportDefect(SafeFormat("The resource library has no dialog %d.", id));
    return resource ? *resource : missing;
}

CDialog::CDialog(int id, QWidget* parent) : QDialog(parent), m_id(id) {
    const TDialogResource& resource = DialogResource(id);
    const bool isChild = HasStyle(resource.style, EStyle::Child);
    const bool isResizable = HasStyle(resource.style, EStyle::Resizable);
    if (isChild)
        setWindowFlags(Qt::Widget);
    else if (HasStyle(resource.style, EStyle::Tool))
        setWindowFlags(Qt::Tool);
    if (!isChild && HasStyle(resource.style, EStyle::HelpButton))
        setWindowFlag(Qt::WindowContextHelpButtonHint);
    setWindowTitle(QtText(*resource.caption || isChild ? resource.caption : Application().Name()));
    if (resource.picture)
        setWindowIcon(LoadIcon(resource.picture));

    if (resource.HasCoordinates()) {
        m_controls = MakeControls(resource, *this);
        PlaceControls(resource, m_controls, *this);
        m_size = size();
        if (isResizable)
            setMinimumSize(size());
        else if (!isChild)
            setFixedSize(size());
    } else {
        m_controls = MakeParts(resource.content, id, *this);
        if (!isChild || HasStyle(resource.style, EStyle::Padded))
            layout()->unsetContentsMargins();
        if (!isChild && !isResizable)
            layout()->setSizeConstraint(QLayout::SetFixedSize);
        if (auto* ok = Control<QPushButton>(IDOK); ok && !DefaultButton())
            ok->setDefault(true);
    }
    for (const TDialogControl& control : m_controls)
        ConnectButton(control);
    // Outside a dialog's window, Qt would end the button's being the default one when it loses the focus.
    if (QPushButton* button = isChild ? DefaultButton() : nullptr)
        button->setAutoDefault(false);
}

// Controls lose the focus while QDialog goes, and some signal it. The handlers' objects are gone by then.
CDialog::~CDialog() {
    for (const QObject* child : findChildren<QObject*>())
        child->disconnect(this);
}

QSize CDialog::sizeHint() const {
    return m_size.isValid() ? m_size : QDialog::sizeHint();
}

int CDialog::DoModal() {
    setModal(true);
    if (const QWidget* front = Application().FrontWindow(); !parentWidget() && front) {
        create(); // without a parent it still stays before the window in front
        windowHandle()->setTransientParent(front->windowHandle());
    }
    const CQuestionCursor cursor;
    const int result = exec();
    return result ? result : IDCANCEL;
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

// Enter presses the button that has the focus. So that it does nothing unexpected, the focus begins at the first
// control that takes input, else at a button that ends the dialog.
void CDialog::FocusFirst() {
    enum class ERank { Never, Any, Cancel, Default, Input };
    const auto rank = [this](const TDialogControl& control) {
        const QWidget* widget = control.widget;
        const auto* button = qobject_cast<const QPushButton*>(widget);
        if (!widget->isVisibleTo(this) || !widget->isEnabled() || !(widget->focusPolicy() & Qt::TabFocus))
            return ERank::Never;
        if (!layout() || (button ? button->isCheckable() : !widget->property("readOnly").toBool()))
            return ERank::Input; // a dialog with coordinates begins with its first control, whatever that is
        return button && button->isDefault()     ? ERank::Default
               : control.resource.id == IDCANCEL ? ERank::Cancel
                                                 : ERank::Any;
    };
    const auto best = std::ranges::max_element(m_controls, {}, rank);
    if (best != m_controls.end() && rank(*best) != ERank::Never)
        best->widget->setFocus(Qt::TabFocusReason);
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

QWidget* CDialog::NeedControl(int id) const {
    QWidget* widget = FindControl(id);
    if (!widget)
        ReportDefect(SafeFormat("Dialog %d has no control %d.", m_id, id));
    return widget;
}

void CDialog::ReportControl(int id, std::string_view defect) const {
    if (NeedControl(id))
        ReportDefect(SafeFormat("Control %d of dialog %d %s.", id, m_id, defect));
}

// An access key presses its button a moment later, when a modal dialog may have come over it.
static bool CanBePressed(const QAbstractButton& button) {
    const QWidget* modal = QApplication::activeModalWidget();
    const QObject* outer = &button;
    while (outer && outer != modal)
        outer = outer->parent();
    return button.isEnabled() && (outer || !modal);
}

void CDialog::ConnectButton(const TDialogControl& control) {
    if (auto* group = qobject_cast<QGroupBox*>(control.widget))
        connect(group, &QGroupBox::clicked, this, [this, id = control.resource.id] { OnButton(id); });
    if (auto* button = qobject_cast<QAbstractButton*>(control.widget))
        connect(button, &QAbstractButton::clicked, this, [this, button, id = control.resource.id] {
            if (CanBePressed(*button))
                OnButton(id);
        });
    // Where no button is the default one, Qt would make the first one so.
    if (auto* button = qobject_cast<QPushButton*>(control.widget); button && !DefaultButton())
        button->setAutoDefault(false);
}

// Moves a widget and all in it to where `place` stands in the tab order.
static void MoveInTabOrder(QWidget& widget, QWidget& place) {
    const auto belongs = [&](const QWidget* other) { return other == &widget || widget.isAncestorOf(other); };
    const auto isStop = [](const QWidget* other) {
        return other->focusPolicy() != Qt::NoFocus && !other->focusProxy();
    };
    std::vector<QWidget*> stops;
    QWidget* next = &widget;
    do {
        if (belongs(next) && isStop(next))
            stops.push_back(next);
        next = next->nextInFocusChain();
    } while (next != &widget);

    // Qt puts nothing behind a widget that never has the focus.
    QWidget* before = place.previousInFocusChain();
    while (before != &place && (!isStop(before) || belongs(before)))
        before = before->previousInFocusChain();
    for (QWidget* stop : stops)
        QWidget::setTabOrder(std::exchange(before, stop), stop);
}

void CDialog::PlaceControl(int id, QWidget* widget) {
    QWidget* former = NeedControl(id);
    widget->setParent(former ? former->parentWidget() : this);
    if (!former)
        return;
    widget->setObjectName(former->objectName());
    widget->setGeometry(former->geometry());
    widget->setWhatsThis(former->whatsThis());
    if (!former->toolTip().isEmpty())
        widget->setToolTip(former->toolTip());
    if (!former->accessibleName().isEmpty())
        widget->setAccessibleName(former->accessibleName());
    if (!former->isEnabledTo(former->parentWidget()))
        widget->setEnabled(false);
    if (CPartItem* item = CPartItem::Of(*former))
        item->SetWidget(*widget);
    for (QLabel* label : findChildren<QLabel*>())
        if (label->buddy() == former)
            label->setBuddy(widget);
    for (CCompanion* companion : findChildren<CCompanion*>())
        companion->Replace(*former, *widget);
    widget->setVisible(!former->isHidden());
    widget->updateGeometry();
    MoveInTabOrder(*widget, *former);

    ForgetControlsIn(*former);
    for (TDialogControl& control : m_controls)
        if (control.widget == former) {
            control.widget = widget;
            ConnectButton(control);
        }
    delete former;
}

void CDialog::ForgetControlsIn(const QWidget& container) {
    std::erase_if(m_controls, [&](const TDialogControl& control) {
        const bool isInIt = control.widget != &container && container.isAncestorOf(control.widget);
        if (isInIt)
            m_shown.erase(control.resource.id);
        return isInIt;
    });
}

void CDialog::TabAt(QWidget& place) {
    MoveInTabOrder(*this, place);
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
    const TDialogResource* resource = CurrentResources().Dialog(m_id);
    auto* around = isWindow() ? nullptr : qobject_cast<CDialog*>(window());
    if (around && resource && !resource->help)
        around->OnHelp();
    else
        Application().Help().ShowTopic(DialogTopic(m_id));
}

void CDialog::reject() {
    OnButton(IDCANCEL);
}

void CDialog::setVisible(bool visible) {
    if (visible)
        Create();
    if (visible && !isVisible() && layout()) {
        ensurePolished();
        SettleLayouts(*this);
        if (!testAttribute(Qt::WA_Resized))
            FitToContent();
        else if (isWindow())
            ScrollWhatDoesNotFit(*this, Room());
    }
    QDialog::setVisible(visible);
}

QSize CDialog::Room() const {
    return screen()->availableSize() - QSize(0, 2 * fontMetrics().height()); // less the title
}

// Qt itself would give a window two thirds of the screen at most.
void CDialog::FitToContent() {
    if (!isWindow())
        return;
    ScrollWhatDoesNotFit(*this, Room());
    resize(sizeHint().expandedTo(isVisible() ? size() : QSize()).boundedTo(Room()));
}

// A dialog that shows more than before may no longer fit.
bool CDialog::event(QEvent* event) {
    if (event->type() == QEvent::LayoutRequest && isWindow() && isVisible() && layout())
        ScrollWhatDoesNotFit(*this, Room());
    return QDialog::event(event);
}

// QDialog would offer "What's This?" here, and the next click would go to that. Shift+F1 does the same.
void CDialog::contextMenuEvent(QContextMenuEvent* event) {
    event->ignore();
}

// The controls get the new font one by one, and the width of a label depends on the others.
void CDialog::changeEvent(QEvent* event) {
    QDialog::changeEvent(event);
    const auto layOut = [this] {
        SettleLayouts(*this);
        FitToContent();
    };
    if (event->type() == QEvent::FontChange && layout() && isVisible())
        QMetaObject::invokeMethod(this, layOut, Qt::QueuedConnection);
}

void CDialog::EnterPresses(int button, std::initializer_list<int> fields) {
    for (const int field : fields)
        m_enterButtons[NeedControl(field)] = button;
}

QPushButton* CDialog::EnterButton() const {
    const auto own = m_enterButtons.find(focusWidget());
    return own == m_enterButtons.end() ? DefaultButton() : Control<QPushButton>(own->second);
}

QPushButton* CDialog::DefaultButton() const {
    for (const TDialogControl& control : m_controls)
        if (auto* button = qobject_cast<QPushButton*>(control.widget); button && button->isDefault())
            return button;
    return nullptr;
}

// A page leaves Enter and Escape to the dialog around it.
void CDialog::keyPressEvent(QKeyEvent* event) {
    const bool isPage = !isWindow() && qobject_cast<QDialog*>(window());
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (event->key() == Qt::Key_F1 && event->modifiers() == Qt::NoModifier) {
        OnHelp();
    } else if (event->key() == Qt::Key_F1 && event->modifiers() == Qt::ShiftModifier) {
        QWhatsThis::enterWhatsThisMode(); // a control that has the focus and a text shows that instead
    } else if (isPage && !isEnter) {
        event->ignore();
    } else if (isEnter) {
        auto* button = qobject_cast<QPushButton*>(focusWidget());
        if (!button || button->isCheckable())
            button = EnterButton();
        if (button && button->isVisible())
            button->click();
        else
            event->setAccepted(!isPage);
    } else {
        QDialog::keyPressEvent(event);
    }
}
