#pragma once

#include "platform/Result.h"

#include <filesystem>
#include <string>

// An encoded picture: the bytes of a whole image file.
struct CImageData {
    std::string bytes;
    std::string extension; // names the format: ".jpg", ".bmp", ".png"
    int width = 0;         // pixels
    int height = 0;

    bool HasData() const { return !bytes.empty(); }
    // An empty picture is refused and makes no file.
    TStatus WriteToFile(const std::filesystem::path& path) const;
    bool operator==(const CImageData&) const = default;
};
