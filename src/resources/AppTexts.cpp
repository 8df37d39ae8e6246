#include "resources/WyvRes.h"

#include "app/Ids.h"

static constexpr TTextResource TEXTS[] = {
    // The main window.
    {IDS_MAIN_TITLE, "Wyv"},
    {IDS_MAIN_BAR, "Main"},
    {IDS_DISPLAY_BAR, "Display"},
    {IDS_PRODUCT_BAR, "Product"},
    {IDS_ANALYSIS_BAR, "Analysis"},
    {IDS_MOUSE_BAR, "Mouse and Cursor"},
    {IDS_OPERATOR_PANEL, "Operator Panel"},
    {IDS_TIME_LEFT, "Time left: %s"},
    {IDS_ACTIVITY_FORMAT, "Status: %s"},
    {IDS_ACTIVITY_NONE, "not measuring"},
    {IDS_ACTIVITY_STARTING, "starting"},
    {IDS_NO_ELEMENTS_SELECTED, "No elements marked"},
    {IDS_DOUBLE_SIZE_ON, "The buttons will be large from the next start of the program on."},
    {IDS_DOUBLE_SIZE_OFF, "The buttons will have their usual size from the next start of the program on."},

    // Start-up and the title picture.
    {IDS_SPLASH_LOADING, "Looking for the instrument..."},
    {IDS_SPLASH_STARTING, "Starting..."},
    {IDS_COPYRIGHT, "© %d Tornhale"},
    {IDS_ABOUT_VERSION, "Version"},
    {IDS_ABOUT_BUILD, "Build"},
    {IDS_ABOUT_BUILT_ON, "Date"},
    {IDS_INSTALLED_DATA_FAILED, "The alloys and standards that come with the program could not be copied to\n%s\n\n%s"},
    {IDS_INSTANCE_CANNOT_LISTEN, "The program cannot make the socket at which it receives files: %s"},
    {IDS_INSTANCE_NOT_REACHED,
     "The data folder %s is in use by a program that does not answer. Another user of this computer may have left it "
     "open. Close it there, and start again."},
    {IDS_COPIES_NOT_SAVED, "The program has to end, and not all unsaved spectra could be written: %s"},
    {IDS_ENDED_WITH_TUBE_IN_DOUBT,
     "X-rays may still be on; switch off at the instrument.\n"
     "The program has ended unexpectedly, and the instrument does not confirm that its tube is off. Start the program "
     "again: it switches the tube off when the instrument answers."},
    {IDS_SPECTRA_WERE_KEPT, "The program had to end last time, and kept what was not saved.%s"},
    {IDS_SPECTRA_IN_FOLDER, "\n\nMeasurements to save before later ones take their place: %d\n%s\nFolder: %s"},
    {IDS_SPECTRUM_IN_INSTRUMENT,
     "\n\nA measurement was running. The instrument may still hold its counts: \"Measure > Read Spectrum from "
     "Instrument\" fetches them."},

    // Commands.
    {IDS_DATA_FOLDER_NOT_OPENED, "The data folder cannot be shown:\n%s\n\n%s"},
    {IDS_EXTERNAL_PROGRAM, "Kez"}, // beside this program
    {IDS_EXTERNAL_PROGRAM_FAILED, "The program \"%s\" cannot be started.\n\n%s"},
    {IDS_ASK_RECOMPUTE_DATABASE,
     "All line intensities of the reference database will be computed anew.\n\nDo you want to go on?"},
    {IDS_NO_DATABASE_TO_RECOMPUTE, "No reference database is open."},
};

const std::span<const TTextResource> AppTexts = TEXTS;
