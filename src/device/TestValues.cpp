#include "device/TestValues.h"

#include "device/UsbDevice.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"

#include <algorithm>

namespace {

using enum ETestValueGroup;

constexpr double ZERO_CELSIUS = 273.15; // K

// A sign bit, then tens and units.
double FromSignedBcd(uint8_t byte) {
    return (byte & 0x80 ? -1 : 1) * ((byte >> 4 & 7) * 10 + (byte & 15));
}

// Degrees Celsius, as far as an instrument measures them.
struct TTemperatures {
    double crystal = 0;
    std::optional<double> detectorCase;
    std::optional<double> board;
    double tubeCase = 0;
};

std::optional<TTemperatures> ReadFloatTemperatures(CUsbDevice& device) {
    const std::optional<TSpraxCoreFloatTemperatures> read = device.Library().GET_FLOAT_TEMPERATURES();
    if (!read)
        return std::nullopt;
    const auto& [board, detectorCase, tubeCase, crystal] = read->values;
    return TTemperatures{crystal, detectorCase, board, tubeCase};
}

// The detector's case has the temperature of the air beside it, and stands in for a board without a sensor.
std::optional<TSnapshotExtras> ExtrasOf(const std::optional<TTemperatures>& temperatures) {
    if (!temperatures)
        return std::nullopt;
    TSnapshotExtras extras{.detectorTemperature = temperatures->crystal + ZERO_CELSIUS};
    if (const std::optional<double> air = temperatures->detectorCase) {
        extras.processorTemperature = temperatures->board.value_or(*air) + ZERO_CELSIUS;
        extras.atmosphere = {.flags = ATMOSPHERE_TEMPERATURE, .temperature = *air};
    }
    return extras;
}

// All that the fixed tables are worked out from.
struct TReadings {
    int baudRate = 0;
    std::array<uint8_t, 8> raw{}; // of the analogue board
    TDeviceStatus status;
    TTemperatures temperatures;
    uint8_t changerCode = 0;
    double baseLine = -1;
};

struct TRow {
    ETestValueGroup group;
    const char* name;
    const char* format;
    bool beginsBlock;
    double (*value)(const TReadings& r);
};

using R = const TReadings&;

constexpr TRow BAUD_RATE{Other, "baud rate", "%.0f kBd", true, [](R r) -> double { return r.baudRate / 1000; }};
constexpr TRow IN_COUNT{Counts, "in count", "%.0f", true, [](R r) -> double { return r.status.countRate; }};
constexpr TRow OUT_COUNT{Counts, "out count", "%.0f", false, [](R r) -> double { return r.status.secondCounter; }};
constexpr TRow BASE_LINE{Other, "base line", "%.2f", false, [](R r) { return r.baseLine; }};
constexpr TRow CRYSTAL{Temperature, "det. crystal", "%.0f°C", false, [](R r) { return r.temperatures.crystal; }};
constexpr TRow TUBE_CASE{Temperature, "tube case", "%.0f°C", false, [](R r) { return r.temperatures.tubeCase; }};
constexpr TRow DETECTOR_CASE{Temperature, "det. case", "%.0f°C", false,
                             [](R r) { return *r.temperatures.detectorCase; }};
constexpr TRow BOARD{Temperature, "DPP board", "%.1f°C", false, [](R r) { return *r.temperatures.board; }};
constexpr TRow CHANGER_CODE{Counts, "changer code", "%.0f", true, [](R r) -> double { return r.changerCode; }};

// The analogue board as it is wired since the first desktop instruments.
constexpr TRow PLUS_3V3{Voltage, "+3.3 V", "%.1f V", true, [](R r) { return r.raw[1] / 30.0; }};
constexpr TRow PLUS_5V{Voltage, "+5 V", "%.1f V", false, [](R r) { return r.raw[0] / 31.0; }};
constexpr TRow MINUS_5V{Voltage, "-5 V", "%.1f V", false, [](R r) { return r.raw[2] / -8.0; }};
constexpr TRow TUBE_CURRENT{Current, "Ia", "%.1f µA", true, [](R r) { return r.raw[5] / 1.24; }};
constexpr TRow TUBE_VOLTAGE{Voltage, "U", "%.1f kV", false, [](R r) { return r.raw[3] / 5.34; }};
constexpr TRow COOLER{Voltage, "cooler", "%.1f V", true, [](R r) { return r.raw[6] / 32.0; }};
constexpr TRow DETECTOR_BIAS{Voltage, "HV", "%.1f V", false, [](R r) { return r.raw[4] / 0.62; }};

constexpr TRow WithTenths(TRow temperature) {
    temperature.format = "%.1f°C";
    return temperature;
}

// clang-format off
constexpr TRow MINI[] = {BAUD_RATE, IN_COUNT, OUT_COUNT};

constexpr TRow DESKTOP[] = {
    BAUD_RATE,
    {Voltage, "+15 V", "%.1f V", true, [](R r) { return r.raw[1] / 6.0; }},
    {Voltage, "-15 V", "%.1f V", false, [](R r) { return r.raw[2] / -6.0; }},
    {Current, "Ia", "%.1f µA", true, [](R r) { return r.raw[5] / 1.265; }},
    {Voltage, "Vx", "%.1f V", false, [](R r) { return r.raw[0] / 6.0; }},
    {Voltage, "cooler", "%.1f V", true, [](R r) { return r.raw[6] / 30.72; }},
    CRYSTAL,
    {Voltage, "HV", "%.1f V", false, [](R r) { return r.raw[3] / 0.648; }},
    IN_COUNT, OUT_COUNT, BASE_LINE,
};

constexpr TRow BACKDOOR[] = {
    BAUD_RATE,
    PLUS_3V3, PLUS_5V, MINUS_5V,
    TUBE_CURRENT, TUBE_VOLTAGE, TUBE_CASE,
    COOLER, CRYSTAL, DETECTOR_BIAS, DETECTOR_CASE,
    CHANGER_CODE,
    IN_COUNT, OUT_COUNT, BASE_LINE,
};

constexpr TRow FLOAT_TEMPERATURES[] = {
    BAUD_RATE,
    PLUS_3V3, PLUS_5V, MINUS_5V,
    TUBE_CURRENT, TUBE_VOLTAGE, WithTenths(TUBE_CASE),
    COOLER, WithTenths(CRYSTAL), DETECTOR_BIAS, WithTenths(DETECTOR_CASE),
    IN_COUNT, OUT_COUNT, BASE_LINE, BOARD,
};

constexpr TRow CROPPED_BACKDOOR[] = {
    BAUD_RATE,
    PLUS_3V3, PLUS_5V, MINUS_5V,
    TUBE_CURRENT, TUBE_VOLTAGE,
    COOLER, CRYSTAL, DETECTOR_BIAS,
    IN_COUNT, OUT_COUNT, BASE_LINE,
};
// clang-format on

// Where an instrument's temperatures come from.
enum class EThermometers { None, CrystalOnly, Backdoor, Float };

class CTableTestValuesLayer final : public CSpraxTestValuesLayerBase {
  public:
    CTableTestValuesLayer(std::span<const TRow> rows, EThermometers thermometers)
        : m_rows(rows), m_thermometers(thermometers) {
        for (const TRow& row : rows)
            m_descriptions->push_back({row.group, row.name, row.format, row.beginsBlock});
    }

    std::optional<TTestValues> ReadValues(CUsbDevice& device) override {
        const std::optional<TReadings> readings = Read(device);
        if (!readings)
            return std::nullopt;
        TTestValues result{m_descriptions};
        for (const TRow& row : m_rows)
            result.values.push_back(row.value(*readings));
        return result;
    }

    std::optional<TSnapshotExtras> ReadAuxiliary(CUsbDevice& device) override {
        if (m_thermometers == EThermometers::None)
            return TSnapshotExtras();
        return ExtrasOf(ReadTemperatures(device));
    }

  private:
    static constexpr uint8_t BACKDOOR_DETECTOR_CASE = 67;
    static constexpr uint8_t BACKDOOR_TUBE_CASE = 68;
    static constexpr uint8_t BACKDOOR_CHANGER = 254;

    std::optional<TTemperatures> ReadTemperatures(CUsbDevice& device) const {
        constexpr size_t RAW_CRYSTAL = 7;
        if (m_thermometers == EThermometers::Float)
            return ReadFloatTemperatures(device);
        const std::optional<TAdcReading> adc = device.Library().ReadADC();
        if (!adc)
            return std::nullopt;
        const double crystal = FromSignedBcd(adc->raw[RAW_CRYSTAL]);
        if (m_thermometers != EThermometers::Backdoor)
            return TTemperatures{crystal};
        const std::optional<uint8_t> detector = device.Library().GetBackdoorByte(BACKDOOR_DETECTOR_CASE);
        const std::optional<uint8_t> tube = device.Library().GetBackdoorByte(BACKDOOR_TUBE_CASE);
        if (!detector || !tube)
            return std::nullopt;
        return TTemperatures{crystal, FromSignedBcd(*detector), std::nullopt, FromSignedBcd(*tube)};
    }

    std::optional<TReadings> Read(CUsbDevice& device) const {
        CWyvUSBApp& library = device.Library();
        const std::optional<TAdcReading> adc = library.ReadADC();
        const std::optional<TDeviceStatus> status = adc ? device.ReadStatus() : std::nullopt;
        const std::optional<TTemperatures> temperatures = status ? ReadTemperatures(device) : std::nullopt;
        if (!temperatures)
            return std::nullopt;
        TReadings readings{device.Traits().baudRate, adc->raw, *status, *temperatures};
        if (m_thermometers == EThermometers::Backdoor) {
            const std::optional<uint8_t> code = library.GetBackdoorByte(BACKDOOR_CHANGER);
            if (!code)
                return std::nullopt;
            readings.changerCode = *code;
        }
        // The smallest instruments have neither thermometers nor a base line to show.
        if (m_thermometers != EThermometers::None) {
            if (const std::optional<uint32_t> level = library.GetBaseLineLevel())
                readings.baseLine = *level / 256.0;
        }
        return readings;
    }

    std::span<const TRow> m_rows;
    EThermometers m_thermometers;
    std::shared_ptr<std::vector<TTestValueInfo>> m_descriptions = std::make_shared<std::vector<TTestValueInfo>>();
};

// The instrument's own texts must not become part of the format's grammar.
TTestValueInfo Describe(const TSpraxCoreAdcT4ValueInfo& info) {
    constexpr int CODE_PAGE = 1252;
    constexpr int MAX_DECIMALS = 9;
    std::string unit;
    for (const char c : Utf8FromAnsi(info.unit, CODE_PAGE))
        unit.append(c == '%' ? 2 : 1, c);
    return {Other, Utf8FromAnsi(info.name, CODE_PAGE),
            SafeFormat("%%.%df%s%s", std::clamp(info.decimals, 0, MAX_DECIMALS), info.isUnitAttached ? "" : " ", unit),
            info.attribute != 0};
}

class CSpraxSelfDescribingTestValuesLayer final : public CSpraxTestValuesLayerBase {
  public:
    std::optional<TTestValues> ReadValues(CUsbDevice& device) override {
        if (m_infos.empty() && !Load(device.Library()))
            return std::nullopt;
        const std::optional<std::vector<int32_t>> raw = device.Library().GET_ADC_T4_VALUES(m_infos.size());
        if (!raw)
            return std::nullopt;
        TTestValues result{m_descriptions};
        for (size_t i = 0; i < m_descriptions->size(); ++i)
            result.values.push_back(static_cast<double>((*raw)[i]) * m_infos[i].scale + m_infos[i].offset);
        return result;
    }

    std::optional<TSnapshotExtras> ReadAuxiliary(CUsbDevice& device) override {
        return ExtrasOf(ReadFloatTemperatures(device));
    }

  private:
    // Whole or not at all.
    bool Load(CWyvUSBApp& library) {
        const int count = library.GET_ADC_T4_VALUE_COUNT().value_or(0);
        std::vector<TSpraxCoreAdcT4ValueInfo> infos;
        std::vector<TTestValueInfo> descriptions;
        for (int i = 0; i < count; ++i) {
            const std::optional<TSpraxCoreAdcT4ValueInfo> info = library.GET_ADC_T4_VALUE_INFO(i);
            if (!info)
                return false;
            infos.push_back(*info);
            if (descriptions.size() < MAX_TEST_VALUES)
                descriptions.push_back(Describe(*info));
        }
        m_infos = std::move(infos);
        m_descriptions = std::make_shared<const std::vector<TTestValueInfo>>(std::move(descriptions));
        return count > 0;
    }

    std::vector<TSpraxCoreAdcT4ValueInfo> m_infos;
    std::shared_ptr<const std::vector<TTestValueInfo>> m_descriptions;
};

} // namespace

std::unique_ptr<CSpraxTestValuesLayerBase> CreateTestValuesLayer(CUsbDevice& device, const THardwareProfile& profile) {
    const auto table = [](std::span<const TRow> rows, EThermometers thermometers) {
        return std::make_unique<CTableTestValuesLayer>(rows, thermometers);
    };
    switch (GetTestVoltageKind(profile)) {
    case TEST_VOLTAGES_MINI:
        return table(MINI, EThermometers::None);
    case TEST_VOLTAGES_DESKTOP:
        return table(DESKTOP, EThermometers::CrystalOnly);
    case TEST_VOLTAGES_BACKDOOR:
        if (device.Traits().hasT4Commands)
            return std::make_unique<CSpraxSelfDescribingTestValuesLayer>();
        if (device.Probe([&] { return ReadFloatTemperatures(device); }))
            return table(FLOAT_TEMPERATURES, EThermometers::Float);
        return table(BACKDOOR, EThermometers::Backdoor);
    case TEST_VOLTAGES_BACKDOOR_CROPPED:
        return table(CROPPED_BACKDOOR, EThermometers::CrystalOnly);
    case TEST_VOLTAGES_SELF_DESCRIBING:
        return std::make_unique<CSpraxSelfDescribingTestValuesLayer>();
    default:
        return nullptr;
    }
}
