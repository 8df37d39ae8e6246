#pragma once

#include "platform/Result.h"

#include <filesystem>
#include <functional>

class QObject;

using TOpenFailure = std::function<void(const TError& reason)>;

// Opens a document or folder with the program that the user has chosen for it, without waiting. The desktop may need
// seconds to find that it has no such program. So `onFailure` may be called much later, but only while `asker` exists.
void ShellOpen(const std::filesystem::path& document, const QObject& asker, TOpenFailure onFailure);
