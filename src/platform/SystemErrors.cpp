#include "platform/Files.h"
#include "platform/Ids.h"
#include "platform/Resources.h"
#include "platform/Text.h"

#include <cerrno>
#include <cstring>

struct TSystemError {
    int errorNumber; // 0: known by its code alone
    int32_t code;
    int text; // 0: that of the row above with this code
};

// Codes without a name in EErrorCode are only passed on and shown.
static constexpr TSystemError SYSTEM_ERRORS[] = {
    {ENOENT, ERROR_FILE_MISSING, IDS_SYSTEM_FILE_MISSING},
    {ENOTDIR, ERROR_FOLDER_MISSING, IDS_SYSTEM_FOLDER_MISSING},
    {EMFILE, 4, IDS_SYSTEM_TOO_MANY_FILES},
    {EACCES, ERROR_ACCESS_REFUSED, IDS_SYSTEM_ACCESS_REFUSED},
    {EPERM, ERROR_ACCESS_REFUSED, 0},
    {EISDIR, ERROR_ACCESS_REFUSED, 0},
    {ENOMEM, 8, IDS_SYSTEM_NO_MEMORY},
    {EROFS, 19, IDS_SYSTEM_READ_ONLY_DISK},
    {0, 31, IDS_SYSTEM_DEVICE_FAILED},
    {EBUSY, ERROR_IN_USE, IDS_SYSTEM_IN_USE},
    {EWOULDBLOCK, ERROR_IN_USE, 0},
    {ETXTBSY, ERROR_IN_USE, 0},
    {EINVAL, 87, IDS_SYSTEM_NOT_POSSIBLE},
    {ENOSPC, ERROR_DISK_FULL, IDS_SYSTEM_DISK_FULL},
    {EDQUOT, ERROR_DISK_FULL, 0},
    {ENOTEMPTY, 145, IDS_SYSTEM_FOLDER_NOT_EMPTY},
    {EEXIST, ERROR_ALREADY_THERE, IDS_SYSTEM_ALREADY_THERE},
    {ENAMETOOLONG, 206, IDS_SYSTEM_NAME_TOO_LONG},
    {EFBIG, 223, IDS_SYSTEM_SIZE_LIMIT},
    {EIO, 1117, IDS_SYSTEM_DISK_FAILED},
    {ECANCELED, ERROR_CANCELLED_BY_USER, IDS_SYSTEM_CANCELLED},
    {ETIMEDOUT, 1460, IDS_SYSTEM_TIMED_OUT},
    {0, ERROR_DAMAGED, IDS_SYSTEM_FILE_DAMAGED},
};

std::string FormatSystemError(int32_t code) {
    for (const TSystemError& row : SYSTEM_ERRORS)
        if (row.code == code)
            return LoadText(row.text);
    return SafeFormat("System error #%d.", code);
}

TError SystemError(int errorNumber) {
    for (const TSystemError& row : SYSTEM_ERRORS)
        if (row.errorNumber == errorNumber && errorNumber != 0)
            return {row.code, FormatSystemError(row.code)};
    return {ERROR_OWN_TEXT, std::string(std::strerror(errorNumber)) + "."};
}

TError SystemError() {
    return SystemError(errno);
}
