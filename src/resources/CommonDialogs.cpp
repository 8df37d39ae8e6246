#include "resources/WyvRes.h"

using enum EControl;
using enum EStyle;

// A message that need not be shown again: to be read, or to be agreed to.
static constexpr TControlResource NoticeControls[] = {
    {Picture, 1248, "", 7, 7, 20, 20},
    {Label, 1249, "", 35, 7, 190, 24},
    {CheckBox, 1250, "&Do not show this message again", 35, 37, 190, 10},
    {DefaultButton, IDOK, "OK", 91, 56, 50, 14},
};
static constexpr TControlResource QuestionControls[] = {
    {Picture, 1248, "", 7, 7, 20, 20},
    {Label, 1249, "", 35, 7, 190, 24},
    {CheckBox, 1250, "&Do not show this message again", 35, 37, 190, 10},
    {DefaultButton, IDOK, "OK", 63, 56, 50, 14},
    {Button, IDCANCEL, "Cancel", 119, 56, 50, 14},
};
static constexpr TControlResource WarningControls[] = {
    {Picture, 15044, "", 7, 7, 20, 20},
    {Label, 15043, "", 35, 7, 190, 24},
    {CheckBox, 15042, "&Do not warn about this again", 35, 37, 190, 10},
    {DefaultButton, IDOK, "OK", 91, 56, 50, 14},
};

static constexpr TDialogResource Dialogs[] = {
    {1221, "", 232, 77, NoticeControls},
    {1225, "", 232, 77, QuestionControls},
    {15041, "Warning", 232, 77, WarningControls},
};

const std::span<const TDialogResource> CommonDialogs = Dialogs;
