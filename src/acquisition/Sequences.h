#pragma once

#include "acquisition/AcquisitionSettings.h"
#include "device/DeviceMessages.h"

#include <memory>
#include <optional>
#include <span>

class CDeviceManager;
class CSampleCamera;
class CThreadDevice;
class CWyvDoc;
struct TServices;

// The steps by which a measurement starts, stops and takes new conditions. CAcquisition runs them.

// What the run to which a measurement belongs wants of changer and spinner.
struct TAcquisitionPlan {
    bool usesChanger = false;
    std::optional<int> changerPosition = {}; // from 0; none: the changer stays where it is
    bool isLastPosition = false;             // the changer's disk is raised afterwards
    bool usesSpinner = false;
    std::string sample = {};      // which one of its run, for the status line; empty: there is no run
    bool followsMainPass = false; // at once, so that the sample is in place and turning already
};

// One measurement into one document, from its start to its end.
struct TExposure {
    TServices& services;
    CDeviceManager& devices;
    std::shared_ptr<CThreadDevice> device;
    CMessageReceiver::TAddress listener;
    CSampleCamera* camera; // may be null
    CWyvDoc& document;
    TAcquisitionPlan plan;
    TXrayConditions conditions; // the product's; a continued measurement keeps those of its document
    bool isDual;                // its product measures the main and the light elements
    bool controlsTube;          // false: tube and filters are set by hand
    bool isContinued;           // the document's counts and conditions stay
    int receipt;                // the number of the one that the start waits for
    bool isCutShort = false;    // no other pass or position follows its stop

    // The light elements are still to be measured afterwards.
    bool IsMainPass() const;
};

struct TSequenceStep {
    int activity; // the text in the status line
    bool (*isNeeded)(const TExposure&);
    void (*run)(TExposure&);
    std::optional<EDeviceMessage> answer; // none: the next step follows at once
};

using TSequence = std::span<const TSequenceStep>;

TSequence StartSequence();
TSequence StopSequence();
// While the instrument counts: the first drops its counts, the second also sets the product's conditions anew.
TSequence ClearSequence();
TSequence ReapplySequence();
