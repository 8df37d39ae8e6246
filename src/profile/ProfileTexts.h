#pragma once

#include "profile/HardwareProfile.h"

// Parts of an instrument's profile as texts. The long forms are for lists, the short ones for summaries in one line.

std::string TriStateText(ETriState state, std::string_view notSet, std::string_view no, std::string_view yes);

std::string FormatProfileGeometry(const TProfileGeometry& geometry);
std::string DspBoardName(int kind, bool longForm);
std::string FormatProfileDsp(const TProfileDsp& dsp);
std::string TestVoltageKindName(int kind, bool longForm);
std::string FormatProfileAdc(int32_t testVolt);
std::string FormatProfileAux(const TProfileAux& aux);
// Empty when the anode is not known.
std::string FormatProfileTube(const TProfileTube& tube);
// Empty when the window is not known.
std::string FormatProfileDetector(const TProfileDetector& detector);

std::string FormatFilterDescription(const TProfileFilter& filter, bool longForm);
std::string FormatProfileFilters(const THardwareProfile& profile, bool longForm);
// One word for all filters together: "Al", "no filter", or "mf" for several.
std::string FormatProfileFilterCode(const THardwareProfile& profile);
std::string FormatTaskDescription(const TProfileTask& task, bool longForm);
std::string FormatProfileTasks(const THardwareProfile& profile, bool longForm);
std::string FormatCollimatorDescription(const TProfileCollimator& collimator, bool longForm);
// For lists where the user chooses: its description, else the size of its spot.
std::string GetCollimatorLabel(const TProfileCollimator& collimator);
std::string FormatProfileCollimators(const THardwareProfile& profile, bool longForm);
std::string CollimatorSystemName(int32_t clmSys, bool longForm);

std::string FormatProfileCamera(const THardwareProfile& profile);
std::string FormatProfileOuterCamera(const THardwareProfile& profile);
std::string FormatProfileChanger(const THardwareProfile& profile);
std::string FormatProfileSpinner(const THardwareProfile& profile);
std::string FormatProfileShutter(const THardwareProfile& profile);
std::string FormatProfileMechanics(const THardwareProfile& profile);
std::string FormatProfilePeriphery(const THardwareProfile& profile);

// The whole instrument: a list with tabs and CR LF, or one line.
std::string FormatProfileDescription(const THardwareProfile& profile, bool longForm);
// What a user needs to know of it, one line for each part.
std::string FormatInstrumentSummary(const THardwareProfile& profile);
// The summary; in the maker's launch mode the whole description.
std::string GetInstrumentDescription(const THardwareProfile& profile, bool home);
