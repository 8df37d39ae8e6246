#include "common/ui/ColorButton.h"

#include <QColorDialog>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QScreen>
#include <QStyleOptionButton>
#include <QToolButton>

#include <algorithm>

static constexpr int COLUMNS = 8;

namespace {

struct TNamedColor {
    QRgb color;
    const char* name;
};

} // namespace

static constexpr TNamedColor NAMED_COLORS[] = {
    {qRgb(0, 0, 0), "Black"},
    {qRgb(165, 42, 0), "Brown"},
    {qRgb(0, 64, 64), "Dark Olive Green"},
    {qRgb(0, 85, 0), "Dark Green"},
    {qRgb(0, 0, 94), "Dark Teal"},
    {qRgb(0, 0, 139), "Dark blue"},
    {qRgb(75, 0, 130), "Indigo"},
    {qRgb(40, 40, 40), "Dark grey"},
    {qRgb(139, 0, 0), "Dark red"},
    {qRgb(255, 104, 32), "Orange"},
    {qRgb(139, 139, 0), "Dark yellow"},
    {qRgb(0, 147, 0), "Green"},
    {qRgb(56, 142, 142), "Teal"},
    {qRgb(0, 0, 255), "Blue"},
    {qRgb(123, 123, 192), "Blue-grey"},
    {qRgb(102, 102, 102), "Grey - 40"},
    {qRgb(255, 0, 0), "Red"},
    {qRgb(255, 173, 91), "Light orange"},
    {qRgb(50, 205, 50), "Lime"},
    {qRgb(60, 179, 113), "Sea green"},
    {qRgb(127, 255, 212), "Aqua"},
    {qRgb(125, 158, 192), "Light blue"},
    {qRgb(128, 0, 128), "Violet"},
    {qRgb(127, 127, 127), "Grey - 50"},
    {qRgb(255, 192, 203), "Pink"},
    {qRgb(255, 215, 0), "Gold"},
    {qRgb(255, 255, 0), "Yellow"},
    {qRgb(0, 255, 0), "Bright green"},
    {qRgb(64, 224, 208), "Turquoise"},
    {qRgb(192, 255, 255), "Skyblue"},
    {qRgb(72, 0, 72), "Plum"},
    {qRgb(192, 192, 192), "Light grey"},
    {qRgb(255, 228, 225), "Rose"},
    {qRgb(210, 180, 140), "Tan"},
    {qRgb(255, 255, 224), "Light yellow"},
    {qRgb(152, 251, 152), "Pale green "},
    {qRgb(175, 238, 238), "Pale turquoise"},
    {qRgb(104, 131, 139), "Pale blue"},
    {qRgb(230, 230, 250), "Lavender"},
    {qRgb(255, 255, 255), "White"},
};

CColorButton::CColorButton(QWidget* parent) : QPushButton(parent), m_defaultColor(palette().color(QPalette::Dark)) {
    setAutoDefault(false);
    connect(this, &QPushButton::clicked, this, &CColorButton::OpenPopup);
}

void CColorButton::SetColor(const QColor& color) {
    m_color = color;
    update();
}

void CColorButton::initStyleOption(QStyleOptionButton* option) const {
    QPushButton::initStyleOption(option);
    option->features |= QStyleOptionButton::HasMenu; // the arrow
}

void CColorButton::paintEvent(QPaintEvent* event) {
    QPushButton::paintEvent(event);
    if (!isEnabled())
        return;
    const int margin = fontMetrics().height() / 3;
    const int arrow = style()->pixelMetric(QStyle::PM_MenuButtonIndicator, nullptr, this);
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::ButtonText));
    painter.setBrush(m_color.isValid() ? m_color : m_defaultColor);
    painter.drawRect(rect().adjusted(margin, margin, -margin - arrow, -margin - 1));
}

void CColorButton::OpenPopup() {
    auto* popup = new CColourPopup(m_color, m_defaultColor, m_defaultText, m_customText, this);
    connect(popup, &CColourPopup::Chosen, this, &CColorButton::Choose);
    connect(popup, &CColourPopup::CustomChosen, this, [this] {
        const QColor color = QColorDialog::getColor(m_color.isValid() ? m_color : m_defaultColor, this);
        if (color.isValid())
            Choose(color);
    });
    popup->adjustSize();
    const QRect screen = this->screen()->availableGeometry();
    QPoint place = mapToGlobal(QPoint(0, height()));
    if (place.y() + popup->height() > screen.bottom())
        place.ry() -= height() + popup->height();
    place.setX(std::max(screen.left(), std::min(place.x(), screen.right() - popup->width())));
    popup->move(place);
    popup->show();
}

void CColorButton::Choose(const QColor& color) {
    SetColor(color);
    Q_EMIT Selected();
}

CColourPopup::CColourPopup(const QColor& chosen, const QColor& defaultColor, const QString& defaultText,
                           const QString& customText, QWidget* parent)
    : QFrame(parent, Qt::Popup) {
    setAttribute(Qt::WA_DeleteOnClose);
    setFrameStyle(QFrame::StyledPanel | QFrame::Raised);
    auto* layout = new QGridLayout(this);
    layout->setSpacing(0);
    layout->setContentsMargins(4, 4, 4, 4);
    const auto connectColor = [this](QToolButton* entry, const QColor& color) {
        connect(entry, &QToolButton::clicked, this, [this, color] {
            close();
            Q_EMIT Chosen(color);
        });
    };

    QToolButton* marked = nullptr;
    int row = 0;
    if (!defaultText.isEmpty()) {
        QToolButton* entry = AddEntry(defaultText);
        connectColor(entry, defaultColor);
        layout->addWidget(entry, row++, 0, 1, COLUMNS);
        m_firstColor = 1;
        if (chosen == defaultColor)
            marked = entry;
    }
    int column = 0;
    for (const TNamedColor& named : NAMED_COLORS) {
        QToolButton* entry = AddEntry({});
        QPixmap swatch(entry->iconSize());
        swatch.fill(named.color);
        entry->setIcon(swatch);
        entry->setToolTip(QString::fromUtf8(named.name));
        connectColor(entry, named.color);
        layout->addWidget(entry, row, column);
        if (!marked && chosen == QColor(named.color))
            marked = entry;
        column = (column + 1) % COLUMNS;
        row += column == 0;
    }
    if (!customText.isEmpty()) {
        QToolButton* entry = AddEntry(customText);
        connect(entry, &QToolButton::clicked, this, [this] {
            close();
            Q_EMIT CustomChosen();
        });
        layout->addWidget(entry, row + 1, 0, 1, COLUMNS);
        if (!marked)
            marked = entry;
    }
    Mark(*(marked ? marked : m_entries.front()));
}

void CColourPopup::Mark(QToolButton& entry) {
    entry.setChecked(true);
    entry.setFocus();
}

QToolButton* CColourPopup::AddEntry(const QString& text) {
    auto* entry = new QToolButton(this);
    entry->setAutoRaise(true);
    entry->setCheckable(true);
    entry->setAutoExclusive(true);
    entry->setText(text);
    entry->setFocusPolicy(Qt::StrongFocus);
    entry->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    entry->installEventFilter(this);
    m_entries.push_back(entry);
    return entry;
}

bool CColourPopup::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress)
        return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    const auto entry = std::find(m_entries.begin(), m_entries.end(), watched);
    if (key == Qt::Key_Return || key == Qt::Key_Enter)
        (*entry)->click();
    else if (key >= Qt::Key_Left && key <= Qt::Key_Down)
        MoveFrom(static_cast<int>(entry - m_entries.begin()), key);
    else
        return false;
    return true;
}

// Left and right go round through all entries. Up and down keep the column, and leave the colours at their ends.
void CColourPopup::MoveFrom(int entry, int key) {
    const int count = static_cast<int>(m_entries.size());
    const int endOfColors = m_firstColor + static_cast<int>(std::size(NAMED_COLORS));
    const auto isColor = [&](int index) { return index >= m_firstColor && index < endOfColors; };
    const int step = key == Qt::Key_Right || key == Qt::Key_Down ? 1 : -1;
    if (isColor(entry) && (key == Qt::Key_Up || key == Qt::Key_Down)) {
        if (isColor(entry + step * COLUMNS))
            return Mark(*m_entries[entry + step * COLUMNS]);
        entry = step > 0 ? endOfColors - 1 : m_firstColor;
    }
    Mark(*m_entries[(entry + step + count) % count]);
}
