#include "camera/CalibrationArchive.h"

#include "common/Numbers.h"
#include "common/Paths.h"
#include "common/TextFiles.h"
#include "common/UserSettings.h"
#include "platform/Text.h"

// The settings only remember: a calibration goes on when they cannot be written.

TCalibrationArchive LoadCalibrationArchive(const CSettings& settings) {
    const std::filesystem::path root = Get(settings, ARCHIVE_ROOT);
    return {Get(settings, ARCHIVE_FOLDER), Get(settings, NAME_ARCHIVE_BY_SERIAL),
            root.empty() ? DataRoot() / "Calibration Archive" : root};
}

void SaveCalibrationArchive(CSettings& settings, const TCalibrationArchive& archive) {
    const CSettings::CGroup group(settings);
    (void)Set(settings, ARCHIVE_FOLDER, archive.folder);
    (void)Set(settings, NAME_ARCHIVE_BY_SERIAL, archive.isAutomatic);
    (void)Set(settings, ARCHIVE_ROOT, archive.automaticRoot);
}

// The serial number comes from outside and must not lead into another folder.
static std::string SerialAsName(const THardwareProfile& profile) {
    return ReplaceInvalidFileNameChars(profile.serial.empty() ? "Default" : profile.serial);
}

std::filesystem::path AutomaticArchiveFolder(const std::filesystem::path& root, const THardwareProfile& profile) {
    constexpr int FIRST_OF_SECOND_SERIES = 500;
    const std::string serial = SerialAsName(profile);
    const std::string letter = CutText(serial, 1);
    std::filesystem::path folder = root / ReplaceInvalidFileNameChars(letter);
    if (profile.model == "Trailvex 3")
        folder /= "TX3";
    else if (profile.model == "Trailvex")
        folder /= ParseInt(serial.substr(letter.size())) >= FIRST_OF_SECOND_SERIES ? "TX2" : "TX1";
    return folder / serial / "Settings";
}

TArchiveFile ProfileArchiveFile(const THardwareProfile& profile) {
    return {SerialAsName(profile) + ".spraxprofile", PackHardwareProfile(profile)};
}

TArchiveFile PictureArchiveFile(const THardwareProfile& profile, std::string_view kind, const CImageData& picture) {
    return {SafeFormat("%s_%s%s", SerialAsName(profile), kind, picture.extension), picture.bytes};
}

TArchiveFile TextArchiveFile(const THardwareProfile& profile, std::string_view kind, std::string_view text) {
    return {SafeFormat("%s_%s.txt", SerialAsName(profile), kind), WithCrLf(text)};
}

std::string FormatCameraInfo(const TProfileCamera& camera) {
    return SafeFormat(
        "ImageWidthMm=%.2f\nPixelShrink=%.3f\n\nImageFlippedHorz=%s\nImageFlippedVert=%s\nImageRotated=%d\n",
        camera.viewDiam, camera.viewYDiamK, BoolToText(camera.imgFlipH), BoolToText(camera.imgFlipV),
        camera.imgRotate * 90);
}
