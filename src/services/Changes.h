#pragma once

#include <QObject>

// Whoever changes something that many windows show emits the signal for it. Each listener refreshes itself.
class CChanges : public QObject {
    Q_OBJECT

  Q_SIGNALS:
    void Products();    // the list of products, or which of them is active
    void Calibration(); // the energy calibration that new spectra get
    void Processing();  // how spectra are analysed: settings, methods, reference data
    void Acquisition(); // the conditions of a measurement
    void Display();     // colours and what the views show
    void Scale();       // the default scale of the views
    void Profile();     // the instrument's description
};
