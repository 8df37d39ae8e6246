#pragma once

#include "platform/Questions.h"
#include "platform/Resources.h"

#include <QSizeF>

#include <vector>

class QButtonGroup;
class QWidget;

constexpr int DIALOG_LINE = 8; // the height of a line of text in dialog units

// The controls of a dialog, made from its table.

struct TDialogControl {
    TControlResource resource;
    QWidget* widget;
};

// One control without a parent; a plain widget for places and containers.
QWidget* MakeNativeControl(const TControlResource& resource);
// Gives a control that has its parent the number, styles, picture and pop-up text of its row.
void SetUpControl(const TControlResource& resource, int dialogId, QWidget& widget);
// Tab stops only at the chosen button of such a group.
QButtonGroup* MakeRadioGroup(QWidget& owner);
Qt::Alignment TextAlignment(EStyle style);

// Those of a dialog with coordinates, without their places.
std::vector<TDialogControl> MakeControls(const TDialogResource& resource, QWidget& dialog);

// A field that can only be read looks like the dialog around it.
void MakeReadOnly(QWidget& field, bool readOnly);

// On a button, or in a picture control, made smaller when it is too large for it.
void ShowPicture(QWidget& control, int picture);
void ShowSign(QWidget& control, EIcon icon);

// The size of one dialog unit in pixels.
QSizeF DialogUnit(const QWidget& dialog);

// Sizes the dialog and places its controls by the dialog's font. A text that needs more room than the table gives
// takes free room beside it; when there is none, the whole dialog becomes wider.
void PlaceControls(const TDialogResource& resource, const std::vector<TDialogControl>& controls, QWidget& dialog);
