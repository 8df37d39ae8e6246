#include "results/ImageData.h"

#include "platform/Files.h"

TStatus CImageData::WriteToFile(const std::filesystem::path& path) const {
    if (!HasData())
        return TError{ERROR_DAMAGED, FormatSystemError(ERROR_DAMAGED)};
    return ReplaceWholeFile(path, bytes);
}
