#pragma once

#include "common/PropertyStore.h"
#include "platform/Result.h"
#include "results/ImageData.h"

// The picture under which the handheld shows a mode. A product keeps it among its settings.

// The file's extension becomes the picture's type.
TResult<CImageData> LoadPictureFile(const std::filesystem::path& path);

// A picture without data takes the stored one away.
void StoreModePicture(const CImageData& picture, CPropertyStore& settings);
CImageData GetModePicture(const CPropertyStore& settings);
