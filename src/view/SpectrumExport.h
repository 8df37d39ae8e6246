#pragma once

#include <filesystem>
#include <string>

class CWyvDoc;

// The counts of a spectrum as a text for other programs: a line with the live time in whole seconds, an empty line, and
// one line for each channel. The product's preset stands in for a live time that the spectrum lacks.
std::string FormatSpectrumText(const CWyvDoc& document);

// Beside the document's file; without one, after its title.
std::filesystem::path ProposeExportPath(const CWyvDoc& document);
