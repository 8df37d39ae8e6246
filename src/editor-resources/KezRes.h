#pragma once

#include "editor-resources/Ids.h"
#include "platform/Resources.h"

// The resource library of the alloys editor. Start-up makes it the current one.
extern "C" const CResourceLibrary& KezGetResourceInstance();

namespace Kez {

extern const std::span<const THelpTopicResource> HelpTopics;
extern const std::span<const TPopupResource> Popups;
extern const std::span<const TTextResource> Texts;
extern const std::span<const TDialogResource> Dialogs;
extern const std::span<const TMenuItem> Commands;
extern const std::span<const TMenuResource> Menus;
extern const std::span<const TAcceleratorResource> Accelerators;
extern const std::span<const TToolbarResource> Toolbars;
extern const std::span<const TPictureResource> Pictures;

} // namespace Kez
