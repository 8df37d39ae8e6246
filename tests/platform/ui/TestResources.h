#pragma once

#include "platform/Commands.h"
#include "platform/Resources.h"

enum ETestResource {
    DIALOG_TIGHT = 2,
    DIALOG_VALUES,
    DIALOG_PAGE,
    DIALOG_PAGES,
    DIALOG_NOTICE,
    FRAME = 128,
    COMMAND_CUT = 32787,
    COMMAND_INSERT = 32791,
    COMMAND_DELETE = 32790,
    COMMAND_MARK = 32800,
    COMMAND_PLACE,
    COMMAND_NOBODY,
};

const CResourceLibrary& TestResources();
