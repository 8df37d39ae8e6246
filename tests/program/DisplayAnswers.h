#pragma once

// The X server and the window manager answer in real time: they show windows, give them their size and the focus. True
// when they have done all that the program has asked for, and it has heard so. If not, their next answer wakes the
// event loop.
bool HasDisplayAnswered();
