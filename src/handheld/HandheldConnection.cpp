#include "handheld/HandheldConnection.h"

#include "common/ByteStream.h"
#include "common/FindBy.h"
#include "handheld/Ids.h"
#include "platform/Resources.h"

static constexpr std::chrono::milliseconds CONNECT_TIME{1500};
static constexpr uint32_t REQUEST_TAG = 0x52515354;  // 'RQST'
static constexpr uint32_t RESPONSE_TAG = 0x5253504E; // 'RSPN'

// Error codes of the device's system.
enum EDeviceError : int32_t {
    DEVICE_NOT_ENOUGH_MEMORY = 8,
    DEVICE_OUT_OF_MEMORY = 14,
    DEVICE_INVALID_PARAMETER = 87,
    DEVICE_NOT_IMPLEMENTED = 120,
    DEVICE_LIBRARY_MISSING = 126,
    DEVICE_CONNECTION_INVALID = 1229,
    DEVICE_NOT_AUTHENTICATED = 1244,
    DEVICE_TIME_OUT = 1460,
    DEVICE_SOCKET_TIME_OUT = 10060,
};

using TMapping = std::pair<int32_t, int32_t>;

static constexpr TMapping STATUS_OF_ERROR[] = {
    {ERROR_ACCESS_REFUSED, HANDHELD_ACCESS_DENIED},
    {DEVICE_NOT_ENOUGH_MEMORY, HANDHELD_OUT_OF_MEMORY},
    {DEVICE_OUT_OF_MEMORY, HANDHELD_OUT_OF_MEMORY},
    {DEVICE_LIBRARY_MISSING, HANDHELD_NO_LISTENER},
    {DEVICE_CONNECTION_INVALID, HANDHELD_NO_TRANSPORT},
    {DEVICE_NOT_AUTHENTICATED, HANDHELD_NOT_AUTHENTICATED},
    {DEVICE_TIME_OUT, HANDHELD_TIME_OUT},
    {DEVICE_SOCKET_TIME_OUT, HANDHELD_TIME_OUT},
};

static constexpr TMapping TEXT_OF_STATUS[] = {
    {HANDHELD_NO_LISTENER, IDS_HANDHELD_STATUS_NO_LISTENER},
    {HANDHELD_TIME_OUT, IDS_HANDHELD_STATUS_TIME_OUT},
    {HANDHELD_MALFORMED, IDS_HANDHELD_STATUS_MALFORMED},
    {HANDHELD_NO_TRANSPORT, IDS_HANDHELD_STATUS_NO_TRANSPORT},
    {HANDHELD_ACCESS_DENIED, IDS_HANDHELD_STATUS_ACCESS_DENIED},
    {HANDHELD_NOT_AUTHENTICATED, IDS_HANDHELD_STATUS_NOT_AUTHENTICATED},
    {-10, IDS_HANDHELD_STATUS_10},
    {-12, IDS_HANDHELD_STATUS_12},
    {-13, IDS_HANDHELD_STATUS_13},
    {-14, IDS_HANDHELD_STATUS_14},
    {-15, IDS_HANDHELD_STATUS_15},
    {-16, IDS_HANDHELD_STATUS_16},
};

static int32_t LookUp(std::span<const TMapping> table, int32_t key, int32_t otherwise) {
    const TMapping* row = FindBy(table, &TMapping::first, key);
    return row ? row->second : otherwise;
}

std::string HandheldStatusText(int32_t status) {
    if (status == HANDHELD_OK)
        return "OK";
    return SafeFormat(LoadText(IDS_HANDHELD_COMMAND_FAILED),
                      LoadText(LookUp(TEXT_OF_STATUS, status, IDS_HANDHELD_STATUS_OTHER)));
}

TError HandheldError(int32_t status) {
    return {status, HandheldStatusText(status)};
}

static int32_t StatusOfError(int32_t code) {
    return LookUp(STATUS_OF_ERROR, code, HANDHELD_FAILED);
}

// The link has several codes for a library or function that is not there.
static int32_t StatusOfFailedCall(int32_t code) {
    const bool isMissing =
        code == ERROR_FILE_MISSING || code == DEVICE_INVALID_PARAMETER || code == DEVICE_NOT_IMPLEMENTED;
    return isMissing ? HANDHELD_NO_LISTENER : StatusOfError(code);
}

static int32_t StatusOfReply(std::string_view reply, EHandheldCommand command, size_t minimumSize) {
    CByteReader header(reply);
    const auto tag = header.Read<uint32_t>();
    const auto error = header.Read<int32_t>();
    const auto echo = header.Read<EHandheldCommand>();
    const auto status = header.Read<int32_t>();
    if (!header.IsGood() || tag != RESPONSE_TAG)
        return HANDHELD_MALFORMED;
    if (error != 0)
        return StatusOfError(error);
    const bool isCut = status == HANDHELD_OK && reply.size() < minimumSize;
    return echo != command || isCut ? HANDHELD_MALFORMED : status;
}

TResult<CHandheldConnection> CHandheldConnection::Open(TClock clock) {
    const TResult<CRapiConnection> device = CRapiConnection::Connect(CONNECT_TIME);
    if (!device)
        return MakeError(IDS_NO_HANDHELD);
    return CHandheldConnection(*device, std::move(clock));
}

CHandheldConnection::CHandheldConnection(CRapiConnection device, TClock clock)
    : m_device(std::move(device)), m_clock(std::move(clock)),
      m_listener(m_device.GetSpecialFolderPath(CRapiConnection::PROGRAM_FILES, "\\Program Files") +
                 "\\XRF\\SpraxCeRapiListener.dll") {}

TResult<std::string> CHandheldConnection::Call(EHandheldCommand command, std::string_view fields,
                                               size_t minimumSize) const {
    CByteWriter request;
    request.Value(REQUEST_TAG);
    request.Value(command);
    request.Bytes(fields);
    TResult<std::string> reply = m_device.Invoke(m_listener, "ExecuteCommand", request.Written());
    const int32_t status = reply ? StatusOfReply(*reply, command, minimumSize) : StatusOfFailedCall(reply.Error().code);
    if (status != HANDHELD_OK)
        return HandheldError(status);
    return reply;
}

TStatus CHandheldConnection::SimpleCall(EHandheldCommand command, std::string_view fields) const {
    const TResult<std::string> reply = Call(command, fields);
    return reply ? TStatus() : reply.Error();
}
