#include "program/RandomHands.h"

#include "program/SavedFiles.h"
#include "program/Screen.h"

#include "platform/ui/Dialog.h"
#include "platform/ui/QtText.h"

#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QClipboard>
#include <QColorDialog>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QMenu>
#include <QMessageBox>
#include <QPageSetupDialog>
#include <QPlainTextEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>

#include <QTest>
#include <QTimer>
#include <QWindow>

namespace fs = std::filesystem;

// None of them, taken as a path, leads out of the working folder.
constexpr const char* USUAL_TEXTS[] = {"1", "2", "3", "5", "10", "20", "40", "0.5", "6.4", "Fe", "Cu", "Flange"};
constexpr const char* ODD_TEXTS[] = {
    "",    " ",     "0",   "-1",      "1e308",  "1e-308", "2147483647", "99999999999", "nan",     "inf",
    "1,5", "%s %n", "a/b", "a\\b:*?", "\"';--", "<b>&",   "Жé語",       "Fe 70 Cr 30", "Default", "."};
constexpr int LONG_TEXT = 300; // more than a file's name may have

constexpr Qt::Key KEYS[] = {Qt::Key_Left,   Qt::Key_Right,  Qt::Key_Up,       Qt::Key_Down,  Qt::Key_Home, Qt::Key_End,
                            Qt::Key_PageUp, Qt::Key_Return, Qt::Key_PageDown, Qt::Key_Space, Qt::Key_Tab,  Qt::Key_F2,
                            Qt::Key_Insert, Qt::Key_Delete, Qt::Key_Escape,   Qt::Key_Menu,  Qt::Key_K,    Qt::Key_L,
                            Qt::Key_A,      Qt::Key_C,      Qt::Key_V,        Qt::Key_5,     Qt::Key_F5,   Qt::Key_F6};

// For what is selected or typed.
constexpr QKeyCombination EDIT_KEYS[] = {Qt::CTRL | Qt::Key_V, Qt::CTRL | Qt::Key_V, Qt::CTRL | Qt::Key_C,
                                         Qt::CTRL | Qt::Key_X, Qt::CTRL | Qt::Key_A, Qt::CTRL | Qt::Key_Z};

template<class... TKinds>
static bool IsOneOf(const QObject* object) {
    return (qobject_cast<const TKinds*>(object) || ...);
}

std::vector<QWidget*> CRandomHands::ControlsOf(QWidget& window) {
    std::vector<QWidget*> controls;
    const std::function<void(QWidget&)> visit = [&](QWidget& widget) {
        const bool isWhole = IsOneOf<QComboBox, QAbstractSpinBox, QPlainTextEdit, QAbstractButton>(&widget);
        const auto* group = qobject_cast<QGroupBox*>(&widget);
        bool hasParts = false;
        for (QWidget* part : widget.findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
            if (isWhole || part->isWindow() || !part->isVisible())
                continue;
            hasParts = true;
            if (part->isEnabled())
                visit(*part);
        }
        const bool isMute = IsOneOf<QLabel>(&widget) || widget.metaObject() == &QFrame::staticMetaObject;
        if ((!hasParts && !isMute) || IsOneOf<QAbstractItemView, QTabBar>(&widget) || (group && group->isCheckable()))
            controls.push_back(&widget);
    };
    visit(window);
    if (auto* dialog = qobject_cast<CDialog*>(&window))
        for (const int id : {IDOK, IDCANCEL})
            std::erase(controls, dialog->Control(id));
    return controls;
}

// The same in every window of its kind. The buttons of the elements, which have no numbers, count as one.
static std::string KindOf(const QWidget& control) {
    std::string kind = control.metaObject()->className() + control.objectName().toStdString();
    for (const QWidget* outer = &control; !outer->isWindow(); outer = outer->parentWidget())
        if (const auto* dialog = qobject_cast<const CDialog*>(outer->parentWidget()))
            return kind + " in " + std::to_string(dialog->Id());
    return kind;
}

int CRandomHands::UsesOf(const QWidget& control) const {
    const auto found = m_uses.find(KindOf(control));
    return found == m_uses.end() ? 0 : found->second;
}

bool CRandomHands::HasNews(QWidget& window) const {
    return qobject_cast<CDialog*>(&window) &&
           std::ranges::any_of(ControlsOf(window), [this](const QWidget* control) { return UsesOf(*control) == 0; });
}

void CRandomHands::Step(const QWidget& control, const std::string& what) {
    m_dice.Step(SafeFormat("%s, %s %s: %s", CScreen::Describe(*control.window()), control.metaObject()->className(),
                           control.objectName().toStdString(), what));
}

void CRandomHands::Use(QWidget& window) {
    if (auto* menu = qobject_cast<QMenu*>(&window))
        return Choose(*menu);
    if (auto* box = qobject_cast<QMessageBox*>(&window))
        return Press(*m_dice.Pick(box->buttons()));
    if (IsOneOf<QFileDialog, QColorDialog, QPrintDialog, QPageSetupDialog>(&window))
        return Leave(window, !m_dice.OneIn(5));

    std::map<std::string, std::vector<QWidget*>> kinds;
    for (QWidget* control : ControlsOf(window))
        kinds[KindOf(*control)].push_back(control);
    if (kinds.empty())
        return Touch(window);
    const auto draw = [&] { return m_dice.Pick(m_dice.Pick(kinds).second); };
    QWidget* control = draw();
    for (int draws = m_dice.Below(kinds.size()); draws > 0; draws--)
        if (QWidget* other = draw(); UsesOf(*other) < UsesOf(*control))
            control = other;
    m_uses[KindOf(*control)]++;
    UseControl(*control);
}

void CRandomHands::Leave(QWidget& window, bool accepts) {
    if (auto* box = qobject_cast<QMessageBox*>(&window))
        return Press(*m_dice.Pick(box->buttons()));
    auto* own = qobject_cast<CDialog*>(&window);
    auto* ok = own ? own->Control<QAbstractButton>(IDOK) : nullptr;
    if (accepts && ok && ok->isVisible() && ok->isEnabled())
        return Press(*ok);
    if (auto* files = qobject_cast<QFileDialog*>(&window); files && accepts)
        return ChooseFile(*files);

    Step(window, accepts ? "accept" : "close");
    if (auto* print = qobject_cast<QPrintDialog*>(&window); print && accepts) {
        // Its own button would choose a real printer, where the computer has one.
        print->printer()->setOutputFileName(QtText((fs::current_path() / "Printed.pdf").string()));
        print->done(QDialog::Accepted);
    } else if (accepts && IsOneOf<QColorDialog, QPageSetupDialog>(&window)) {
        static_cast<QDialog&>(window).accept();
    } else {
        window.close();
    }
}

void CRandomHands::UseControl(QWidget& control) {
    auto* slider = qobject_cast<QAbstractSlider*>(&control);
    if (auto* button = qobject_cast<QAbstractButton*>(&control)) {
        Press(*button);
    } else if (IsOneOf<QLineEdit, QPlainTextEdit>(&control) && !m_dice.OneIn(4)) {
        Type(control);
    } else if (auto* box = qobject_cast<QComboBox*>(&control)) {
        Choose(*box);
    } else if (auto* list = qobject_cast<QAbstractItemView*>(&control); list && !IsOneOf<QHeaderView>(list)) {
        UseRow(*list);
    } else if (slider) {
        const int value = slider->minimum() + m_dice.Below(slider->maximum() - slider->minimum() + 1);
        Step(control, "slide to " + std::to_string(value));
        slider->setValue(value);
    } else if (IsOneOf<QGroupBox>(&control)) {
        Step(control, "tick");
        QTest::keyClick(&control, Qt::Key_Space);
    } else {
        Touch(control);
    }
}

void CRandomHands::Press(QAbstractButton& button) {
    Step(button, "press " + button.text().toStdString());
    // The field that loses the focus may react, and even take the button away.
    const QPointer alive(&button);
    if (button.focusPolicy() & Qt::ClickFocus)
        button.setFocus(Qt::MouseFocusReason);
    if (alive && alive->isVisible())
        alive->click();
}

void CRandomHands::Type(QWidget& field) {
    const std::string text = m_dice.OneIn(40)  ? std::string(LONG_TEXT, 'w')
                             : m_dice.OneIn(3) ? m_dice.Pick(ODD_TEXTS)
                                               : m_dice.Pick(USUAL_TEXTS);
    Step(field, "type '" + text + "'");
    const QPointer alive(&field);
    field.setFocus(Qt::MouseFocusReason);
    if (auto* line = qobject_cast<QLineEdit*>(alive); line && !line->isReadOnly()) {
        line->selectAll();
        line->insert(QtText(text));
    } else if (auto* lines = qobject_cast<QPlainTextEdit*>(alive); lines && !lines->isReadOnly()) {
        lines->insertPlainText(QtText(text) + u'\n');
    }
}

void CRandomHands::Choose(QComboBox& box) {
    if (box.isEditable() && m_dice.OneIn(2))
        return Type(*box.lineEdit());
    const int row = m_dice.Below(box.count());
    Step(box, "choose " + box.itemText(row).toStdString());
    if (!(box.model()->flags(box.model()->index(row, 0)) & Qt::ItemIsEnabled))
        return;
    const QPointer alive(&box);
    box.setCurrentIndex(row);
    if (alive)
        Q_EMIT box.activated(row);
}

void CRandomHands::Choose(QMenu& menu) {
    QList<QAction*> items = menu.actions();
    items.removeIf([](const QAction* item) { return item->isSeparator() || !item->isVisible() || !item->isEnabled(); });
    if (items.empty())
        return Leave(menu, false);
    QAction* item = m_dice.Pick(items);
    Step(menu, "choose " + item->text().toStdString());
    menu.setActiveAction(item);
    if (!item->menu()) {
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        QCoreApplication::sendEvent(&menu, &enter);
    }
}

void CRandomHands::UseRow(QAbstractItemView& list) {
    const QAbstractItemModel* model = list.model();
    if (!model || model->rowCount() == 0 || m_dice.OneIn(3))
        return PressKey(list);
    const int columns = IsOneOf<QListView>(&list) ? 1 : model->columnCount();
    const int row = m_dice.Below(model->rowCount());
    const QModelIndex cell = model->index(row, m_dice.Below(columns));
    list.scrollTo(cell);
    const QRect area = list.visualRect(cell) & list.viewport()->rect();
    static constexpr QPoint CHECK_BOX = {10, 8};
    UseMouse(*list.viewport(), m_dice.OneIn(4) ? area.topLeft() + CHECK_BOX : PointIn(area));
}

void CRandomHands::ChooseFile(QFileDialog& dialog) {
    fs::path path = fs::current_path();
    if (dialog.acceptMode() == QFileDialog::AcceptSave) {
        const QString filter = m_dice.Pick(dialog.nameFilters() + QStringList(dialog.selectedNameFilter()));
        dialog.selectNameFilter(filter);
        Q_EMIT dialog.filterSelected(filter);
        path /= m_dice.Pick({"First", "Second", "Third", "Жé語", "Documents/Fourth", "Missing/Fifth"});
    } else if (dialog.fileMode() != QFileDialog::Directory) {
        const QString masks = dialog.selectedNameFilter().section(u'(', -1).remove(u')');
        std::vector<fs::path> files = UserFiles();
        if (!m_dice.OneIn(10)) // else a file of any kind
            std::erase_if(files,
                          [&](const fs::path& file) { return !QDir::match(masks, QtText(file.filename().string())); });
        if (files.empty())
            return Leave(dialog, false);
        path = m_dice.Pick(files);
    }
    Step(dialog, "choose " + path.string());
    dialog.findChild<QLineEdit*>(QStringLiteral("fileNameEdit"))->setText(QtText(path.string()));
    static_cast<QDialog&>(dialog).accept();
}

QPoint CRandomHands::PointIn(const QRect& area) {
    const int x = m_dice.Below(std::max(0, area.width()));
    return area.topLeft() + QPoint(x, m_dice.Below(std::max(0, area.height())));
}

void CRandomHands::Touch(QWidget& widget) {
    if (m_dice.OneIn(3))
        PressKey(widget);
    else
        UseMouse(widget, PointIn(widget.rect()));
}

// Through the window, as from the desktop: that moves the focus, and what lies over the widget gets the click.
void CRandomHands::UseMouse(QWidget& widget, QPoint point) {
    enum EGesture { Click, DoubleClick, RightClick, MiddleClick, Drag, Wheel };
    static constexpr const char* NAMES[] = {"click", "double click", "right click", "middle click", "drag", "wheel"};
    const EGesture gesture =
        m_dice.Pick({Click, Click, Click, Click, DoubleClick, DoubleClick, RightClick, MiddleClick, Drag, Wheel});
    const Qt::KeyboardModifiers keys =
        m_dice.OneIn(5) ? m_dice.Pick({Qt::ControlModifier, Qt::ShiftModifier}) : Qt::NoModifier;
    const QPoint from = widget.mapTo(widget.window(), point);
    const QPoint to = widget.mapTo(widget.window(), PointIn(widget.rect().adjusted(-20, -20, 20, 20)));
    Step(widget, SafeFormat("%s at %d, %d with keys %x", NAMES[gesture], point.x(), point.y(), keys.toInt()));

    const QPointer window = widget.window()->windowHandle();
    if (!widget.window()->rect().contains(from))
        return;
    if (gesture == Wheel) {
        static constexpr int NOTCH = 120;
        QWheelEvent turn(from, window->mapToGlobal(from), {}, {0, m_dice.Pick({-NOTCH, NOTCH, 5 * NOTCH})},
                         Qt::NoButton, keys, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(window, &turn);
    } else if (gesture == Drag && widget.window()->rect().contains(to)) {
        QTest::mousePress(window, Qt::LeftButton, keys, from);
        const auto release = [&] {
            if (window)
                QTest::mouseRelease(window, Qt::LeftButton, keys, to);
        };
        // When the move drags a selected text, it returns only after the release.
        QTimer duringMove;
        duringMove.setSingleShot(true);
        duringMove.callOnTimeout(release);
        duringMove.start(0);
        if (window)
            QTest::mouseMove(window, to);
        if (duringMove.isActive())
            release();
    } else if (gesture == DoubleClick) {
        QTest::mouseDClick(window, Qt::LeftButton, keys, from);
    } else {
        if (gesture == MiddleClick)
            FillClipboard();
        QTest::mouseClick(window,
                          gesture == RightClick    ? Qt::RightButton
                          : gesture == MiddleClick ? Qt::MiddleButton
                                                   : Qt::LeftButton,
                          keys, from);
    }
}

// With something or nothing, as other programs leave it. Ctrl+V takes the one, a middle click the other.
void CRandomHands::FillClipboard() {
    QClipboard& clipboard = *QApplication::clipboard();
    for (const QClipboard::Mode mode : {QClipboard::Clipboard, QClipboard::Selection})
        switch (m_dice.Below(4)) {
        case 0:
            clipboard.clear(mode);
            break;
        case 1:
            clipboard.setImage(QImage(8, 8, QImage::Format_RGB32), mode);
            break;
        case 2:
            clipboard.setText(QtText(m_dice.Pick(ODD_TEXTS)), mode);
            break;
        default:
            break; // what the program itself has copied
        }
}

// The access keys that the user sees in a window.
static std::vector<QKeyCombination> AccessKeys(const QWidget& window) {
    std::vector<QKeyCombination> keys;
    for (const QWidget* widget : window.findChildren<QWidget*>())
        for (const char* property : {"text", "title"})
            if (const QKeySequence key = QKeySequence::mnemonic(widget->property(property).toString());
                widget->isVisible() && !key.isEmpty())
                keys.push_back(key[0]);
    return keys;
}

QKeyCombination CRandomHands::ChooseKey(const QWidget& widget) {
    const std::vector<QKeyCombination> accessKeys = AccessKeys(*widget.window());
    if (m_dice.OneIn(3))
        return m_dice.Pick(EDIT_KEYS);
    if (m_dice.OneIn(3) && !accessKeys.empty())
        return m_dice.Pick(accessKeys);
    const Qt::KeyboardModifiers keys =
        m_dice.OneIn(4) ? m_dice.Pick({Qt::ControlModifier, Qt::ShiftModifier}) : Qt::NoModifier;
    return QKeyCombination(keys, m_dice.Pick(KEYS));
}

void CRandomHands::PressKey(QWidget& widget) {
    const QKeyCombination combination = ChooseKey(widget);
    const auto [key, keys] = std::pair(combination.key(), combination.keyboardModifiers());
    Step(widget, "key " + QKeySequence(combination).toString().toStdString());
    if (combination == EDIT_KEYS[0])
        FillClipboard();
    const QPointer window = widget.window()->windowHandle();
    if (widget.focusPolicy() != Qt::NoFocus)
        widget.setFocus(Qt::TabFocusReason);
    const QString text = key <= Qt::Key_Z ? QString(QChar(key)).toLower() : QString();
    for (const bool isPress : {true, false})
        if (window)
            QTest::simulateEvent(window, isPress, key, keys, text, false);
}
