#pragma once

#include <QObject>

// Whoever changes something that many windows show emits the signal for it. Each listener refreshes itself.
class CChanges : public QObject {
    Q_OBJECT

  Q_SIGNALS:
    void Products();    // the list of products, or which of them is active
    void Calibration(); // the fit of a product's method was made, changed or discarded: results by it are out of date
    void Processing();  // how spectra are analysed (settings, methods, reference data): all results are out of date
    void Acquisition(); // the conditions of a measurement
    void Display();     // colours and what the views show
    void Scale();       // how spectra are scaled to one another
    void Profile();     // the instrument's description
};
