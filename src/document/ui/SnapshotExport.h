#pragma once

#include "results/ImageData.h"

#include <optional>

class CDocument;
class CQuestions;
class CSettings;
class QWidget;

// Lets the user name a file for the picture. The proposal gets the picture's extension. None when they cancel.
std::optional<std::filesystem::path> AskSavePath(const CImageData& picture, QWidget* parent,
                                                 const std::filesystem::path& proposal);

// Where the picture of the document's sample would go: beside the document's file, else where spectra were saved last.
std::filesystem::path ProposeSnapshotPath(const CDocument& document, const CSettings& settings);
// Asks for a file and writes it. The picture is a copy, because a measurement may replace the document's meanwhile.
void ExportSnapshot(CQuestions& questions, CImageData picture, QWidget* parent, const std::filesystem::path& proposal);
