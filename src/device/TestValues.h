#pragma once

#include "device/DeviceRecords.h"

#include <memory>
#include <string>
#include <vector>

class CUsbDevice;
struct THardwareProfile;

// The instrument's housekeeping values: supply voltages, temperatures, count rates.

enum class ETestValueGroup { Counts = 1, Voltage, Current, Temperature, Other = 255 };

struct TTestValueInfo {
    ETestValueGroup group = ETestValueGroup::Other;
    std::string name;   // may come from the instrument: show it as plain text
    std::string format; // for SafeFormat with the value, like "%.1f V"
    bool beginsBlock = false;
};

constexpr size_t MAX_TEST_VALUES = 32;

// One reading, with a description for each value. The list of descriptions never changes; another instrument has
// another list.
struct TTestValues {
    std::shared_ptr<const std::vector<TTestValueInfo>> descriptions;
    std::vector<double> values;
};

// Knows which commands give the values on one generation of instruments, and what their raw readings mean.
class CSpraxTestValuesLayerBase {
  public:
    virtual ~CSpraxTestValuesLayerBase() = default;

    // None when a reading that is needed fails.
    virtual std::optional<TTestValues> ReadValues(CUsbDevice& device) = 0;
    virtual std::optional<TSnapshotExtras> ReadAuxiliary(CUsbDevice& device) = 0;
};

// Null when the profile names no kind of test values.
std::unique_ptr<CSpraxTestValuesLayerBase> CreateTestValuesLayer(CUsbDevice& device, const THardwareProfile& profile);
