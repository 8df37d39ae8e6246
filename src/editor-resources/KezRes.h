#pragma once

#include "platform/Resources.h"

// The resource library of the alloys editor. Start-up makes it the current one.
extern "C" const CResourceLibrary& KezGetResourceInstance();

namespace Kez {

// The editor's own commands.
enum ECommand {
    ID_WEB_SITE = 32774,
    ID_NEW_DB = 32779,
    ID_CLOSE_DB = 32780,
    ID_DB_PROPERTIES = 32781,
    ID_MARK_SYSTEM = 32782,
    ID_MARK_CUSTOM = 32783,
    ID_DEFAULT_COLUMNS = 32784,
    ID_SELECT_ALL = 32785,
    ID_INVERT_SELECTION = 32786,
    ID_CUT = 32787,
    ID_COPY = 32788,
    ID_PASTE = 32789,
    ID_DELETE = 32790,
    ID_NEW_ALLOY = 32791,
    ID_APPLY_EDITS = 32794,
    ID_DISCARD_EDITS = 32795,
    ID_OPTIMIZE = 32796,
    ID_FIND = 32797,
    ID_FIND_NEXT = 32798,
    ID_FIND_PREVIOUS = 32799,
    ID_EXPORT = 32800,
    ID_OPEN_FROM_HANDHELD = 32801,
};

// Menus, keys, toolbars and icons of the main window.
enum EMode { NORMAL_MODE = 128, EXTENDED_MODE = 129 };

// Pop-up texts of windows that are no controls, and of buttons that several dialogs share.
enum EPopup : uint32_t {
    IDH_POPUP_OK = 0x80990001,
    IDH_POPUP_CANCEL = 0x80990002,
    IDH_POPUP_SELECT_ALL = 0x80990003,
    IDH_POPUP_ALLOY_LIST = 0x809B0415,
    IDH_POPUP_ALLOY_PANE = 0x809B0416,
};

extern const std::span<const THelpTopicResource> HelpTopics;
extern const std::span<const TPopupResource> Popups;
extern const std::span<const TTextResource> Texts;
extern const std::span<const TDialogResource> Dialogs;
extern const std::span<const TMenuResource> Menus;
extern const std::span<const TAcceleratorResource> Accelerators;
extern const std::span<const TToolbarResource> Toolbars;
extern const std::span<const TPictureResource> Pictures;

} // namespace Kez
