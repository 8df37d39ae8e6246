#pragma once

#include "common/Colors.h"

class QWidget;

// The look of a text in a dialog. What is not given stays as it is.
struct TStyledStaticDefinition {
    const char* face = nullptr;
    int size = -1;  // points; below -1: hundredths of a point
    int flags = -1; // of EStyledStatic
    int32_t textColor = -1;
    int32_t backgroundColor = -1;
};

enum EStyledStatic { TEXT_PLAIN = 0, TEXT_BOLD = 1, TEXT_ITALIC = 2, TEXT_UNDERLINE = 4, TEXT_STRIKE_OUT = 8 };

void ApplyStyledStatic(QWidget& label, const TStyledStaticDefinition& style);
