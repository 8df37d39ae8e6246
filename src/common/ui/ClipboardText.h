#pragma once

#include <optional>
#include <string>
#include <string_view>

bool IsClipboardTextAvailable();
// With the line ends that it has there; none when the clipboard holds no text.
std::optional<std::string> GetClipboardText();
// An empty text leaves the clipboard as it is.
void CopyTextToClipboard(std::string_view text);
