#include "camera/SpotCalibration.h"

#include "camera/CalibrationWorker.h"
#include "camera/Ids.h"
#include "device/DeviceManager.h"
#include "platform/Resources.h"
#include "profile/ProfileAccess.h"

#include <QCoreApplication>

#include <numbers>

using namespace std::chrono_literals;

TSpotDetection DetectXraySpot(CImageMatrix gray, const TSpotSettings& settings) {
    constexpr double SMALLEST_AREA = 30;
    TSpotDetection detection =
        DetectSpotEllipse(std::move(gray), {settings.edgeFraction, settings.ignoresEdgeFlare ? 0.1 : 0});
    const double area = std::numbers::pi * detection.ellipse.halfWidth * detection.ellipse.halfHeight;
    if (detection.problem == 0 && area < SMALLEST_AREA)
        detection.problem = IDS_SPOT_TOO_SMALL;
    return detection;
}

TSpotCalibrationSet::TSpotCalibrationSet(THardwareProfile uncalibrated) : profile(std::move(uncalibrated)) {
    for (const int collimator : ListCollimators(profile))
        entries.push_back({collimator});
}

bool TSpotCalibrationSet::HasResults() const {
    return std::ranges::any_of(entries,
                               [](const auto& entry) { return entry.state != TSpotCalibration::EState::None; });
}

namespace {

// One exposure for all selected collimators. Its steps give false when the run is over.
class CSpotRun {
  public:
    CSpotRun(TGeometryRig& rig, const TSpotSettings& settings, TSpotCalibrationSet& set, int firstCollimator,
             const std::stop_token& stop)
        : m_rig(rig), m_settings(settings), m_set(set),
          m_worker(rig, RegimeForCollimator(set.profile, MakeSpotRegime(set.profile), firstCollimator), stop) {}

    std::optional<TGeometryFailure> Run() {
        bool isGoing = m_worker.Wait(0ms);
        for (size_t row = 0; isGoing && row < m_set.entries.size(); ++row)
            isGoing = !m_set.entries[row].isSelected || (Measure(row) && RecordAim(m_set.entries[row]));
        const bool hasExposureEnded = m_worker.HasEnded();
        m_worker.Stop();
        if (isGoing)
            return std::nullopt;
        return hasExposureEnded ? TGeometryFailure{m_worker.Failure()} : m_failure;
    }

  private:
    bool Fail(TGeometryFailure failure) {
        m_failure = std::move(failure);
        return false;
    }

    TKeepWaiting WhileExposed() {
        return [this] {
            QCoreApplication::processEvents();
            return !m_worker.HasEnded();
        };
    }

    // A changer never stops at quite the same place, so each pass lets it arrive anew: by its drive position where the
    // instrument tells one, else from the next collimator.
    bool Approach(size_t row, int pass, std::optional<int> drive) {
        constexpr auto MOVING_TIME = 2700ms;
        const int collimator = m_set.entries[row].collimator;
        if (pass > 0 && !drive) {
            m_worker.SetCollimator(m_set.entries[(row + 1) % m_set.entries.size()].collimator);
            if (!m_worker.Wait(MOVING_TIME))
                return false;
        }
        if (pass > 0 && drive)
            m_worker.SetCollimatorPosition(collimator, *drive);
        else
            m_worker.SetCollimator(collimator);
        return m_worker.Wait(MOVING_TIME);
    }

    bool Measure(size_t row) {
        TSpotCalibration& entry = m_set.entries[row];
        const bool hasChanger = HasCollimatorChanger(m_set.profile);
        const int passes = hasChanger ? 3 : 1;
        const std::shared_ptr<CThreadDevice> device = m_rig.devices.GetDevice();
        const std::optional<int> drive =
            hasChanger && device ? device->Instrument().ReadDrivePosition(entry.collimator - 1) : std::nullopt;
        m_rig.camera.ClearAim();

        TSpotEllipse mean;
        QImage frame;
        for (int pass = 0; pass < passes; ++pass) {
            if ((hasChanger && !Approach(row, pass, drive)) || !m_worker.IsXrayOn())
                return false;
            std::optional<TSummedFrames> frames = GrabGraySum(m_rig.camera, WhileExposed());
            if (!frames)
                return Fail({LoadText(IDS_SNAPSHOT_FAILED)});
            const TSpotDetection detection = DetectXraySpot(std::move(frames->graySum), m_settings);
            // A tube that has just gone off is the better reason for a missing spot.
            if (detection.problem != 0)
                return m_worker.IsXrayOn() && Fail(DescribeDetection(detection));
            mean.centre += detection.ellipse.centre / passes;
            mean.halfWidth += detection.ellipse.halfWidth / passes;
            mean.halfHeight += detection.ellipse.halfHeight / passes;
            frame = frames->first;
        }
        Store(entry, mean, frame);
        return true;
    }

    void Store(TSpotCalibration& entry, const TSpotEllipse& spot, const QImage& frame) {
        entry.state = TSpotCalibration::EState::Automatic;
        entry.measured = {{spot.centre.x() - frame.width() / 2.0, frame.height() / 2.0 - spot.centre.y()},
                          {2 * spot.halfWidth, 2 * spot.halfHeight}};
        entry.spotPicture = EncodeImageAsJpeg(WithEllipse(frame, spot, 1));

        const TProfileCamera& camera = m_set.profile.cam;
        const auto [offset, size] = OrientSpot(entry.measured, OrientationOf(camera));
        const double across = camera.viewDiam / frame.width();
        const double down = (1 + camera.viewYDiamK) * across;
        TProfileCollimator& collimator = m_set.CollimatorOf(entry);
        SetCollimatorSpot(collimator,
                          {{offset.x() * across, offset.y() * down}, {size.width() * across, size.height() * down}});
        collimator.spotRot = 0;
    }

    // The user sees the new aim on the spot for a moment.
    bool RecordAim(TSpotCalibration& entry) {
        m_rig.camera.SetAim(m_set.profile.cam, m_set.CollimatorOf(entry));
        if (!m_worker.Wait(1s))
            return false;
        entry.aimPicture = m_rig.camera.TakeAimSnapshot(WhileExposed());
        return entry.aimPicture.HasData() ? m_worker.IsXrayOn() : Fail({LoadText(IDS_SNAPSHOT_FAILED)});
    }

    TGeometryRig& m_rig;
    const TSpotSettings& m_settings;
    TSpotCalibrationSet& m_set;
    CCalibrationWorker m_worker;
    TGeometryFailure m_failure;
};

} // namespace

std::optional<TGeometryFailure> RunSpotCalibration(TGeometryRig& rig, const TSpotSettings& settings,
                                                   TSpotCalibrationSet& set, const std::stop_token& stop) {
    const auto first = std::ranges::find_if(set.entries, &TSpotCalibration::isSelected);
    if (first == set.entries.end())
        return TGeometryFailure{LoadText(set.entries.empty() ? IDS_NO_COLLIMATORS : IDS_NO_COLLIMATOR_TICKED)};
    TSpotCalibrationSet working = set;
    const std::optional<TGeometryFailure> failure = CSpotRun(rig, settings, working, first->collimator, stop).Run();
    rig.camera.UpdateAimFromProfile();
    if (!failure)
        set = std::move(working);
    return failure;
}

static std::string FormatCollimatorInfo(const TSpotCalibration& entry, const TProfileCollimator& collimator) {
    const auto& [offset, size] = entry.measured;
    const std::string how =
        entry.state == TSpotCalibration::EState::Manual
            ? "Manually\n"
            : SafeFormat("Automatically\n\nHorzDiamPx=%.2f\nVertDiamPx=%.2f\nHorzOfsPx=%.2f\nVertOfsPx=%.2f\n",
                         size.width(), size.height(), offset.x(), offset.y());
    return SafeFormat("[Collimator]\n\nCalibrated=%s\nHoleDiamMm=%.2f\nHorzDiamMm=%.2f\nVertDiamMm=%.2f\n"
                      "HorzOfsMm=%.2f\nVertOfsMm=%.2f\nRotation=%.2f\n",
                      how, collimator.holeDiam, collimator.spotDiam, GetCollimatorSpot(collimator).size.height(),
                      collimator.spotXOfs, collimator.spotYOfs, collimator.spotRot);
}

TArchiveFiles MakeArchiveFiles(const TSpotCalibrationSet& set) {
    TArchiveFiles files{ProfileArchiveFile(set.profile)};
    for (const TSpotCalibration& entry : set.entries) {
        if (entry.state == TSpotCalibration::EState::None)
            continue;
        const std::string number = set.entries.size() > 1 ? SafeFormat("_%d", entry.collimator) : "";
        if (entry.spotPicture.HasData())
            files.push_back(PictureArchiveFile(set.profile, "XRaySpot" + number, entry.spotPicture));
        if (entry.aimPicture.HasData())
            files.push_back(PictureArchiveFile(set.profile, "XRayAim" + number, entry.aimPicture));
        files.push_back(
            TextArchiveFile(set.profile, "CollimatorInfo" + number,
                            FormatCollimatorInfo(entry, *GetProfileCollimator(set.profile, entry.collimator))));
    }
    return files;
}
