#pragma once

#include "camera/CalibrationArchive.h"
#include "camera/GeometryRig.h"
#include "camera/Regimes.h"

#include <stop_token>

// The instrument keeps a position of the changer's drive for each collimator. The best one lets the whole beam pass,
// and so gives the highest count rate.

constexpr int HIGHEST_DRIVE_POSITION = 65535;

struct TDriveSettings {
    int startStep = 5; // never 0
    bool usesProductRegime = false;
    std::filesystem::path file; // of start positions, loaded or saved last
};

TDriveSettings LoadDriveSettings(const CSettings& settings);
void SaveDriveSettings(CSettings& settings, const TDriveSettings& drive);

// Climbs to the highest count rate. When the rate falls it turns round, from the third position on with a third of its
// step, until no step is left.
class CDriveSearch {
  public:
    CDriveSearch(int start, int step) : m_position(start), m_former(start), m_step(step) {}

    int Position() const { return m_position; } // to be measured next; in the end the best
    int Step() const { return m_step; }
    int Iteration() const { return m_iteration; } // from 0
    bool IsFinished() const { return m_step == 0; }
    void TakeCountRate(int rate);

  private:
    int m_position;
    int m_former;
    int m_step;
    int m_iteration = 0;
    int m_rate = 0;
};

struct TDrivePosition {
    int collimator = 1; // from 1
    bool isSelected = true;
    int start = 0;
    int sent = 0; // what the instrument holds
    bool hasResult = false;
    std::string resultText = {};
};

struct TDriveCalibrationSet {
    explicit TDriveCalibrationSet(THardwareProfile itsProfile);

    // They become the start positions too. The first failure ends it.
    void ReadDrivePositions(CDeviceManager& devices);
    // The number of the text that says why no drive can be moved; 0 when one can.
    int CheckDrivePreconditions() const;

    THardwareProfile profile;
    std::vector<TDrivePosition> entries; // one for each collimator
    bool arePositionsRead = false;
};

// Switches the tube on and searches for the selected collimators, handling events meanwhile. Each result stays in the
// instrument; the collimator at which a failure or a stop comes gets its former position back.
std::optional<TGeometryFailure> RunDriveSearch(TGeometryRig& rig, const TCalibrationRegime& regime, int startStep,
                                               TDriveCalibrationSet& set, const std::function<void()>& onChange,
                                               const std::stop_token& stop);

// The start step and the start positions. A file that lacks one of them changes nothing.
TStatus LoadDriveFile(const std::filesystem::path& path, int& startStep, TDriveCalibrationSet& set);
TStatus SaveDriveFile(const std::filesystem::path& path, int startStep, const TDriveCalibrationSet& set);

TArchiveFiles MakeArchiveFiles(const TDriveCalibrationSet& set);
