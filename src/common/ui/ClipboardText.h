#pragma once

#include <optional>
#include <string>

bool IsClipboardTextAvailable();
// With the line ends that it has there; none when the clipboard holds no text.
std::optional<std::string> GetClipboardText();
