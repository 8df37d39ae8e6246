#pragma once

class QSize;
class QWidget;

// In a dialog by structure that needs more than this room, everything above the buttons scrolls. Where it fits again,
// it stands as before.
void ScrollWhatDoesNotFit(QWidget& dialog, const QSize& room);
