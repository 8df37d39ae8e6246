#include "common/ui/HotEdit.h"

#include "platform/Text.h"
#include "platform/ui/QtText.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

#include <algorithm>
#include <utility>

// Well above the roles that owners of lists use.
static constexpr int SHOWN_TEXT_ROLE = Qt::UserRole + 1000;
static constexpr int SHOWN_VALUE_ROLE = SHOWN_TEXT_ROLE + 1;

void ShowCellReal(QTreeWidgetItem& item, int column, double value, std::string_view text) {
    item.setData(column, SHOWN_VALUE_ROLE, value);
    item.setData(column, SHOWN_TEXT_ROLE, QtText(text));
    item.setText(column, QtText(text));
}

std::optional<double> ReadCellReal(const QTreeWidgetItem& item, int column) {
    const std::optional<double> typed = ParseDouble(TrimText(item.text(column).toStdString()));
    const bool isUnedited = typed && item.data(column, SHOWN_TEXT_ROLE).toString() == item.text(column);
    return isUnedited ? item.data(column, SHOWN_VALUE_ROLE).toDouble() : typed;
}

static bool IsEnter(int key) {
    return key == Qt::Key_Return || key == Qt::Key_Enter;
}

CHotEdit::CHotEdit(QTreeWidget& list, std::vector<int> columns)
    : QObject(&list), m_list(list), m_columns(std::move(columns)) {
    if (m_columns.size() > 1)
        list.setAllColumnsShowFocus(false);
    list.installEventFilter(this);
    connect(&list, &QTreeWidget::itemDoubleClicked, this, &CHotEdit::Activate);
    // The field stays over its cell.
    connect(list.verticalScrollBar(), &QScrollBar::valueChanged, this, &CHotEdit::PlaceField);
    connect(list.horizontalScrollBar(), &QScrollBar::valueChanged, this, &CHotEdit::PlaceField);
    connect(list.header(), &QHeaderView::sectionResized, this, &CHotEdit::PlaceField);
}

void CHotEdit::Edit(QTreeWidgetItem& item, int column) {
    const QPersistentModelIndex cell = m_list.indexFromItem(&item, column);
    Commit();
    if (!cell.isValid())
        return; // the commit has filled the list anew
    m_cell = cell;
    m_list.scrollTo(m_cell);
    m_field = new QLineEdit(item.text(column), m_list.viewport());
    m_shown = m_field->text();
    const int alignment =
        item.textAlignment(column) ? item.textAlignment(column) : m_list.headerItem()->textAlignment(column);
    m_field->setAlignment(Qt::Alignment(alignment) & Qt::AlignHorizontal_Mask);
    m_field->installEventFilter(this);
    PlaceField();
    m_field->selectAll();
    m_field->show();
    m_field->setFocus();
}

void CHotEdit::Type(const QString& text) {
    if (m_field)
        m_field->insert(text);
}

// A field is higher than a row: it reaches a little over its neighbours.
void CHotEdit::PlaceField() {
    if (!m_field)
        return;
    QRect place = m_list.visualRect(m_cell);
    const QPoint middle = place.center();
    place.setHeight(std::max(place.height(), m_field->sizeHint().height()));
    place.moveCenter(middle);
    m_field->setGeometry(place);
}

void CHotEdit::End(bool commit) {
    if (!m_field)
        return;
    QLineEdit* field = std::exchange(m_field, nullptr); // first, for it may lose the focus below
    if (field->hasFocus())
        m_list.setFocus();
    field->hide();
    field->deleteLater();

    QTreeWidgetItem* item = m_list.itemFromIndex(m_cell);
    if (!commit || !item || field->text() == m_shown)
        return;
    const int column = m_cell.column();
    const QString before = item->text(column);
    item->setText(column, field->text());
    Q_EMIT Committed(item, column, before);
}

bool CHotEdit::eventFilter(QObject* watched, QEvent* event) {
    if (qobject_cast<QLineEdit*>(watched)) // no longer one when it goes with its window
        return FilterField(*event);
    return watched == &m_list && event->type() == QEvent::KeyPress &&
           FilterListKey(static_cast<QKeyEvent*>(event)->key());
}

void CHotEdit::Activate(QTreeWidgetItem* item, int column) {
    const bool isOurs = m_columns.empty() || std::ranges::find(m_columns, column) != m_columns.end();
    Q_EMIT Activated(item, isOurs ? column : m_columns.front());
}

bool CHotEdit::FilterListKey(int key) {
    if (key == Qt::Key_Left || key == Qt::Key_Right)
        return GoAcross(key == Qt::Key_Left ? -1 : 1);
    QTreeWidgetItem* item = m_list.currentItem();
    if (!item || (key != Qt::Key_F2 && !IsEnter(key)))
        return false;
    item->setSelected(true); // Tab brings the focus there without
    Activate(item, m_list.currentColumn());
    return true;
}

// Qt's list of rows has a current cell, but no keys that move it across.
bool CHotEdit::GoAcross(int step) {
    const int columns = static_cast<int>(m_columns.empty() ? m_list.columnCount() : m_columns.size());
    if (!m_list.currentItem() || m_list.allColumnsShowFocus() || columns < 2)
        return false;
    const auto place = std::ranges::find(m_columns, m_list.currentColumn());
    const int next = m_columns.empty()          ? m_list.currentColumn() + step
                     : place != m_columns.end() ? static_cast<int>(place - m_columns.begin()) + step
                                                : 0;
    const int column = std::clamp(next, 0, columns - 1);
    m_list.setCurrentItem(m_list.currentItem(), m_columns.empty() ? column : m_columns[column],
                          QItemSelectionModel::NoUpdate);
    return true;
}

// Opens the next cell before or behind this one whose owner lets it be edited.
void CHotEdit::EditFrom(int row, int column, int step) {
    const int columns = static_cast<int>(m_columns.size());
    int place = row * columns + static_cast<int>(std::ranges::find(m_columns, column) - m_columns.begin()) + step;
    for (; !m_field && m_list.hasFocus() && place >= 0; place += step) {
        QTreeWidgetItem* item = m_list.topLevelItem(place / columns);
        if (!item)
            return;
        m_list.setCurrentItem(item, m_columns[place % columns]);
        Q_EMIT Activated(item, m_columns[place % columns]);
    }
}

bool CHotEdit::FilterField(QEvent& event) {
    if (event.type() == QEvent::FocusOut) {
        // The field's own menu and other windows only borrow the focus.
        const Qt::FocusReason reason = static_cast<QFocusEvent&>(event).reason();
        if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason)
            Commit();
        return false;
    }
    if (event.type() != QEvent::KeyPress && event.type() != QEvent::ShortcutOverride)
        return false;
    auto& keyEvent = static_cast<QKeyEvent&>(event);
    const bool ends = IsEnter(keyEvent.key()) || keyEvent.key() == Qt::Key_Escape;
    const bool isTab = keyEvent.key() == Qt::Key_Tab || keyEvent.key() == Qt::Key_Backtab;
    if (event.type() == QEvent::KeyPress) {
        if (isTab && !m_columns.empty()) {
            // Queued, because owners that refuse a text open its field again after they have been told.
            const auto goOn = [this, row = m_cell.row(), column = m_cell.column(),
                               step = keyEvent.key() == Qt::Key_Tab ? 1 : -1] { EditFrom(row, column, step); };
            Commit();
            QMetaObject::invokeMethod(this, goOn, Qt::QueuedConnection);
            return true;
        }
        if (ends)
            End(keyEvent.key() != Qt::Key_Escape);
        else if (keyEvent.key() == Qt::Key_Up || keyEvent.key() == Qt::Key_Down)
            Commit(); // the key goes on to the list, which selects another row
        return ends;
    }
    // No key of the window's menu takes these two away; but an access key presses its button without moving the
    // focus, and what the button does must find the new text.
    if (ends)
        event.accept();
    else if (keyEvent.modifiers() & Qt::AltModifier && !keyEvent.text().isEmpty())
        Commit();
    return ends;
}
