#pragma once

#include "view/PlotLayout.h"

#include <memory>

class CQuestions;
class CWyvView;
class QPrinter;
class QWidget;

// What a window shows at one moment. A measurement that goes on behind the print dialog does not change it.
struct TPrintedPlot {
    explicit TPrintedPlot(const CWyvView& view);

    TPlot plot;
    std::string title;
    std::string scaleNote;
};

// One page in black and grey, without the comparison spectra. False when the printer or its file cannot be used.
bool PrintPlot(const TPrintedPlot& printed, QPrinter& printer);

// The printer that the user has chosen for spectra, and its dialogs. Every print begins in landscape.
class CSpectrumPrinter {
  public:
    explicit CSpectrumPrinter(CQuestions& questions);
    ~CSpectrumPrinter();

    void SetUp(QWidget* parent);
    void Print(const TPrintedPlot& printed, QWidget* parent);
    void Preview(const TPrintedPlot& printed, QWidget* parent);

  private:
    QPrinter& Printer();
    void PrintOrTell(const TPrintedPlot& printed, QPrinter& printer);

    CQuestions& m_questions;
    std::unique_ptr<QPrinter> m_printer; // made when it is first needed: finding printers takes time
};
