#include "Acquisition.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <mutex>
#include <numeric>

namespace simulator {

constexpr double RAMP_TIME = 0.1;     // s to the full voltage
constexpr double DEAD_TIME = 5e-6;    // s for each pulse
constexpr double PILE_UP_TIME = 5e-7; // s in which two pulses count as one

void CAcquisition::SetTube(double kiloVolts, double microAmperes) {
    m_current = microAmperes;
    if (kiloVolts != m_excitation.voltage) {
        m_excitation.voltage = kiloVolts;
        Model();
    }
}

void CAcquisition::SetSample(const TComposition& sample) {
    m_sample = sample;
    Model();
}

void CAcquisition::SetBeam(const TExcitation& path, double area, double alignment) {
    m_area = area;
    m_alignment = alignment;
    TExcitation excitation = path;
    excitation.voltage = m_excitation.voltage;
    if (excitation != m_excitation) {
        m_excitation = excitation;
        Model();
    }
}

// Modelling takes longer than all else in a short measurement, and tests make hundreds under the same few conditions.
static std::array<double, CHANNELS> RememberedSpectrum(const TExcitation& excitation, const TComposition& sample) {
    struct TModelled {
        TExcitation excitation;
        TComposition sample;
        std::array<double, CHANNELS> spectrum;
    };
    constexpr size_t REMEMBERED = 32;
    static std::mutex mutex;
    static std::deque<TModelled> latest;
    const std::lock_guard lock(mutex);
    for (const TModelled& modelled : latest) {
        if (modelled.excitation == excitation && modelled.sample == sample)
            return modelled.spectrum;
    }
    if (latest.size() == REMEMBERED)
        latest.pop_front();
    latest.push_back({excitation, sample, ModelSpectrum(excitation, sample)});
    return latest.back().spectrum;
}

void CAcquisition::Model() {
    const std::array<double, CHANNELS> spectrum = RememberedSpectrum(m_excitation, m_sample);
    std::partial_sum(spectrum.begin(), spectrum.end(), m_sum.begin());
    if (m_gain != 1 || m_offset != 0)
        ApplyDrift();
}

void CAcquisition::SetDrift(double gain, double offset) {
    m_gain = gain;
    m_offset = offset;
    Model();
}

// Each channel gets all that was up to the energy which now lies at its upper edge.
void CAcquisition::ApplyDrift() {
    const std::array<double, CHANNELS> sum = m_sum;
    for (int channel = 0; channel < CHANNELS; ++channel) {
        const double energy = (KEV_AT_CHANNEL_0 + KEV_PER_CHANNEL * (channel + 0.5) - m_offset) / m_gain;
        const double place = std::clamp((energy - KEV_AT_CHANNEL_0) / KEV_PER_CHANNEL - 0.5, 0.0, CHANNELS - 1.0);
        const int below = std::min(static_cast<int>(place), CHANNELS - 2);
        m_sum[channel] = std::lerp(sum[below], sum[below + 1], place - below);
    }
}

void CAcquisition::Start() {
    m_isOn = true;
}

void CAcquisition::Stop() {
    m_isOn = false;
    m_ramp = 0;
}

void CAcquisition::Clear() {
    m_counts = {};
    m_realTime = 0;
    m_liveTime = 0;
}

double CAcquisition::InputRate() const {
    return m_isOn && m_isShutterOpen ? m_current * m_area * m_alignment * m_ramp * m_ramp * m_sum.back() : 0;
}

double CAcquisition::OutputRate() const {
    const double rate = InputRate();
    return rate / (1 + rate * DEAD_TIME);
}

int CAcquisition::DrawChannel() {
    const double place = std::uniform_real_distribution(0.0, m_sum.back())(m_random);
    return static_cast<int>(std::lower_bound(m_sum.begin(), m_sum.end(), place) - m_sum.begin());
}

void CAcquisition::Advance(double seconds) {
    if (!m_isOn)
        return;
    m_ramp = std::min(1.0, m_ramp + seconds / RAMP_TIME);
    m_realTime += seconds;
    m_liveTime += seconds / (1 + InputRate() * DEAD_TIME);

    const double expected = OutputRate() * seconds;
    if (!(expected > 0))
        return;
    // Of no energy at all: it is the heights of pulses that add up, not their channels.
    const auto channelAt0 = static_cast<int>(std::lround((m_offset - KEV_AT_CHANNEL_0) / KEV_PER_CHANNEL));
    std::bernoulli_distribution isPileUp(std::min(1.0, InputRate() * PILE_UP_TIME));
    for (int64_t count = std::poisson_distribution<int64_t>(expected)(m_random); count > 0; --count) {
        const int channel = DrawChannel() + (isPileUp(m_random) ? DrawChannel() - channelAt0 : 0);
        if (0 <= channel && channel < CHANNELS)
            ++m_counts[m_isHalfRange ? channel / 2 : channel];
    }
}

void CAcquisition::RaiseCounts(uint32_t value) {
    for (uint32_t& count : m_counts)
        count += value;
}

} // namespace simulator
