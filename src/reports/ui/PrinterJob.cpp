#include "reports/ui/PrinterJob.h"

#include "platform/Questions.h"
#include "platform/Resources.h"
#include "platform/ui/QtText.h"
#include "reports/Ids.h"

#include <QPainter>
#include <QPrintDialog>
#include <QPrinter>

static constexpr double MARGIN_INCHES = 10 / 25.4;

void CPrinterJob::Print(QWidget* parent, CQuestions& questions, std::string_view name) {
    if (IsEmpty())
        return questions.Tell({IDS_NOTHING_TO_PRINT, {}, EIcon::Information});
    QPrinter printer(QPrinter::HighResolution);
    printer.setDocName(QtText(name));
    if (QPrintDialog(&printer, parent).exec() != QDialog::Accepted)
        return;
    auto wait = questions.ShowWait();
    const TStatus printed = PrintOn(printer);
    wait.reset();
    if (!printed)
        questions.Tell(printed.Error());
}

TStatus CPrinterJob::PrintOn(QPrinter& printer) {
    QPainter painter;
    if (!painter.begin(&printer))
        return MakeError(IDS_PRINTING_NOT_STARTED);
    const int margin = static_cast<int>(MARGIN_INCHES * printer.resolution());
    const int pageCount =
        BeginPrinting(painter, QRect(0, 0, printer.width(), printer.height()) - (QMargins() + margin));

    int first = std::clamp(printer.fromPage(), 1, pageCount);
    int last = printer.toPage() == 0 ? pageCount : std::clamp(printer.toPage(), 1, pageCount);
    if (printer.pageOrder() == QPrinter::LastPageFirst)
        std::swap(first, last);
    for (int page = first;; page += first < last ? 1 : -1) {
        painter.save();
        PrintPage(painter, page);
        painter.restore();
        if (page == last)
            break;
        if (!printer.newPage()) {
            printer.abort();
            return MakeError(IDS_PRINTING_FAILED);
        }
    }
    if (!painter.end() || printer.printerState() == QPrinter::Error)
        return MakeError(IDS_PRINTING_FAILED);
    return {};
}
