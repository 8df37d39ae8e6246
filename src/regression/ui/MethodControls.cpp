#include "regression/ui/MethodControls.h"

#include "common/Paths.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QStylePainter>

CTermGridCtrl::CTermGridCtrl() {
    setAlternatingRowColors(true);
    setTabKeyNavigation(false);
    setWordWrap(false);
    SetRowHeight(ListRowHeight(*this));
    horizontalHeader()->setDefaultSectionSize(ListRowHeight(*this) +
                                              fontMetrics().horizontalAdvance(QStringLiteral(" -8.888e-888 ")));
}

void CTermGridCtrl::MakeCells(int size) {
    const bool isDark = palette().base().color().lightnessF() < 0.5;
    setRowCount(size);
    setColumnCount(size);
    const QSignalBlocker quiet(model());
    for (int row = 0; row < size; row++)
        for (int column = 0; column < size; column++) {
            auto* cell = new QTableWidgetItem;
            if (row == column)
                cell->setBackground(isDark ? QColor(36, 72, 88) : QColor(210, 247, 255));
            setItem(row, column, cell);
        }
}

void CTermGridCtrl::ShowTerms(const QStringList& titles, const std::vector<TTermCell>& cells, bool isManual) {
    const int size = static_cast<int>(titles.size());
    if (size != rowCount())
        MakeCells(size);
    setHorizontalHeaderLabels(titles);
    setVerticalHeaderLabels(titles);

    const QIcon boxes[] = {LoadIcon(isManual ? IDB_TERM_OFF : IDB_AUTOMATIC_TERM_OFF),
                           LoadIcon(isManual ? IDB_TERM_ON : IDB_AUTOMATIC_TERM_ON)};
    const QSignalBlocker quiet(model()); // there may be ten thousand cells, and they are painted once
    for (int row = 0; row < size; row++)
        for (int column = 0; column < size; column++) {
            const TTermCell& cell = cells[row * size + column];
            item(row, column)->setIcon(boxes[cell.ticked]);
            item(row, column)->setText(QtText(cell.coefficient));
        }
    viewport()->update();
}

void CTermGridCtrl::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Space && currentItem())
        Q_EMIT ImageClicked(currentRow(), currentColumn());
    else
        CEditableListCtrl::keyPressEvent(event);
}

void CAnnouncingComboBox::showPopup() {
    Q_EMIT Opening();
    QComboBox::showPopup();
}

CPathComboBox::CPathComboBox() {
    static constexpr int CHARACTERS = 24;
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(CHARACTERS);
}

void CPathComboBox::showPopup() {
    view()->setMinimumWidth(view()->sizeHintForColumn(0) + fontMetrics().height());
    CAnnouncingComboBox::showPopup();
}

void CPathComboBox::paintEvent(QPaintEvent*) {
    QStyleOptionComboBox option;
    initStyleOption(&option);
    const auto fits = [this](std::string_view text) {
        return fontMetrics().horizontalAdvance(QtText(text)) <= width() - height();
    };
    option.currentText = QtText(CompactPath(option.currentText.toStdString(), fits));
    QStylePainter painter(this);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    painter.drawControl(QStyle::CE_ComboBoxLabel, option);
}
