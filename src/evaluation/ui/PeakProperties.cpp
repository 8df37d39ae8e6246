#include "evaluation/ui/PeakProperties.h"

#include "common/Numbers.h"
#include "common/ui/BalloonMsg.h"
#include "evaluation/Ids.h"
#include "evaluation/ui/SpectrumThumbnail.h"

CPeakProperties::CPeakProperties(QWidget* parent, const TPeakProperties& peak, const TDisplayColors& colors)
    : CDialog(IDD_PEAK_PROPERTIES, parent) {
    Place(IDC_PEAK_PICTURE, new CSpectrum(peak.picture, colors));
    const struct {
        int id;
        double value;
        int decimals;
    } numbers[] = {{IDC_PEAK_CENTRE_ENERGY, peak.centreEnergy, 4},
                   {IDC_PEAK_CENTRE_CHANNEL, peak.centreChannel, 2},
                   {IDC_PEAK_WIDTH_ENERGY, peak.widthEnergy, 4},
                   {IDC_PEAK_WIDTH_CHANNELS, peak.widthChannels, 2},
                   {IDC_PEAK_EXPECTED_WIDTH_ENERGY, peak.expectedWidthEnergy, 4},
                   {IDC_PEAK_EXPECTED_WIDTH_CHANNELS, peak.expectedWidthChannels, 2},
                   {IDC_PEAK_AMPLITUDE, peak.amplitude, 1},
                   {IDC_PEAK_AREA, peak.area, 1},
                   {IDC_PEAK_BACKGROUND, peak.background, 0}};
    for (const auto& [id, value, decimals] : numbers)
        SetText(id, FormatDoubleFixed(value, decimals));
    OnCommand(IDC_PEAK_EXPLAIN, [this] {
        ShowBalloonAtWindow(Control(IDC_PEAK_EXPECTED_WIDTH_ENERGY),
                            {.text = IDS_EXPECTED_WIDTH_EXPLAINED, .icon = EIcon::Information});
    });
}

bool CPeakProperties::OnInitDialog() {
    FocusOn(IDOK);
    return false;
}
