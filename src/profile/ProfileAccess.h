#pragma once

#include "profile/HardwareProfile.h"

// Small questions to an instrument's profile. Slots, tasks and positions count from 1; a number outside the range is
// one that is not there.

const TProfileFilter* GetProfileFilter(const THardwareProfile& profile, int slot);
const TProfileTask* GetProfileTask(const THardwareProfile& profile, int task);
const TProfileCollimator* GetProfileCollimator(const THardwareProfile& profile, int slot);

// The position without filter.
bool IsProfileFilterEmpty(const TProfileFilter& filter);
// The same for a filter index as products and spectra keep it, counted from 0.
bool IsNoFilterPosition(const THardwareProfile& profile, int index);

enum class EPickCollimator { First, SmallestHole, LargestHole };
// 0 when there is none; among equal holes the lower slot.
int PickProfileCollimator(const THardwareProfile& profile, EPickCollimator mode);

bool IsCollimatorChangerSystem(int32_t clmSys);
bool HasCollimatorChanger(const THardwareProfile& profile);
bool IsFilteringCollimatorChanger(const THardwareProfile& profile);
// Where filters and collimators share one changer: the slot's position in it. None in other instruments.
std::optional<int> CollimatorToChangerPosition(const THardwareProfile& profile, int slot);
std::optional<int> FilterToChangerPosition(const THardwareProfile& profile, int slot);

bool IsChangerPositionUnavailable(const TProfileChanger& changer, int position);
int CountUnavailablePositions(const TProfileChanger& changer);
int ChangerUserToHardwarePosition(const TProfileChanger& changer, int position);

bool IsBarometerPresent(const THardwareProfile& profile);
bool HasProfileLid(const THardwareProfile& profile);
bool IsCameraPcAccessible(const THardwareProfile& profile);
bool IsCameraWarpValid(const TCameraWarp& warp);
// Leaves pictures as they are, and only tells the size in which the camera was calibrated.
TCameraWarp PlainCameraWarp(int32_t width, int32_t height);
bool IsAuxPresent(const TProfileAux& aux);
bool IsVoltageInTubeRange(const THardwareProfile& profile, double voltage);
bool IsDppSlotInRange(const THardwareProfile& profile, int slot);

// W
double TubePower(double current, double voltage);
// The current, lowered to a multiple of 0.01 µA within the tube's power where it exceeds that.
double LimitCurrentToTubePower(const TProfileTube& tube, double voltage, double current);

// What older profiles leave out follows from the rest of the profile or from the model.
int GetProfileDspVersion(const THardwareProfile& profile);
int GetTestVoltageKind(const THardwareProfile& profile);
int TestVoltageKindForModel(std::string_view model); // 0 when the model is not known
// Models that exchange measurement modes with the desktop.
bool IsModelInGroupB(std::string_view model);

// mm
double CollimatorMinSpotDiameter(const TProfileCollimator& collimator);
double CollimatorNominalSpot(const TProfileCollimator& collimator); // to 0.5 mm
