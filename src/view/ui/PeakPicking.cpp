#include "view/ui/PeakPicking.h"

#include "common/UserSettings.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "evaluation/ui/EnergyScaleWindows.h"
#include "services/AccessRights.h"
#include "services/CommandIds.h"
#include "services/Notices.h"
#include "services/Services.h"
#include "view/Ids.h"
#include "view/ui/WyvView.h"

// True also when the user wants no instructions.
static bool ConfirmInstruction(const TServices& services, const std::string& text, QWidget* parent) {
    if (!Get(services.settings, SHOW_CALIBRATION_STEPS))
        return true;
    CCalibrationInfoDlg dialog(text, parent);
    const bool isConfirmed = dialog.DoModal() == IDOK;
    if (dialog.IsBoxChecked()) {
        TStatus saved = Set(services.settings, SHOW_CALIBRATION_STEPS, false);
        if (saved)
            saved = Set(services.settings, ALL_MESSAGES, false);
        if (!saved)
            services.questions.Tell({IDS_VIEW_SETTING_NOT_SAVED, {saved.Error().text}});
    }
    return isConfirmed;
}

void OnCalibrationMode(CWyvView& view) {
    CMouseModes& modes = view.Modes();
    if (modes.IsPicking(view.GetDocument())) {
        modes.EndPicking();
        return;
    }
    const TServices& services = view.GetDocument().Services();
    CWyvDoc& document = view.GetDocument();
    const CStillOpen isStillOpen(document);
    QWidget* parent = view.window();
    if (services.rights.CheckCalibrationRight() &&
        ConfirmInstruction(services, LoadText(IDS_PICK_PEAKS_INTRODUCTION), parent) && isStillOpen) {
        services.notices.ShowBalloon(ID_CALIBRATE_ENERGY_AUTOMATICALLY, {}); // the user follows it
        modes.BeginPicking(document);
    }
}

void OnPeakDoubleClicked(CWyvView& view) {
    CMouseModes& modes = view.Modes();
    CWyvDoc& document = view.GetDocument();
    const int channel = view.Plot().viewport.Cursor();
    if (!modes.IsPicking(document)) {
        if (document.HasSpectrum())
            ShowPeakProperties(view.window(), document, channel);
    } else if (const std::optional<int> first = modes.FirstPick()) {
        modes.EndPicking();
        CalibrateFromPickedPeaks(view.window(), document, *first, channel);
    } else {
        modes.SetFirstPick(channel);
        const std::string text =
            SafeFormat("%s %d.\n\n%s", LoadText(IDS_FIRST_PEAK_PICKED), channel, LoadText(IDS_PICK_SECOND_PEAK));
        if (!ConfirmInstruction(document.Services(), text, view.window()))
            modes.EndPicking();
    }
}
