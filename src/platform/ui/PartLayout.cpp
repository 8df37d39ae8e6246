#include "platform/ui/PartLayout.h"

#include "platform/ui/ListLook.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QHeaderView>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QTreeView>

#include <algorithm>

// Sizes where the table gives none, and limits, in characters and lines.
static constexpr int FIELD_CHARACTERS = 20;
static constexpr int LIST_CHARACTERS = 30;
static constexpr int NOTE_CHARACTERS = 44;
static constexpr int LONGEST_CHOICE = 44;
static constexpr int LONGEST_LABEL = 60;
static constexpr int FEWEST_CHARACTERS = 12;
static constexpr int LIST_LINES = 6;
static constexpr int FEWEST_LINES = 3;

static bool IsList(EControl kind) {
    return kind == EControl::ListBox || kind == EControl::ListView || kind == EControl::TreeView;
}

bool IsArrangement(EControl kind) {
    using enum EControl;
    return kind == Column || kind == Row || kind == Indent || kind == Form || kind == Grid;
}

static EGrowth WidgetGrowth(const QWidget& widget, Qt::Orientation direction);

static EGrowth ItemGrowth(QLayoutItem& item, Qt::Orientation direction) {
    if (const auto* part = dynamic_cast<const CPartItem*>(&item))
        return part->Growth(direction);
    if (const auto* spare = dynamic_cast<const CSpareItem*>(&item))
        return spare->Growth(direction);
    if (item.widget())
        return WidgetGrowth(*item.widget(), direction);
    return item.expandingDirections() & direction ? EGrowth::Grows : EGrowth::None;
}

// What a widget wants for the sake of its content. Empty room in it is no reason to grow.
static EGrowth WidgetGrowth(const QWidget& widget, Qt::Orientation direction) {
    const bool across = direction == Qt::Horizontal;
    EGrowth growth = EGrowth::None;
    if (const QLayout* layout = widget.layout()) {
        for (int i = 0; i < layout->count(); ++i) {
            const EGrowth its = ItemGrowth(*layout->itemAt(i), direction);
            if (its == EGrowth::Stretch && across)
                growth = std::max(growth, EGrowth::Fills);
            else if (its == EGrowth::Fills || its == EGrowth::Grows)
                growth = std::max(growth, its);
        }
    } else if (const Qt::Orientations expanding = widget.sizePolicy().expandingDirections(); expanding & direction) {
        growth = expanding & Qt::Vertical ? EGrowth::Grows : EGrowth::Fills;
    }
    return growth;
}

template<class TItem>
static Qt::Orientations Expanding(const TItem& item, const QLayout& layout) {
    Qt::Orientations directions;
    for (const Qt::Orientation direction : {Qt::Horizontal, Qt::Vertical}) {
        const EGrowth own = item.Growth(direction);
        bool wantsMost = own != EGrowth::None;
        for (int i = 0; wantsMost && i < layout.count(); ++i)
            wantsMost = ItemGrowth(*layout.itemAt(i), direction) <= own;
        directions.setFlag(direction, wantsMost);
    }
    return directions;
}

CPartItem::CPartItem(QWidget& widget, const TDialogPart& part, const QLayout& layout)
    : QWidgetItem(&widget), m_layout(layout), m_kind(part.control.kind), m_style(part.control.style),
      m_characters(part.characters), m_lines(part.lines) {
    if (IsList(m_kind) && !m_lines)
        m_lines = LIST_LINES;
    if (m_kind == EControl::ListView && !m_characters)
        for (const TDialogPart& column : part.parts)
            m_characters += ColumnCharacters(column);
    if (m_kind == EControl::Label && part.control.id == NO_CONTROL_ID && !HasStyle(m_style, EStyle::Grow))
        m_style = m_style | EStyle::Fixed; // its text never changes
    if (m_kind == EControl::Scroll)
        m_lines = 0; // a limit, which its widget knows
}

CPartItem* CPartItem::Of(const QWidget& widget) {
    const QLayout* layout = widget.parentWidget() ? widget.parentWidget()->layout() : nullptr;
    return layout ? dynamic_cast<CPartItem*>(layout->itemAt(layout->indexOf(&widget))) : nullptr;
}

void CPartItem::JoinLabels(std::shared_ptr<TLabelColumn> labels) {
    labels->push_back(wid);
    m_labels = std::move(labels);
}

bool CPartItem::IsContainer() const {
    using enum EControl;
    return IsArrangement(m_kind) || m_kind == GroupBox || m_kind == CheckGroup || m_kind == Stack || m_kind == Scroll ||
           m_kind == Buttons;
}

EGrowth CPartItem::Growth(Qt::Orientation direction) const {
    using enum EControl;
    const bool across = direction == Qt::Horizontal;
    if (isEmpty() || m_labels || HasStyle(m_style, across ? EStyle::FixedWidth : EStyle::FixedHeight))
        return EGrowth::None;
    if (m_lines || m_kind == Scroll ||
        (HasStyle(m_style, EStyle::Grow) && (across || IsContainer() || m_kind == Place)))
        return EGrowth::Grows;
    if (IsArrangement(m_kind))
        return WidgetGrowth(*wid, direction);
    if (!across)
        return m_kind == Buttons || m_kind == Separator ? EGrowth::None : WidgetGrowth(*wid, direction);
    if (m_kind == Buttons || m_kind == Note)
        return EGrowth::Fills;
    if (IsContainer())
        return std::max(EGrowth::Fills, WidgetGrowth(*wid, direction));
    if (m_characters || m_kind == Separator)
        return EGrowth::None;
    return m_kind == Label || m_kind == ComboBox ? EGrowth::Fills : WidgetGrowth(*wid, direction);
}

bool CPartItem::isEmpty() const {
    return QWidgetItem::isEmpty() || (IsArrangement(m_kind) && wid->layout() && wid->layout()->isEmpty());
}

// With the room that a control needs around its text.
int CPartItem::Width(int characters) const {
    const QFontMetricsF metrics(wid->font());
    double lineHeights = 0;
    if (qobject_cast<QComboBox*>(wid) || qobject_cast<QAbstractSpinBox*>(wid))
        lineHeights = 2.2;
    else if (qobject_cast<QAbstractScrollArea*>(wid) || qobject_cast<QAbstractButton*>(wid))
        lineHeights = 1.4;
    else if (qobject_cast<QLineEdit*>(wid))
        lineHeights = 0.8;
    return qRound(characters * metrics.horizontalAdvance(u'0') + lineHeights * metrics.height());
}

int CPartItem::Height(int lines) const {
    const int line = wid->fontMetrics().lineSpacing();
    if (!qobject_cast<QAbstractItemView*>(wid))
        return lines * line + (qobject_cast<QAbstractScrollArea*>(wid) ? line * 3 / 4 : 0);
    const auto* tree = qobject_cast<QTreeView*>(wid);
    const int titles = tree && !tree->isHeaderHidden() ? tree->header()->sizeHint().height() : 0;
    return lines * ListRowHeight(*wid) + titles + 2 * static_cast<QFrame*>(wid)->frameWidth();
}

int CPartItem::PreferredWidth(int own) const {
    using enum EControl;
    if (m_labels) {
        for (const QWidget* label : *m_labels)
            own = std::max(own, label ? label->sizeHint().width() : 0);
        return std::max(own, Width(m_characters));
    }
    const bool needsOwn = IsContainer() || qobject_cast<QAbstractButton*>(wid) || m_kind == Picture ||
                          (m_kind == Label && HasStyle(m_style, EStyle::Fixed));
    if (needsOwn)
        return m_characters ? std::max(own, Width(m_characters)) : own;
    if (m_characters || m_lines)
        return std::max(Width(m_characters ? m_characters : LIST_CHARACTERS), wid->minimumWidth());
    if (m_kind == Edit)
        return Width(FIELD_CHARACTERS);
    if (m_kind == ComboBox)
        return std::clamp(own, Width(FEWEST_CHARACTERS), Width(LONGEST_CHOICE));
    if (m_kind == Label)
        return std::min(own, Width(LONGEST_LABEL));
    if (const auto* note = qobject_cast<QLabel*>(wid); note && m_kind == Note)
        return std::min(note->fontMetrics().size(0, note->text()).width() + 2, Width(NOTE_CHARACTERS));
    return own;
}

QSize CPartItem::sizeHint() const {
    if (isEmpty())
        return {0, 0};
    QSize size = QWidgetItem::sizeHint();
    size.setWidth(PreferredWidth(size.width()));
    if (m_kind == EControl::Note)
        size.setHeight(std::max(heightForWidth(size.width()), Height(m_lines)));
    else if (m_lines)
        size.setHeight(std::max(Height(m_lines), IsContainer() ? size.height() : wid->minimumHeight()));
    return size;
}

QSize CPartItem::minimumSize() const {
    if (isEmpty())
        return {0, 0};
    const QSize preferred = sizeHint();
    if (IsContainer() || (m_kind == EControl::Place && !m_characters && !m_lines))
        return QWidgetItem::minimumSize();
    if (m_lines && m_kind != EControl::Note) {
        const QSize least(HasStyle(m_style, EStyle::FixedWidth) ? preferred.width() : Width(FEWEST_CHARACTERS),
                          HasStyle(m_style, EStyle::FixedHeight) ? preferred.height() : Height(FEWEST_LINES));
        return preferred.boundedTo(least).expandedTo(wid->minimumSize());
    }
    if (m_kind != EControl::Note && !m_characters && Growth(Qt::Horizontal) != EGrowth::None)
        return preferred.boundedTo({Width(FEWEST_CHARACTERS), preferred.height()});
    return preferred;
}

// An item never limits its row or column: setGeometry leaves the rest of its cell empty.
QSize CPartItem::maximumSize() const {
    return isEmpty() ? QSize(0, 0) : QSize(QLAYOUTSIZE_MAX, QLAYOUTSIZE_MAX);
}

Qt::Orientations CPartItem::expandingDirections() const {
    return Expanding(*this, m_layout);
}

void CPartItem::setGeometry(const QRect& cell) {
    if (isEmpty())
        return wid->resize(0, 0); // an empty container must not catch the clicks on its neighbours
    const QSize preferred = sizeHint();
    const bool coversBoth = IsContainer() || m_kind == EControl::Separator;
    QRect place = cell;
    if (!coversBoth && !m_coversCell && Growth(Qt::Horizontal) == EGrowth::None)
        place.setWidth(std::min(cell.width(), preferred.width()));
    if (!coversBoth && Growth(Qt::Vertical) == EGrowth::None) {
        // It stands in the middle of a row of one line, and beside the first line of anything higher.
        const int height =
            std::min(cell.height(), hasHeightForWidth() ? heightForWidth(place.width()) : preferred.height());
        const int line = wid->fontMetrics().height() * 3 / 2;
        const int band = cell.height() > line * 8 / 5 ? std::max(line, height) : cell.height();
        place.setTop(cell.top() + (band - height) / 2);
        place.setHeight(height);
    }
    wid->setGeometry(place);
}

CSpareItem::CSpareItem(Qt::Orientation direction, EGrowth growth, const QLayout& layout)
    : QSpacerItem(0, 0), m_layout(layout), m_direction(direction), m_growth(growth) {}

Qt::Orientations CSpareItem::expandingDirections() const {
    return Expanding(*this, m_layout);
}

void SettleLayouts(QWidget& window) {
    for (QObject* child : window.children())
        if (auto* widget = qobject_cast<QWidget*>(child); widget && !widget->isWindow())
            SettleLayouts(*widget);
    if (QLayout* layout = window.layout()) {
        layout->invalidate();
        layout->activate();
    }
}
