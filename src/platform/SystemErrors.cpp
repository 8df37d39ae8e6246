#include "platform/Files.h"
#include "platform/Text.h"

#include <cerrno>
#include <cstring>

struct TSystemError {
    int errorNumber; // 0: known by its code alone
    int32_t code;
    const char* text;
};

// Codes without a name in EErrorCode are only passed on and shown.
static constexpr TSystemError SystemErrors[] = {
    {ENOENT, ERROR_FILE_MISSING, "The file does not exist."},
    {ENOTDIR, ERROR_FOLDER_MISSING, "The folder does not exist."},
    {EMFILE, 4, "Too many files are open."},
    {EACCES, ERROR_ACCESS_REFUSED, "Access to the file or folder is refused."},
    {EPERM, ERROR_ACCESS_REFUSED, nullptr},
    {EISDIR, ERROR_ACCESS_REFUSED, nullptr},
    {ENOMEM, 8, "There is not enough memory."},
    {EROFS, 19, "The disk can only be read."},
    {0, 31, "The device does not answer as it should."},
    {EBUSY, ERROR_IN_USE, "The file is in use by another program."},
    {EWOULDBLOCK, ERROR_IN_USE, nullptr},
    {ETXTBSY, ERROR_IN_USE, nullptr},
    {EINVAL, 87, "The operation is not possible with this file."},
    {ENOSPC, ERROR_DISK_FULL, "There is not enough space on the disk."},
    {EDQUOT, ERROR_DISK_FULL, nullptr},
    {ENOTEMPTY, 145, "The folder is not empty."},
    {EEXIST, ERROR_ALREADY_THERE, "There is already a file or folder with this name."},
    {ENAMETOOLONG, 206, "The name of the file or folder is too long."},
    {EFBIG, 223, "The file is larger than the disk or the user's limit allows."},
    {EIO, 1117, "The disk could not be read or written."},
    {ECANCELED, ERROR_CANCELLED_BY_USER, "The operation was cancelled."},
    {ETIMEDOUT, 1460, "The operation took too long."},
    {0, ERROR_DAMAGED, "The file is damaged or of another kind."},
};

std::string FormatSystemError(int32_t code) {
    for (const TSystemError& row : SystemErrors)
        if (row.code == code)
            return row.text;
    return SafeFormat("System error #%d.", code);
}

TError SystemError(int errorNumber) {
    for (const TSystemError& row : SystemErrors)
        if (row.errorNumber == errorNumber && errorNumber != 0)
            return {row.code, FormatSystemError(row.code)};
    return {ERROR_OWN_TEXT, std::string(std::strerror(errorNumber)) + "."};
}

TError SystemError() {
    return SystemError(errno);
}
