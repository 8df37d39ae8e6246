#pragma once

#include "common/DeviceFiles.h"

// The program on the handheld analyser answers each request block with one reply block. Numbers are little-endian.

enum class EHandheldCommand : uint32_t {
    Identify = 10,
    EndChanges = 11,   // after its modes were changed
    BeginChanges = 12, // before they are, and before one is selected
    ListModes = 20,
    SelectMode = 30,
    ReleaseMode = 31,
    BeginQuery = 40,
    EndQuery = 41,
    ContinueQuery = 42,
    BeginDownload = 50,
    EndDownload = 51,
    ContinueDownload = 52,
    ReadPressure = 80,
};

// How a command ended. Any other number is the handheld program's own.
enum EHandheldStatus : int32_t {
    HANDHELD_OK = 1,
    HANDHELD_FAILED = -1,
    HANDHELD_NO_LISTENER = -2,
    HANDHELD_TIME_OUT = -3,
    HANDHELD_MALFORMED = -4,
    HANDHELD_NO_TRANSPORT = -5,
    HANDHELD_ACCESS_DENIED = -6,
    HANDHELD_NOT_AUTHENTICATED = -7,
    HANDHELD_OUT_OF_MEMORY = -11,
};

std::string HandheldStatusText(int32_t status);
// The error of a failed command: its code is the status.
TError HandheldError(int32_t status);

// The connection of one user action; none is held between actions.
class CHandheldConnection {
  public:
    using TClock = std::function<std::chrono::steady_clock::time_point()>;
    static constexpr size_t REPLY_HEADER_SIZE = 16;

    static TResult<CHandheldConnection> Open(TClock clock = &std::chrono::steady_clock::now);

    const CRapiConnection& Device() const { return m_device; }
    std::chrono::steady_clock::time_point Now() const { return m_clock(); }

    // `fields` follow the request's header. Gives the whole reply, header included, which is checked.
    TResult<std::string> Call(EHandheldCommand command, std::string_view fields = {},
                              size_t minimumSize = REPLY_HEADER_SIZE) const;
    TStatus SimpleCall(EHandheldCommand command, std::string_view fields = {}) const;

  private:
    CHandheldConnection(CRapiConnection device, TClock clock);

    CRapiConnection m_device;
    TClock m_clock;
    std::string m_listener; // the path of the library that takes the requests
};
