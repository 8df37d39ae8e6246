#include "platform/Files.h"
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
    {ENOENT, ERROR_FILE_MISSING, 61800},
    {ENOTDIR, ERROR_FOLDER_MISSING, 61801},
    {EMFILE, 4, 61802},
    {EACCES, ERROR_ACCESS_REFUSED, 61803},
    {EPERM, ERROR_ACCESS_REFUSED, 0},
    {EISDIR, ERROR_ACCESS_REFUSED, 0},
    {ENOMEM, 8, 61804},
    {EROFS, 19, 61805},
    {0, 31, 61806},
    {EBUSY, ERROR_IN_USE, 61807},
    {EWOULDBLOCK, ERROR_IN_USE, 0},
    {ETXTBSY, ERROR_IN_USE, 0},
    {EINVAL, 87, 61808},
    {ENOSPC, ERROR_DISK_FULL, 61809},
    {EDQUOT, ERROR_DISK_FULL, 0},
    {ENOTEMPTY, 145, 61810},
    {EEXIST, ERROR_ALREADY_THERE, 61811},
    {ENAMETOOLONG, 206, 61812},
    {EFBIG, 223, 61813},
    {EIO, 1117, 61814},
    {ECANCELED, ERROR_CANCELLED_BY_USER, 61815},
    {ETIMEDOUT, 1460, 61816},
    {0, ERROR_DAMAGED, 61817},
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
