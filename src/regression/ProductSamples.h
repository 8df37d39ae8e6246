#pragma once

#include "platform/Result.h"

class AlloyDbList;
class CProduct;

// The alloys database "ProductSamples" holds the certificates of a laboratory's standard samples.

// Gives each standard sample the limits of the alloy with its name as certified contents and errors, in the product's
// unit. Letter case and all from a "#" on do not count in the sample's name. Samples without an alloy stay as they are.
// The error is the whole message for the user; nothing has changed then.
TStatus ImportProductSamples(CProduct& product, AlloyDbList& alloys);

void EditProductSamplesDatabase(AlloyDbList& alloys);
