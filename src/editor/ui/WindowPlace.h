#pragma once

class QWidget;

namespace Kez {

// Where the user has put a window, and how large it is: kept in a section of the settings.
void StoreWindowPlace(const QWidget& window, const char* section);
// Does nothing when the settings have no place, or none that the present screens show.
void RestoreWindowPlace(QWidget& window, const char* section);

} // namespace Kez
