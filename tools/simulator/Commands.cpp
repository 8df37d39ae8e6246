#include "Housekeeping.h"
#include "Instrument.h"

#include <cstring>

namespace simulator {

using TAnswer = std::optional<std::string>;

template<class... TValues>
static std::string Bytes(const TValues&... values) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
    return bytes;
}

static std::string Bytes24(uint32_t value) {
    return Bytes(value).substr(0, 3);
}

template<class T>
static T Read(std::string_view bytes, size_t offset = 0) {
    T value;
    std::memcpy(&value, bytes.data() + offset, sizeof(T));
    return value;
}

static TAnswer Done(bool isDone = true) {
    return isDone ? TAnswer("") : std::nullopt;
}

constexpr int ANY = -1;

enum EKnownBy { All, Newer, WithChanger };

struct TCommand {
    uint8_t code;
    int length; // of the payload
    EKnownBy knownBy;
    TAnswer (*answer)(CInstrument& instrument, std::string_view payload);
};

// The lambdas are part of the instrument.
struct TCommands {
    static const TCommand LIST[];
};

using I = CInstrument;
using P = std::string_view;

const TCommand TCommands::LIST[] = {
    // Identity
    {0xFF, 0, All,
     [](I& i, P) -> TAnswer {
         std::string text = i.m_model.identification;
         text.resize(24);
         return text;
     }},
    {0x0F, 0, Newer, [](I& i, P) -> TAnswer { return Bytes(static_cast<uint8_t>(i.m_model.firmware)); }},
    {0x28, 4, Newer, [](I&, P) { return Done(); }},
    {0x32, 1, Newer, [](I&, P) { return Done(); }},
    {0x34, 0, Newer, [](I&, P) { return Done(); }},
    {0x35, 0, Newer, [](I&, P) { return Done(); }},

    // State
    {0x1A, 0, Newer,
     [](I& i, P) -> TAnswer {
         const CAcquisition& a = i.m_acquisition;
         return Bytes(i.Status(), uint16_t{0}, static_cast<int32_t>(a.RealTime() * 1000),
                      static_cast<int32_t>(a.LiveTime() * 1000), i.CountRate(a.InputRate()),
                      i.CountRate(a.OutputRate()));
     }},
    {0x08, 0, All, [](I& i, P) -> TAnswer { return Bytes(!i.m_isLidOpen); }},
    {0x05, 0, All,
     [](I& i, P) -> TAnswer {
         return Bytes24(0) + Bytes24(static_cast<uint32_t>(i.m_acquisition.LiveTime() * 250)) +
                Bytes24(static_cast<uint32_t>(i.m_acquisition.RealTime() * 250));
     }},
    {0x07, 0, All,
     [](I& i, P) -> TAnswer {
         return AdcBytes(i.m_acquisition, i.m_model.isFirstGeneration) +
                Bytes24(i.CountRate(i.m_acquisition.InputRate())) + Bytes24(i.CountRate(i.m_acquisition.OutputRate()));
     }},
    {0x1B, 0, Newer,
     [](I& i, P) -> TAnswer {
         const uint8_t flags = i.m_battery <= 10 ? 2 : 0;
         return Bytes(flags, uint8_t{0}, static_cast<uint8_t>(i.m_battery), uint8_t{0}, uint16_t{7400}, uint16_t{900});
     }},
    {0x1E, 0, Newer,
     [](I& i, P) -> TAnswer {
         const auto seconds = [&](int band) { return static_cast<uint32_t>(i.m_tubeSeconds[band]); };
         return Bytes(seconds(0), uint32_t{2000}, seconds(1), uint32_t{4000}, seconds(2));
     }},
    {0x23, 0, All, [](I&, P) -> TAnswer { return std::string(30, '\0') + Bytes24(120 * 256) + std::string(5, '\0'); }},
    {0x80, 0, Newer,
     [](I& i, P) -> TAnswer {
         return Bytes(static_cast<float>(BOARD), static_cast<float>(DETECTOR_CASE),
                      static_cast<float>(TubeCase(i.m_acquisition)), static_cast<float>(CRYSTAL));
     }},
    {0x1C, 3, Newer, [](I&, P) { return Done(); }},

    // Values that the instrument describes itself
    {0xB0, 0, Newer, [](I& i, P) -> TAnswer { return Bytes(static_cast<uint8_t>(i.m_ownValueCount)); }},
    {0xB2, 1, Newer,
     [](I& i, P p) {
         const auto index = Read<uint8_t>(p);
         return index < i.m_ownValueCount ? TAnswer(DescribeOwnValue(index)) : std::nullopt;
     }},
    {0xB4, 0, Newer,
     [](I& i, P) -> TAnswer {
         std::string bytes;
         for (const int32_t value : ReadOwnValues(i.m_acquisition, i.m_ownValueCount))
             bytes += Bytes(value);
         return bytes;
     }},

    // Tube
    {0x06, 4, All, [](I& i, P p) { return Done(i.SetTube(Read<uint16_t>(p) / 100.0, Read<uint16_t>(p, 2) / 100.0)); }},
    {0xB5, 8, Newer, [](I& i, P p) { return Done(i.SetTube(Read<uint32_t>(p) / 100.0, Read<uint32_t>(p, 4) / 100.0)); }},
    {0x03, 0, All, [](I& i, P) { return Done(i.Start()); }},
    {0x04, 0, All,
     [](I& i, P) {
         i.m_acquisition.Stop();
         return Done();
     }},

    // Spectrum
    {0x02, 0, All,
     [](I& i, P) {
         i.m_acquisition.Clear();
         return Done();
     }},
    {0x01, 1, All,
     [](I& i, P p) -> TAnswer {
         const auto chunk = Read<uint8_t>(p);
         if (chunk >= 64)
             return std::nullopt;
         std::string bytes(p);
         for (int channel = chunk * 64; channel < chunk * 64 + 64; ++channel)
             bytes += Bytes24(i.m_acquisition.Counts()[channel]);
         return bytes;
     }},

    // Mechanics
    {0x09, 1, All, 
     [](I& i, P p) {
         i.m_isLightTask = p[0] == 0;
         return Done(Read<uint8_t>(p) < 2);
     }},
    {0x0A, 1, All,
     [](I& i, P p) -> TAnswer {
         const auto parameter = Read<uint8_t>(p);
         if (parameter == 67 || parameter == 68 || parameter == 254)
             return Bytes(i.StatusByte(parameter));
         return i.SetPosition(parameter) ? TAnswer(Bytes(uint8_t{0})) : std::nullopt;
     }},
    {0x60, 1, WithChanger,
     [](I& i, P p) {
         i.SetCollimator(Read<uint8_t>(p));
         return Done();
     }},
    {0x65, 9, WithChanger,
     [](I& i, P p) {
         i.SetShutter(p[1] != 0);
         return Done();
     }},
    {0xBA, 2, WithChanger,
     [](I& i, P p) {
         i.SetSpinner(p[0] == 0);
         return Done();
     }},
    {0xBB, 0, WithChanger, [](I& i, P) -> TAnswer { return i.ChangerSpinnerStatus(); }},
    {0xBC, 5, WithChanger,
     [](I& i, P p) {
         const auto collimator = Read<uint8_t>(p);
         if (collimator >= i.m_drives.size())
             return Done(false);
         i.m_drives[collimator] = Read<int32_t>(p, 1);
         i.Aim();
         return Done();
     }},
    {0xBD, 1, WithChanger,
     [](I& i, P p) {
         const auto collimator = Read<uint8_t>(p);
         return collimator < i.m_drives.size() ? TAnswer(Bytes(i.m_drives[collimator])) : std::nullopt;
     }},

    // Pulse-processor settings
    {0x11, 1, Newer, [](I& i, P p) { return Done(i.SelectSlot(Read<uint8_t>(p))); }},
    {0x12, 0, Newer, [](I& i, P) -> TAnswer { return Bytes(i.m_activeSlot); }},
    {0x13, 1, Newer,
     [](I& i, P p) {
         const auto slot = Read<uint8_t>(p);
         return slot < i.m_slots.size() ? TAnswer('\0' + i.m_slots[slot]) : std::nullopt;
     }},
    {0x14, ANY, Newer,
     [](I& i, P p) { return Done(!p.empty() && i.WriteSlot(Read<uint8_t>(p), p.substr(1))); }},
    {0x0C, ANY, All, [](I& i, P p) { return Done(i.WriteSlot(i.m_activeSlot, p)); }},
    {0x0D, 0, All, [](I& i, P) -> TAnswer { return i.m_slots[i.m_activeSlot]; }},

    // Memory in blocks of 128 bytes
    {0x20, 0, All, [](I& i, P) -> TAnswer { return Bytes(static_cast<uint16_t>(i.m_memory.size() / 128)); }},
    {0x21, 2, All,
     [](I& i, P p) {
         const size_t address = Read<uint16_t>(p) * size_t{128};
         return address < i.m_memory.size() ? TAnswer(i.m_memory.substr(address, 128)) : std::nullopt;
     }},
    {0x22, 130, All,
     [](I& i, P p) {
         const size_t address = Read<uint16_t>(p) * size_t{128};
         if (address >= i.m_memory.size())
             return Done(false);
         i.m_memory.replace(address, 128, p.substr(2));
         return Done();
     }},

    // Stabilisation
    {0x50, 52, Newer, [](I& i, P p) { return Done(i.Stabilize(p)); }},
    {0x51, 0, Newer,
     [](I& i, P) -> TAnswer {
         const auto current = static_cast<uint32_t>(i.m_acquisition.SetCurrent() * 100 + 0.5);
         return Bytes(i.m_taskState, uint8_t{0}, static_cast<uint8_t>(i.Status()), uint8_t{0}, current) +
                std::string(20, '\0');
     }},
};

std::optional<std::string> CInstrument::Answer(const TRequest& request) {
    for (const TCommand& command : TCommands::LIST) {
        if (command.code != request.command)
            continue;
        const bool isKnown = command.knownBy == All || (command.knownBy == Newer && !m_model.isFirstGeneration) ||
                             (command.knownBy == WithChanger && m_model.hasChanger);
        if (!isKnown || (command.length != ANY && command.length != static_cast<int>(request.payload.size())))
            return std::nullopt;
        return command.answer(*this, request.payload);
    }
    return std::nullopt;
}

} // namespace simulator
