#pragma once

#include "products/Product.h"

// The product that a new installation starts with.
CProduct MakeDefaultProduct(const CWorkplace& workplace);
