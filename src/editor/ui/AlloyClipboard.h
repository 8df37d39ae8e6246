#pragma once

#include <string>
#include <string_view>

// Alloys on the clipboard, in a form that the editors alone know.
namespace Kez {

bool CopyToClipboard(std::string_view alloys);
bool CanPaste();
std::string PasteFromClipboard(); // empty when there is nothing

} // namespace Kez
