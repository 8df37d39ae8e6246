#include "resources/WyvRes.h"

#include "view/Ids.h"

static constexpr TTextResource TEXTS[] = {
    {IDS_OVERVIEW_CHANNEL, "Channel"},
    {IDS_OVERVIEW_ENERGY, "Energy, keV"},
    {IDS_OVERVIEW_COUNTS, "Counts"},
    {IDS_OVERVIEW_TOP, "Max:"},
    {IDS_OVERVIEW_BOTTOM, "Min:"},

    {IDS_PLOT_POPUP, "The spectrum: counts against energy in keV. View > Mouse chooses what a click does."},
    {IDS_OVERVIEW_POPUP,
     "The whole spectrum, and the values at the cursor. A click moves the part that the plot shows."},

    {IDS_MODE_POINTER, "Click: cursor. Double-click: measure a peak. Right-click: report."},
    {IDS_MODE_K_LINES, "K lines: place the cursor on a peak to name its element. Esc ends it."},
    {IDS_MODE_L_LINES, "L lines: place the cursor on a peak to name its element. Esc ends it."},
    {IDS_MODE_PAN, "Drag to move the plot. Click to zoom in, right-click to zoom out."},
    {IDS_MODE_ZOOM_BAND, "Drag across a range to enlarge it. Click to zoom in, right-click to zoom out."},
    {IDS_MODE_FIRST_PEAK, "Energy calibration: double-click the first peak. Esc cancels."},
    {IDS_MODE_SECOND_PEAK, "Energy calibration: double-click the second peak. Esc cancels."},

    {IDS_PICK_PEAKS_INTRODUCTION,
     "The energy scale will be set by two peaks whose energies you know. Choose strong peaks that lie far "
     "apart.\n\nDouble-click the first of them in the spectrum."},
    {IDS_FIRST_PEAK_PICKED, "The first peak is near channel"},
    {IDS_PICK_SECOND_PEAK, "Now double-click the second peak."},

    {IDS_EXPORT_LIVE_TIME, "Live time, s"},
    {IDS_EXPORT_TEXT_FAILED, "The spectrum could not be written to \"%s\".\n\n%s"},
    {IDS_VIEW_SETTING_NOT_SAVED, "The choice holds for this spectrum, but could not be saved for others.\n\n%s"},

    {IDS_AXIS_COUNT_RATE, "Counts per second"},
    {IDS_PLOT_FOOTER_FIRST, "X-ray fluorescence analysis"},
    {IDS_PLOT_FOOTER_SECOND, "Tornhale Sprax"},
    {IDS_PLOT_NOT_PRINTED, "The spectrum could not be printed. Check the printer, or the folder of the file that you "
                           "print to."},
};

const std::span<const TTextResource> ViewTexts = TEXTS;
