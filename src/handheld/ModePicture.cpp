#include "handheld/ModePicture.h"

#include "common/Ids.h"
#include "handheld/ProductKeys.h"
#include "platform/Files.h"
#include "platform/Resources.h"

static constexpr const char* TYPE = "ModeImageType";
static constexpr const char* DATA = "ModeImageData";

TResult<CImageData> LoadPictureFile(const std::filesystem::path& path) {
    const TResult<std::string> bytes = ReadWholeFile(path);
    if (!bytes)
        return MakeError(IDS_FILE_NOT_READ, path.string(), bytes.Error().text);
    return CImageData{*bytes, path.extension().string()};
}

void StoreModePicture(const CImageData& picture, CPropertyStore& settings) {
    if (picture.HasData()) {
        settings.SetString(HANDHELD_SECTION, TYPE, picture.extension);
        settings.SetBinary(HANDHELD_SECTION, DATA, picture.bytes);
    } else {
        settings.DeleteValue(HANDHELD_SECTION, TYPE);
        settings.DeleteValue(HANDHELD_SECTION, DATA);
    }
}

CImageData GetModePicture(const CPropertyStore& settings) {
    if (!settings.HasValue(HANDHELD_SECTION, TYPE))
        return {};
    return {settings.GetBinary(HANDHELD_SECTION, DATA).value_or(""), settings.GetString(HANDHELD_SECTION, TYPE)};
}
