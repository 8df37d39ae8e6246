#pragma once

// Names of the user's settings that the platform shares with the programs.

constexpr const char* PROPERTIES_SECTION = "Properties";
// Whatever lets the user turn a message off also sets this to 0, so that the options offer to show them all again.
constexpr const char* SHOW_ALL_MESSAGES = "Show All Messages";
