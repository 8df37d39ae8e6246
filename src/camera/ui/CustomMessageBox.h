#pragma once

#include "platform/Questions.h"

#include <QPixmap>

class QWidget;

struct TMessageButton {
    EAnswer answer;
    std::string label = {}; // empty: the usual word for the answer
};

// A message with a picture of any size in place of the icon, or with buttons of its own.
struct TCustomMessageBoxParams {
    QWidget* owner = nullptr; // none: the window in front
    TMessageText message;
    QPixmap picture = {};
    std::vector<TMessageButton> buttons = {{EAnswer::Ok}};
    int defaultButton = -1; // its index; none: the last, which must leave everything as it is
    int countdown = 0;      // seconds after which the default button presses itself; 0: never
    bool topmost = false;
};

// The answer of the button that ended it. Escape is Cancel, or a single OK; else it does nothing. Without buttons
// nothing is shown: Cancel.
EAnswer RunCustomMessageBox(const TCustomMessageBoxParams& params);
