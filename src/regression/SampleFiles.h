#pragma once

#include "platform/Questions.h"
#include "products/Product.h"

// Standard samples from spectrum files. A file brings its twin along. A sample must have the spectra that the product's
// task takes, measured at the product's voltages; the user is told of every refusal, and asked about samples that were
// measured through another filter or collimator.

// Gives the name of the last sample that was added; none when the product is unchanged. One sample that does not suit
// the product keeps all out. A sample of the same name is replaced after a question. Fits are discarded.
std::optional<std::string> AddStandardSamples(CProduct& product, std::span<const std::filesystem::path> files,
                                              CQuestions& questions);

// Replaces the reference sample of the accuracy control, and resets the current method's factors.
bool SetReferenceSample(CProduct& product, const std::filesystem::path& file, CQuestions& questions);

// "Steel 3 (main conditions, 40.0 kV)", and for which analytes the current method leaves it out.
std::string DescribeStandardSample(const CProduct& product, const CStandardSample& sample);
// "Steel 3 (main conditions)", or that there is none.
std::string DescribeReferenceSample(const CProduct& product);
