#pragma once

#include "services/Services.h"

class CMethodSolver;
class QWidget;

struct TMethodWindowResult {
    bool accepted = false;       // closed with OK
    bool methodSwitched = false; // the user went on to another method, which stored the first one
};

// Lets the user edit and solve the current method of the active product, which must have one. A new method begins with
// one term for each analyte. A new name stays even after Cancel, and another method may be current afterwards. The
// active product stays, unless its database is lost in the periodic table. The caller emits the signals of CChanges.
TMethodWindowResult ShowMethodWindow(QWidget* parent, const TServices& services, CMethodSolver& solver, bool isNew);
