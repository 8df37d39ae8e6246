#pragma once

#include "products/Product.h"
#include "products/ProductBytes.h"

#include <filesystem>
#include <string>
#include <string_view>

// Product files: one product each, under its name. They are read in all versions and written in today's.

// What a product file does not hold itself.
struct TProductPaths {
    std::filesystem::path folder;          // of the product files; paths in them are relative to it
    std::filesystem::path defaultDatabase; // of methods older than the lists of databases
};

enum class EProductRead { Read, TooOld, Damaged, TooNew, BadSettings, Empty };

// Reads a file into a product that was just made with its name. After a failure the product is of no use. When `source`
// can give the bytes again, the spectra of the samples are read from there each time that they are needed.
EProductRead ReadProduct(CProduct& product, std::string_view file, const TProductPaths& paths,
                         const std::shared_ptr<CProductBytes>& source = {});

// The content of the product's file. The error says why there can be none.
TResult<std::string> WriteProduct(const CProduct& product, const std::filesystem::path& folder);
