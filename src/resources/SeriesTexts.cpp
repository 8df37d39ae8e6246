#include "resources/WyvRes.h"

#include "series/Ids.h"

// Lists of samples, and the sample changer.
static constexpr TTextResource TEXTS[] = {
    {IDS_SERIES_FINISHED, "All samples of the list have been measured."},

    {IDS_CHANGER_DEFAULT_TEMPLATE, "%y-%m-%d %s-%p"},
    {IDS_CHOOSE_SAVE_FOLDER, "Folder for the spectra"},
    {IDS_CHANGER_NEEDS_SAMPLES, "No sample to measure\nTick the positions that hold a sample."},
    {IDS_SAVE_FOLDER_MISSING, "No such folder\nChoose an existing folder for the spectra."},
    {IDS_CHANGER_POSITION, "No."},
    {IDS_CHANGER_SAMPLE_NAME, "Sample name"},
    {IDS_CHANGER_COMMENT, "Comment"},
    {IDS_CHANGER_SETUP_NOT_SAVED, "The set-up of the sample changer could not be stored.\n%s"},
};

const std::span<const TTextResource> SeriesTexts = TEXTS;
