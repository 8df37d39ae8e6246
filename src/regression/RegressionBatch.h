#pragma once

#include "services/Services.h"

#include <filesystem>
#include <string>

class CProduct;

// The calibration mode of the program: it computes the standard samples of the active product anew and writes them into
// a file, for a calibration that is made elsewhere.

enum class EBatchResult {
    Written,
    Failed,     // there is no file, not even that of an earlier run
    NotStarted, // the product or its method does not suit, and the user may choose another
};

// The user is told why there is no file. The method loses its fit.
EBatchResult RunRegressionBatch(const TServices& services);

// In the data root.
std::filesystem::path CalibrationExportPath();
// Two lines of titles, then a line for each sample with the value of the current method and the certified content of
// each element. Every cell ends with ";".
std::string ExportRegressionCoefficientsCsv(const CProduct& product);
