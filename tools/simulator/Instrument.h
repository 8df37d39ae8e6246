#pragma once

#include "Acquisition.h"
#include "Housekeeping.h"
#include "Model.h"
#include "Wire.h"

#include <optional>
#include <string>
#include <vector>

namespace simulator {

enum class EPart { None, Filter, Collimator, Shutter };

// A spectrometer's firmware and mechanics, apart from the line it hangs on. Times are its own, in seconds.
class CInstrument {
  public:
    CInstrument(const TModel& model, const CProfile& profile);

    void Advance(double seconds);

    // The payload of the reply; none: refused.
    std::optional<std::string> Answer(const TRequest& request);

    // What happens to an instrument on a table.
    void PlaceSample(const TComposition& sample); // at the present position of the changer
    void SetLid(bool isOpen);
    void SetBattery(int level) { m_battery = level; }
    void SetChangerFault(int state) { m_changerFault = state; }
    void SetSpinnerFault(bool isFaulty) { m_isSpinnerFaulty = isFaulty; }
    void RaiseCounts(uint32_t value) { m_acquisition.RaiseCounts(value); }
    void SetDrift(double gain, double offset) { m_acquisition.SetDrift(gain, offset); }
    void SetTemperaturesReady(bool areReady) { m_areTemperaturesReady = areReady; }
    void SetNoise(bool hasNoise) { m_hasNoise = hasNoise; } // of the count rates that it reports
    void SetOwnValueCount(size_t count) { m_ownValueCount = count; }
    // The part stays where it is and, once it is sent somewhere, never reports to be in place.
    void SetStuck(EPart part) { m_stuck = part; }
    // Tube, counts, times and the active slot are lost, and the shutter falls shut. Memory and settings stay.
    void LosePower();
    // Packed; empty: none.
    void StoreProfile(std::string_view packed);
    std::string StoredProfile() const;

    // What somebody beside it could find out.
    const CAcquisition& Acquisition() const { return m_acquisition; }
    int Filter() const { return m_filter.position; } // from 0, like the collimator
    int Collimator() const { return m_collimator.position; }
    const std::array<int32_t, 8>& Drives() const { return m_drives; } // the stored position of each collimator
    bool IsBeamOnSample() const { return m_acquisition.IsOn() && m_acquisition.IsShutterOpen(); }
    int ChangerPosition() const { return m_changer.position; } // from 1
    bool IsSpinning() const { return m_spinner.position != 0; }
    bool IsLightTask() const { return m_isLightTask; }
    int ActiveSlot() const { return m_activeSlot; }
    const std::vector<std::string>& Slots() const { return m_slots; }

  private:
    friend struct TCommands;

    // Something that takes a while to get where it was sent.
    struct TMotion {
        int position = 0;
        double arrival = 0;
    };
    void Move(TMotion& part, int position, double duration, bool isStuck = false);
    bool IsInPlace(const TMotion& part) const { return m_time >= part.arrival; }

    // What the instrument cannot do is refused.
    bool Start();
    bool SetTube(double kiloVolts, double microAmperes);
    bool SetPosition(uint8_t parameter);
    void SetCollimator(uint8_t position);
    void SetShutter(bool isOpen);
    void SetSpinner(bool isOn);
    void Aim();
    bool SelectSlot(uint8_t slot);
    bool WriteSlot(uint8_t slot, std::string_view settings);
    void ApplySettings();
    bool Stabilize(std::string_view parameters);
    void FinishStabilization();

    uint16_t Status() const;
    std::string ChangerSpinnerStatus() const;
    uint8_t StatusByte(uint8_t index) const;
    int32_t CountRate(double rate);

    // The current that gives a count rate, as programs ask for it: rates in counts per second, hundredths of kV and µA.
    struct TStabilization {
        int32_t limit = 0; // ms
        int32_t minimum = 0;
        int32_t lower = 0;
        int32_t upper = 0;
        int32_t target = 0;
        int32_t voltage = 0;
        int32_t current = 0;
        int32_t lowestCurrent = 0;
        int32_t highestCurrent = 0;
        int32_t unused[3] = {};
        uint8_t isClearing = 0; // the spectrum, at the end
    };
    static_assert(sizeof(TStabilization) == 52);

    TModel m_model;
    CProfile m_profile;
    CAcquisition m_acquisition;
    double m_time = 0;

    TMotion m_filter;
    TMotion m_collimator;
    TMotion m_shutter;
    TMotion m_changer{1};
    TMotion m_spinner;
    std::vector<TComposition> m_samples;
    std::array<int32_t, 8> m_drives{};
    EPart m_stuck = EPart::None;
    bool m_isLightTask = false;
    bool m_isLidOpen = false;
    bool m_areTemperaturesReady = true;
    bool m_hasNoise = true;
    size_t m_ownValueCount = USUAL_OWN_VALUES;
    int m_battery = 100;
    int m_changerFault = 0;
    bool m_isSpinnerFaulty = false;

    std::string m_memory;
    std::vector<std::string> m_slots;
    uint8_t m_activeSlot = 0;

    double m_tubeSeconds[3] = {};
    TStabilization m_task;
    uint8_t m_taskState = 0;
    double m_taskEnd = 0;
    std::mt19937 m_random;
};

} // namespace simulator
