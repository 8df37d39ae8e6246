#pragma once

#include <string>

// The present time where the user is, like "2026-05-31 14:05".
std::string LocalTimeText();
