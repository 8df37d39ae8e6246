#include "camera/CalibrationArchive.h"

#include "common/Numbers.h"
#include "common/Paths.h"
#include "platform/Text.h"

// The settings only remember: a calibration goes on when they cannot be written.

constexpr const char* FOLDER = "ArchivePath";
constexpr const char* IS_AUTOMATIC = "ArchiveAutoGenerate";
constexpr const char* AUTOMATIC_ROOT = "ArchiveAutoRoot";

double LoadCalibrationNumber(const CSettings& settings, std::string_view name, double otherwise) {
    const double value = ParseDouble(settings.GetText(CALIBRATION_SECTION, name)).value_or(0);
    return value > 0 ? value : otherwise;
}

void SaveCalibrationNumber(CSettings& settings, std::string_view name, double value) {
    (void)settings.SetText(CALIBRATION_SECTION, name, FormatDoubleTrimmed(value, 6));
}

bool LoadCalibrationFlag(const CSettings& settings, std::string_view name, bool otherwise) {
    return ParseBoolText(settings.GetText(CALIBRATION_SECTION, name)).value_or(otherwise);
}

void SaveCalibrationFlag(CSettings& settings, std::string_view name, bool value) {
    (void)settings.SetText(CALIBRATION_SECTION, name, BoolToText(value));
}

TCalibrationArchive LoadCalibrationArchive(const CSettings& settings) {
    const std::filesystem::path root = PathFromStored(settings.GetText(CALIBRATION_SECTION, AUTOMATIC_ROOT));
    return {PathFromStored(settings.GetText(CALIBRATION_SECTION, FOLDER)),
            settings.GetInt(CALIBRATION_SECTION, IS_AUTOMATIC, 1) != 0,
            root.empty() ? DataRoot() / "Calibration Archive" : root};
}

void SaveCalibrationArchive(CSettings& settings, const TCalibrationArchive& archive) {
    const CSettings::CGroup group(settings);
    (void)settings.SetText(CALIBRATION_SECTION, FOLDER, archive.folder.string());
    (void)settings.SetInt(CALIBRATION_SECTION, IS_AUTOMATIC, archive.isAutomatic);
    (void)settings.SetText(CALIBRATION_SECTION, AUTOMATIC_ROOT, archive.automaticRoot.string());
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
    TArchiveFile file{SafeFormat("%s_%s.txt", SerialAsName(profile), kind), {}};
    for (const char character : text)
        file.bytes += character == '\n' ? std::string("\r\n") : std::string(1, character);
    return file;
}

std::string FormatCameraInfo(const TProfileCamera& camera) {
    return SafeFormat(
        "ImageWidthMm=%.2f\nPixelShrink=%.3f\n\nImageFlippedHorz=%s\nImageFlippedVert=%s\nImageRotated=%d\n",
        camera.viewDiam, camera.viewYDiamK, BoolToText(camera.imgFlipH), BoolToText(camera.imgFlipV),
        camera.imgRotate * 90);
}
