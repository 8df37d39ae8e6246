#include "resources/WyvRes.h"

using enum EControl;
using enum EStyle;

// The connected instrument: for users, and with all that its maker knows.
static constexpr TControlResource SummaryControls[] = {
    {Picture, 1303, "", 7, 7, 24, 24},
    {Edit, 1304, "", 38, 7, 195, 112, ReadOnly | MultiLine},
    {DefaultButton, IDOK, "OK", 95, 126, 50, 14},
};
static constexpr TControlResource DescriptionControls[] = {
    {Picture, 1303, "", 7, 7, 24, 24},
    {Edit, 1304, "", 38, 7, 315, 240, ReadOnly | MultiLine},
    {DefaultButton, IDOK, "OK", 155, 254, 50, 14},
};

static constexpr TDialogResource Dialogs[] = {
    {1262, "Instrument", 240, 147, SummaryControls},
    {1238, "Instrument", 360, 275, DescriptionControls},
};

const std::span<const TDialogResource> ProfileDialogs = Dialogs;
