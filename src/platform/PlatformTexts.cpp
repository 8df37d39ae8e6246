#include "platform/Resources.h"

static constexpr TTextResource Texts[] = {
    {61184, "en"}, // the language of the texts: buttons and dialogs of Qt follow it
    {61699, "Save changes to %s?"},
    {61712, "Please enter a whole number."},
    {61713, "Please enter a number."},
    {61714, "Please enter a whole number from %d to %d."},
    {61715, "Please enter a number from %s to %s."},
    {61716, "Please enter no more than %d characters."},
    {61717, "Your settings cannot be opened. Changes to them last until the program ends.\n\n%s"},

    // Why the system refuses something.
    {61800, "The file does not exist."},
    {61801, "The folder does not exist."},
    {61802, "Too many files are open."},
    {61803, "Access to the file or folder is refused."},
    {61804, "There is not enough memory."},
    {61805, "The disk can only be read."},
    {61806, "The device does not answer as it should."},
    {61807, "The file is in use by another program."},
    {61808, "The operation is not possible with this file."},
    {61809, "There is not enough space on the disk."},
    {61810, "The folder is not empty."},
    {61811, "There is already a file or folder with this name."},
    {61812, "The name of the file or folder is too long."},
    {61813, "The file is larger than the disk or the user's limit allows."},
    {61814, "The disk could not be read or written."},
    {61815, "The operation was cancelled."},
    {61816, "The operation took too long."},
    {61817, "The file is damaged or of another kind."},
    {61818, "The file is too large."},
};

const std::span<const TTextResource> PlatformTexts = Texts;
