#include "results/ImageData.h"

#include "platform/Files.h"

TStatus CImageData::WriteToFile(const std::filesystem::path& path) const {
    if (!HasData())
        return DamagedError();
    return ReplaceWholeFile(path, bytes);
}
