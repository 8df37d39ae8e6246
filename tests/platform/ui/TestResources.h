#pragma once

#include "platform/Commands.h"
#include "platform/Ids.h"
#include "platform/Resources.h"

enum ETestResource {
    DIALOG_TIGHT = 2,
    DIALOG_VALUES,
    DIALOG_PAGE,
    DIALOG_PAGES,
    DIALOG_NOTICE,
    DIALOG_VALUES_BY_STRUCTURE,
    DIALOG_EVERYTHING,
    FRAME = 128,
    COMMAND_CUT = 32787,
    COMMAND_INSERT = 32791,
    COMMAND_DELETE = 32790,
    COMMAND_MARK = 32800,
    COMMAND_PLACE,
    COMMAND_NOBODY,
};

enum ETestControl {
    IDC_NAME = 101,
    IDC_SECONDS,
    IDC_VOLTAGE,
    IDC_AUTOMATIC,
    IDC_FIRST,
    IDC_SECOND,
    IDC_OTHER,
    IDC_CHOICE,
    IDC_COMMENT,
    IDC_MORE,
    IDC_PAGE_FIELD,
    IDC_PAGE_BUTTON,
    IDC_PAGES_LIST,
    IDC_PAGES_PLACE,
    IDC_SECONDS_ARROWS,
    IDC_PATH,
    IDC_CURRENT,
    IDC_LIGHT_VOLTAGE,
    IDC_LIGHT_CURRENT,
    IDC_LIMIT,
    IDC_LIMITS,
    IDC_DATE,
    IDC_LIST,
    IDC_PLOT,
    IDC_NOTE,
    IDC_SOURCE_ROW,
    IDC_MISSING,
};

extern const std::span<const TDialogResource> TestStructures;

const CResourceLibrary& TestResources();
