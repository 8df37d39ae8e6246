#pragma once

#include "products/Product.h"

#include <filesystem>
#include <vector>

// The products of a new installation. data/README.md gives the reasons for their settings.

CProduct MakeDefaultProduct(const CWorkplace& workplace);
// The default product and those for light alloys, precious metals and unknown samples, which use this reference
// database.
std::vector<CProduct> MakeInstalledProducts(const CWorkplace& workplace, const std::filesystem::path& database);
