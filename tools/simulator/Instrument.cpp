#include "Instrument.h"

#include "Housekeeping.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace simulator {

constexpr size_t MEMORY_SIZE = 65536;
constexpr size_t HEADER = 72;
constexpr size_t PROFILE = 256;

constexpr double HIGHEST_VOLTAGE = 50;   // kV
constexpr double HIGHEST_CURRENT = 1000; // µA

constexpr int FILTERING_CHANGER = 3; // the collimator system in which each filter has its own collimator

constexpr double FILTER_TIME = 0.3;
constexpr double SHUTTER_TIME = 0.1;
constexpr double CHANGER_TIME = 0.8;
constexpr double SPINNER_TIME = 0.3;
constexpr double STABILIZATION_TIME = 0.4;

// Each collimator has a drive position where the beam passes whole; the instrument's stored ones are a little off.
constexpr double DRIVE_WIDTH = 25;
constexpr int DRIVE_ERROR = 7;
static int BestDrive(int collimator) {
    return 500 * (collimator + 1);
}

CInstrument::CInstrument(const TModel& model, const CProfile& profile)
    : m_model(model), m_profile(profile), m_memory(MEMORY_SIZE, '\xFF'),
      m_slots(std::clamp(profile.Int("dsp\\maxSlots"), 1, 16), MakeSettings(model)) {
    StoreProfile(profile.Pack());
    for (size_t i = 0; i < m_drives.size(); ++i)
        m_drives[i] = BestDrive(static_cast<int>(i)) + DRIVE_ERROR;
    // The widest collimator, which comes last.
    while (m_profile.Has("c" + std::to_string(m_collimator.position + 1) + "\\holeDiam"))
        ++m_collimator.position;
    if (m_profile.Int("\\clmSys") == FILTERING_CHANGER)
        m_filter = m_collimator;
    for (const char* sample : {"steel", "brass", "gold", "silver", "iron", "steel", "brass", "gold"})
        m_samples.push_back(ParseSample(sample));
    m_acquisition.SetSample(m_samples.front());
    m_acquisition.SetTube(10, 10);
    m_acquisition.SetShutter(!model.hasChanger);
    Aim();
}

void CInstrument::StoreProfile(std::string_view packed) {
    m_memory.assign(MEMORY_SIZE, '\xFF');
    if (packed.empty())
        return;
    const auto length = static_cast<uint32_t>(packed.size());
    m_memory.replace(HEADER, 8, "PROFILE", 8);
    m_memory.replace(HEADER + 8, 4, reinterpret_cast<const char*>(&length), 4);
    m_memory.replace(PROFILE, packed.size(), packed);
}

std::string CInstrument::StoredProfile() const {
    uint32_t length = 0;
    m_memory.copy(reinterpret_cast<char*>(&length), sizeof(length), HEADER + 8);
    if (m_memory.compare(HEADER, 7, "PROFILE") != 0 || length > MEMORY_SIZE - PROFILE)
        return {};
    return m_memory.substr(PROFILE, length);
}

void CInstrument::Advance(double seconds) {
    m_time += seconds;
    m_acquisition.Advance(seconds);
    if (m_acquisition.IsOn())
        m_tubeSeconds[m_acquisition.SetVoltage() <= 20 ? 0 : m_acquisition.SetVoltage() <= 40 ? 1 : 2] += seconds;
    if (m_taskState == 1 && m_time >= m_taskEnd)
        FinishStabilization();
}

void CInstrument::LosePower() {
    m_acquisition.Stop();
    m_acquisition.Clear();
    m_acquisition.SetShutter(!m_model.hasChanger);
    m_shutter = m_spinner = {};
    m_isLightTask = false;
    m_taskState = 0;
    SelectSlot(0);
}

void CInstrument::Move(TMotion& part, int position, double duration, bool isStuck) {
    part = isStuck ? TMotion{part.position, INFINITY} : TMotion{position, m_time + duration};
}

void CInstrument::PlaceSample(const TComposition& sample) {
    m_samples[(m_changer.position - 1) % m_samples.size()] = sample;
    m_acquisition.SetSample(sample);
}

void CInstrument::SetLid(bool isOpen) {
    m_isLidOpen = isOpen;
    if (isOpen)
        m_acquisition.Stop();
}

bool CInstrument::Start() {
    if (!m_isLidOpen)
        m_acquisition.Start();
    return !m_isLidOpen;
}

bool CInstrument::SetTube(double kiloVolts, double microAmperes) {
    if (kiloVolts < 0 || kiloVolts > HIGHEST_VOLTAGE || microAmperes < 0 || microAmperes > HIGHEST_CURRENT)
        return false;
    m_acquisition.SetTube(kiloVolts, microAmperes);
    return true;
}

// One command moves the changer or the filters, by the range that its parameter lies in.
bool CInstrument::SetPosition(uint8_t parameter) {
    constexpr uint8_t RAISE_DISK = 253;
    constexpr uint8_t FIRST_FILTER = 129;
    if (parameter != RAISE_DISK && parameter >= FIRST_FILTER) {
        Move(m_filter, parameter - FIRST_FILTER, FILTER_TIME, m_stuck == EPart::Filter);
        if (m_profile.Int("\\clmSys") == FILTERING_CHANGER)
            m_collimator = m_filter;
        Aim();
        return true;
    }
    if (!m_model.hasChanger || parameter == 0)
        return false;
    if (parameter != RAISE_DISK) {
        Move(m_changer, parameter, CHANGER_TIME);
        m_acquisition.SetSample(m_samples[(parameter - 1) % m_samples.size()]);
    }
    return true;
}

void CInstrument::SetCollimator(uint8_t position) {
    Move(m_collimator, position, FILTER_TIME, m_stuck == EPart::Collimator);
    Aim();
}

void CInstrument::SetShutter(bool isOpen) {
    Move(m_shutter, isOpen, SHUTTER_TIME, m_stuck == EPart::Shutter);
    m_acquisition.SetShutter(m_shutter.position != 0);
}

void CInstrument::SetSpinner(bool isOn) {
    Move(m_spinner, isOn, SPINNER_TIME);
}

// Sends the beam through the present filter and collimator.
void CInstrument::Aim() {
    TExcitation path;
    path.anode = m_profile.Int("tub\\anodAt", path.anode);
    path.incidence = m_profile.Real("geo\\in", path.incidence);
    path.takeOff = m_profile.Real("geo\\out", path.takeOff);
    const std::string filter = "f" + std::to_string(m_filter.position);
    for (const std::string layer : {"\\ma", "\\se"}) {
        const TLayer found{m_profile.Int(filter + layer + "At"), m_profile.Real(filter + layer + "Th")};
        if (found.element > 0 && found.thickness > 0)
            path.filter.push_back(found);
    }
    const int collimator = m_collimator.position;
    const double diameter = m_profile.Real("c" + std::to_string(collimator) + "\\holeDiam");
    const double drive = m_drives[collimator % m_drives.size()];
    const double distance = (drive - BestDrive(collimator)) / DRIVE_WIDTH;
    m_acquisition.SetBeam(path, std::numbers::pi / 4 * diameter * diameter, std::exp(-distance * distance / 2));
}

bool CInstrument::SelectSlot(uint8_t slot) {
    if (slot >= m_slots.size())
        return false;
    m_activeSlot = slot;
    ApplySettings();
    return true;
}

// Whatever comes is cut or filled to the block's size.
bool CInstrument::WriteSlot(uint8_t slot, std::string_view settings) {
    if (slot >= m_slots.size())
        return false;
    const size_t size = m_slots[slot].size();
    m_slots[slot] = settings.substr(0, size);
    m_slots[slot].resize(size);
    ApplySettings();
    return true;
}

// Of all settings only the number of channels shows in the counts.
void CInstrument::ApplySettings() {
    m_acquisition.SetHalfRange(IsHalfRange(m_model, m_slots[m_activeSlot]));
}

bool CInstrument::Stabilize(std::string_view parameters) {
    TStabilization task;
    parameters.copy(reinterpret_cast<char*>(&task), sizeof(task));
    if (task.target <= 0 || task.lowestCurrent > task.highestCurrent ||
        !SetTube(task.voltage / 100.0, task.current / 100.0))
        return false;
    m_task = task;
    m_taskState = 1;
    m_taskEnd = m_time + STABILIZATION_TIME;
    return true;
}

void CInstrument::FinishStabilization() {
    const double rate = m_acquisition.InputRate();
    if (!m_acquisition.IsOn())
        m_taskState = m_isLidOpen ? 34 : 31;
    else if (m_task.limit < STABILIZATION_TIME * 1000)
        m_taskState = 23;
    else if (rate < m_task.minimum)
        m_taskState = 32;
    else {
        const double wanted = m_acquisition.SetCurrent() * m_task.target / rate;
        m_acquisition.SetTube(m_acquisition.SetVoltage(),
                              std::clamp(wanted, m_task.lowestCurrent / 100.0, m_task.highestCurrent / 100.0));
        const double reached = m_acquisition.InputRate();
        m_taskState = reached < m_task.lower ? 21 : reached > m_task.upper ? 22 : 11;
    }
    if (m_task.isClearing)
        m_acquisition.Clear();
}

uint16_t CInstrument::Status() const {
    const bool isClosed = !m_isLidOpen || m_model.hasLidBit;
    return IsInPlace(m_filter) << 2 | m_acquisition.IsOn() << 3 | isClosed << 5 | m_areTemperaturesReady << 8 |
           IsInPlace(m_collimator) << 9 | (m_isLidOpen && m_model.hasLidBit) << 10 | IsInPlace(m_shutter) << 11;
}

std::string CInstrument::ChangerSpinnerStatus() const {
    const int spinner = m_isSpinnerFaulty ? 4 : !IsInPlace(m_spinner) ? 1 : m_spinner.position ? 2 : 3;
    const int isThere = IsInPlace(m_changer);
    const int second = m_changerFault == 3 ? 3 : isThere;
    const int first = m_changerFault == 2 || m_changerFault == 4 ? m_changerFault : isThere;
    return {static_cast<char>(spinner), static_cast<char>(second), static_cast<char>(first), '\0'};
}

uint8_t CInstrument::StatusByte(uint8_t index) const {
    return index == 67   ? SignedBcd(DETECTOR_CASE)
           : index == 68 ? SignedBcd(TubeCase(m_acquisition))
                         : static_cast<uint8_t>(m_changer.position);
}

// As counted in one second. Programs take 0 for a tube that did not start.
int32_t CInstrument::CountRate(double rate) {
    if (!m_acquisition.IsOn())
        return 0;
    return std::max<int32_t>(1, m_hasNoise ? std::normal_distribution(rate, std::sqrt(rate) + 1e-9)(m_random) : rate);
}

} // namespace simulator
