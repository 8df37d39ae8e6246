#pragma once

// Returns when the settings that are stored already survive the loss of power too, which takes as long as the disk
// does. Otherwise it may take the last seconds with it. Nobody who uses the settings waits meanwhile.
void FlushSettings();
