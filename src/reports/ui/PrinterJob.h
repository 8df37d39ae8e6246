#pragma once

#include "platform/Result.h"

#include <QRect>

class CQuestions;
class QPainter;
class QPrinter;
class QWidget;

// Prints something that has no window of its own.
class CPrinterJob {
  public:
    virtual ~CPrinterJob() = default;

    // Asks for the printer, or a file, and prints. The user is told of a failure. `name` stands in the printer's queue,
    // and is proposed for the file.
    void Print(QWidget* parent, CQuestions& questions, std::string_view name);
    // The pages that the printer's settings ask for. The error is the whole message for the user.
    TStatus PrintOn(QPrinter& printer);

  protected:
    virtual bool IsEmpty() const { return false; }
    // Gives the number of pages, at least 1. `area` lies within the margins, in the printer's pixels.
    virtual int BeginPrinting(QPainter& painter, const QRect& area) = 0;
    virtual void PrintPage(QPainter& painter, int page) = 0; // from 1
};
