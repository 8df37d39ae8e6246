#pragma once

#include "reports/ReportTexts.h"
#include "reports/ui/PrinterJob.h"

#include <QFont>
#include <QStringList>

// The values are those of the setting "Report Print Style".
enum class ERowStyle { Plain, Lines, Shaded, Grid };

struct TPrintedList {
    std::string title;
    std::string subtitle; // lines end with "\n"
    std::string leftFooter;
    std::string rightFooterFormat; // takes the page's number and the count of pages
    TReportList list;
    std::vector<int> columnWidths; // only their proportions count; a column without width is left out
    ERowStyle rowStyle = ERowStyle::Shaded;
};

// A list as a table. Every page has the title, the subtitle, the headers of the columns and the footer. A subtitle that
// would leave no room for a row is cut and ends with "…".
class CListCtrlPrint : public CPrinterJob {
  public:
    explicit CListCtrlPrint(TPrintedList content) : m_content(std::move(content)) {}

  protected:
    bool IsEmpty() const override;
    int BeginPrinting(QPainter& painter, const QRect& area) override;
    void PrintPage(QPainter& painter, int page) override;

  private:
    // A text that has been broken into lines.
    struct TBlock {
        QFont font;
        int lineHeight = 0;
        QStringList lines;

        TBlock() = default;
        TBlock(const QPainter& painter, int points, std::string_view text, int width);
        int Height() const { return lineHeight * static_cast<int>(lines.size()); }
        void Draw(QPainter& painter, QRect box, Qt::Alignment alignment) const;
    };

    struct TColumn {
        size_t index; // in the list
        int left;
        int width;
        Qt::Alignment alignment;
        TBlock header;
    };

    void PlaceColumns(const QPainter& painter);
    void CutSubtitle(int height);
    void DrawHeaders(QPainter& painter, int top) const;
    void DrawRow(QPainter& painter, const std::vector<std::string>& cells, int top, int offset) const;

    TPrintedList m_content;
    QRect m_area;
    TBlock m_title;
    TBlock m_subtitle;
    TBlock m_footer;
    QFont m_cellFont;
    std::vector<TColumn> m_columns;
    int m_padding = 0; // on both sides of a cell's text
    int m_headerHeight = 0;
    int m_rowPitch = 0;
    int m_rowsPerPage = 1;
    int m_pageCount = 1;
};
