#include "platform/Ids.h"
#include "platform/Resources.h"

static constexpr TTextResource TEXTS[] = {
    {IDS_TOOLKIT_LANGUAGE, "en"}, // the language of the texts: buttons and dialogs of Qt follow it
    {IDS_ASK_SAVE_CHANGES, "Save changes to %s?"},
    // "%s" at the beginning is the field's name with a line of its own, or nothing.
    {IDS_NEED_WHOLE_NUMBER, "%sPlease enter a whole number."},
    {IDS_NEED_NUMBER, "%sPlease enter a number, like 2 or 0.5."},
    {IDS_NEED_WHOLE_NUMBER_IN_RANGE, "%sPlease enter a whole number from %d to %d."},
    {IDS_NEED_NUMBER_IN_RANGE, "%sPlease enter a number from %s to %s."},
    {IDS_SETTINGS_NOT_OPENED, "Your settings cannot be opened. Changes to them last until the program ends.\n\n%s"},
    {IDS_SETTINGS_DAMAGED, "The file with your settings was damaged, so the program begins with the usual ones.\n\nThe "
                           "damaged file is kept as "
                           "\"%s\"."},

    // Why the system refuses something.
    {IDS_SYSTEM_FILE_MISSING, "The file does not exist."},
    {IDS_SYSTEM_FOLDER_MISSING, "The folder does not exist."},
    {IDS_SYSTEM_TOO_MANY_FILES, "Too many files are open."},
    {IDS_SYSTEM_ACCESS_REFUSED, "Access to the file or folder is refused."},
    {IDS_SYSTEM_NO_MEMORY, "There is not enough memory."},
    {IDS_SYSTEM_READ_ONLY_DISK, "The disk can only be read."},
    {IDS_SYSTEM_DEVICE_FAILED, "The device does not answer as it should."},
    {IDS_SYSTEM_IN_USE, "The file is in use by another program."},
    {IDS_SYSTEM_NOT_POSSIBLE, "The operation is not possible with this file."},
    {IDS_SYSTEM_DISK_FULL, "There is not enough space on the disk."},
    {IDS_SYSTEM_FOLDER_NOT_EMPTY, "The folder is not empty."},
    {IDS_SYSTEM_ALREADY_THERE, "There is already a file or folder with this name."},
    {IDS_SYSTEM_NAME_TOO_LONG, "The name of the file or folder is too long."},
    {IDS_SYSTEM_SIZE_LIMIT, "The file is larger than the disk or the user's limit allows."},
    {IDS_SYSTEM_DISK_FAILED, "The disk could not be read or written."},
    {IDS_SYSTEM_CANCELLED, "The operation was cancelled."},
    {IDS_SYSTEM_TIMED_OUT, "The operation took too long."},
    {IDS_SYSTEM_FILE_DAMAGED, "The file is damaged or of another kind."},
    {IDS_SYSTEM_FILE_TOO_LARGE, "The file is too large."},
    {IDS_DATABASE_MOVED, "The file was moved, deleted or replaced while it was in use. Start the program again."},
};

const std::span<const TTextResource> PlatformTexts = TEXTS;
