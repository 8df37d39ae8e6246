#include "resources/WyvRes.h"

#include "series/Ids.h"

// Lists of samples, and the sample changer.
static constexpr TTextResource TEXTS[] = {
    {IDS_SERIES_FINISHED, "All samples have been measured."},
    {IDS_RUN_PROGRESS, "Sample %d of %d"},
    {IDS_RUN_SETUP_NOT_SAVED, "The run begins, but what you have set up could not be stored for the next one.\n%s"},
    {IDS_SAMPLE_NAME_COLUMN, "Sample name"},
    {IDS_SAMPLE_COMMENT_COLUMN, "Comment"},

    {IDS_CHANGER_DEFAULT_TEMPLATE, "%y-%m-%d %s-%p"},
    {IDS_CHOOSE_SAVE_FOLDER, "Folder for the spectra"},
    {IDS_CHANGER_NEEDS_SAMPLES, "No sample to measure\nTick the positions that hold a sample."},
    {IDS_SAVE_FOLDER_MISSING, "No such folder\nChoose an existing folder for the spectra."},
    {IDS_CHANGER_POSITION, "No."},
};

const std::span<const TTextResource> SeriesTexts = TEXTS;
