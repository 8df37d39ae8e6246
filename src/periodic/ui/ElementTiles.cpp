#include "periodic/ui/ElementTiles.h"

#include "periodic/TableLayout.h"

#include <QGridLayout>
#include <QLabel>
#include <QPainter>

// The row of the layout that sets the lanthanides and actinides apart.
static constexpr int GAP_ROW = TABLE_PERIODS + 1;

static QLabel* MakeNumber(int number) {
    auto* label = new QLabel(QString::number(number));
    label->setAlignment(Qt::AlignCenter);
    return label;
}

CElementTiles::CElementTiles(CElButtonHandler& handler, const QColor& selectedColor) {
    const int line = fontMetrics().height();
    const QSize tile(line * 5 / 2, 2 * line + line / 2 + 4);
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(3, 3, 3, 3); // for the frame
    grid->setSpacing(2);
    for (int32_t number = 1; number <= ELEMENT_COUNT; ++number) {
        auto* button = new CElBut(handler, number, selectedColor, this);
        button->setFixedSize(tile);
        button->setFocusPolicy(Qt::NoFocus);
        m_buttons[number - 1] = button;
        const auto [row, column] = CellOfElement(number);
        grid->addWidget(button, row < GAP_ROW ? row : row + 1, column);
    }
    for (int column = 1; column <= TABLE_COLUMNS; ++column)
        grid->addWidget(MakeNumber(column), 0, column);
    for (int period = 1; period <= TABLE_PERIODS; ++period)
        grid->addWidget(MakeNumber(period), period, 0);
    grid->setColumnMinimumWidth(0, line);
    grid->setRowMinimumHeight(GAP_ROW, line / 2);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setFocusPolicy(Qt::StrongFocus);
}

void CElementTiles::paintEvent(QPaintEvent*) {
    if (!hasFocus())
        return;
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Highlight));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

CElBut* CElementTiles::Button(int32_t number) const {
    return number >= 1 && number <= ELEMENT_COUNT ? m_buttons[number - 1] : nullptr;
}
