#pragma once

#include <string_view>

class QComboBox;

// Appends each piece of the text that the separator ends: "fixed|auto|" gives two rows. Empty pieces give none.
void FillComboFromList(std::string_view text, char separator, QComboBox& box);
