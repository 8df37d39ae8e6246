#pragma once

#include "platform/Result.h"

#include <vector>

class AlloyDbList;
class CProduct;
class CStandardSample;

// The alloys database "ProductSamples" holds the certificates of a laboratory's standard samples.

// The standard samples that have an alloy of their name there, with its limits as their certified contents and errors,
// in the product's unit. Letter case and all from a "#" on do not count in the sample's name. The error is the whole
// message for the user.
TResult<std::vector<CStandardSample>> FindProductSamples(const CProduct& product, AlloyDbList& alloys);

void EditProductSamplesDatabase(AlloyDbList& alloys);
