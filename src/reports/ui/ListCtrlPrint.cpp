#include "reports/ui/ListCtrlPrint.h"

#include "common/TextLists.h"
#include "platform/Text.h"
#include "platform/ui/QtText.h"
#include "reports/ui/Lists.h"

#include <QPainter>
#include <QTextLayout>

#include <numeric>

static constexpr int TITLE_POINTS = 14;
static constexpr int SUBTITLE_POINTS = 11; // also of the headers
static constexpr int CELL_POINTS = 10;
static constexpr int FOOTER_POINTS = 8;

// In the printer's pixels.
static constexpr int ROW_SPACING = 4;
static constexpr int FOOTER_SPACING = 2;
static constexpr int SPACE_BELOW_HEADERS = 40;
static constexpr int HEADER_RULES[] = {1, 3, 5};
static constexpr int HEADER_RULE_OVERHANG = 2;

static constexpr QColor SHADE(192, 192, 192);
static constexpr int ROWS_BELOW_CUT_SUBTITLE = 10; // fewer would take a sheet for every element or two

static QFont PrinterFont(const QPainter& painter, int points) {
    return QFont(QFont(QStringLiteral("Arial"), points), painter.device());
}

CListCtrlPrint::TBlock::TBlock(const QPainter& painter, int points, std::string_view text, int width)
    : font(PrinterFont(painter, points)), lineHeight(QFontMetrics(font).height()) {
    for (const std::string& paragraph : SplitStringList(text, "\n")) {
        QTextLayout layout(QtText(paragraph), font, painter.device());
        QTextOption option;
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        layout.setTextOption(option);
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            line.setLineWidth(width);
            lines << layout.text().mid(line.textStart(), line.textLength());
        }
        layout.endLayout();
    }
}

void CListCtrlPrint::TBlock::Draw(QPainter& painter, QRect box, Qt::Alignment alignment) const {
    painter.setFont(font);
    for (const QString& line : lines) {
        painter.drawText(box, static_cast<int>(alignment) | Qt::TextDontClip | Qt::TextExpandTabs, line);
        box.translate(0, lineHeight);
    }
}

bool CListCtrlPrint::IsEmpty() const {
    return m_content.list.rows.empty() || m_content.list.columns.empty();
}

void CListCtrlPrint::PlaceColumns(const QPainter& painter) {
    const std::vector<int>& widths = m_content.columnWidths;
    const int64_t total = std::accumulate(widths.begin(), widths.end(), int64_t{0});
    int64_t before = 0;
    const auto edge = [&] { return m_area.left() + static_cast<int>(before * m_area.width() / total); };
    m_columns.clear();
    m_headerHeight = 0;
    for (size_t i = 0; i < widths.size(); i++) {
        if (widths[i] == 0)
            continue;
        const TReportColumn& column = m_content.list.columns[i];
        const int left = edge();
        before += widths[i];
        const int width = edge() - left;
        m_columns.push_back({i, left, width, QtAlignment(column.alignment),
                             TBlock(painter, SUBTITLE_POINTS, column.caption, width - 2 * m_padding)});
        m_headerHeight = std::max(m_headerHeight, m_columns.back().header.Height() + ROW_SPACING);
    }
}

void CListCtrlPrint::CutSubtitle(int height) {
    const int fitting = std::max(height / m_subtitle.lineHeight, 1);
    if (m_subtitle.lines.size() <= fitting)
        return;
    m_subtitle.lines.resize(fitting);
    m_subtitle.lines.back() = QStringLiteral("…");
}

int CListCtrlPrint::BeginPrinting(QPainter& painter, const QRect& area) {
    m_area = area;
    m_cellFont = PrinterFont(painter, CELL_POINTS);
    m_padding = QFontMetrics(m_cellFont).horizontalAdvance(u'X') / 2;
    m_rowPitch = QFontMetrics(m_cellFont).height() + ROW_SPACING + 1;
    m_title = TBlock(painter, TITLE_POINTS, m_content.title, area.width());
    m_subtitle = TBlock(painter, SUBTITLE_POINTS, m_content.subtitle, area.width());
    m_footer = TBlock(painter, FOOTER_POINTS, m_content.leftFooter, area.width());
    PlaceColumns(painter);

    // The height of one row is kept for the space above and below the rows.
    const int room =
        area.height() - m_title.Height() - m_headerHeight - m_footer.Height() - FOOTER_SPACING - m_rowPitch;
    const int rows = std::max(static_cast<int>(m_content.list.rows.size()), 1);
    if (room - m_subtitle.Height() < m_rowPitch)
        CutSubtitle(room - std::min(rows, ROWS_BELOW_CUT_SUBTITLE) * m_rowPitch);
    m_rowsPerPage = std::max((room - m_subtitle.Height()) / m_rowPitch, 1);
    m_pageCount = (rows + m_rowsPerPage - 1) / m_rowsPerPage;
    return m_pageCount;
}

void CListCtrlPrint::DrawHeaders(QPainter& painter, int top) const {
    for (const TColumn& column : m_columns) {
        column.header.Draw(painter, {column.left + m_padding, top, column.width - 2 * m_padding, m_headerHeight},
                           column.alignment);
        for (const int distance : HEADER_RULES) {
            const int y = top + m_headerHeight + distance;
            painter.drawLine(column.left - HEADER_RULE_OVERHANG, y, column.left + column.width, y);
        }
    }
}

// `offset` counts the rows of the page from 0.
void CListCtrlPrint::DrawRow(QPainter& painter, const std::vector<std::string>& cells, int top, int offset) const {
    const ERowStyle style = m_content.rowStyle;
    if (style == ERowStyle::Shaded && offset % 2 == 1)
        painter.fillRect(m_area.left(), top, m_area.width(), m_rowPitch, SHADE);
    if (style == ERowStyle::Lines && offset > 0)
        painter.drawLine(m_area.left(), top, m_area.right(), top);

    for (const TColumn& column : m_columns) {
        const QRect cell(column.left, top, column.width, m_rowPitch);
        if (style == ERowStyle::Grid)
            painter.drawRect(cell);
        // A number that is too long for its cell is printed smaller: cut, it would be another number.
        const QString text = QtText(cells[column.index]);
        const QRect box = cell - QMargins(m_padding, 0, m_padding, 0);
        QFont font = m_cellFont;
        if (const int needed = QFontMetrics(font).horizontalAdvance(text); needed > std::max(box.width(), 0))
            font.setPointSizeF(std::max(font.pointSizeF() * box.width() / needed, 1.0));
        painter.setFont(font);
        painter.drawText(box, static_cast<int>(column.alignment) | Qt::AlignVCenter | Qt::TextDontClip, text);
    }
}

void CListCtrlPrint::PrintPage(QPainter& painter, int page) {
    painter.setPen(Qt::black);
    int top = m_area.top();
    for (const TBlock* block : {&m_title, &m_subtitle}) {
        block->Draw(painter, {m_area.left(), top, m_area.width(), block->Height()}, Qt::AlignLeft);
        top += block->Height();
    }
    DrawHeaders(painter, top);
    top += m_headerHeight + SPACE_BELOW_HEADERS;

    const std::vector<std::vector<std::string>>& rows = m_content.list.rows;
    const int first = (page - 1) * m_rowsPerPage;
    for (int offset = 0; offset < m_rowsPerPage && first + offset < std::ssize(rows); offset++)
        DrawRow(painter, rows[first + offset], top + offset * m_rowPitch, offset);

    QRect footer = m_area;
    footer.setTop(m_area.bottom() - std::max(m_footer.Height(), m_footer.lineHeight));
    m_footer.Draw(painter, footer, Qt::AlignLeft);
    painter.drawText(footer, Qt::AlignRight, QtText(SafeFormat(m_content.rightFooterFormat, page, m_pageCount)));
}
