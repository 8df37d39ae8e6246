#include "evaluation/ui/EnergyScaleWindows.h"

#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "evaluation/Ids.h"
#include "evaluation/ui/EnergyScaleDialogs.h"
#include "evaluation/ui/PeakProperties.h"
#include "periodic/Ids.h"
#include "products/ProductSession.h"
#include "services/ElementLabels.h"

static constexpr size_t ELEMENTS_IN_TITLE = 5;

static TPeakSettings PeakSettingsOf(const CWyvDoc& document) {
    return ReadPeakSettings(document.Services().products.Registry().ActiveSettings(), document.GetCondition());
}

void ShowPeakProperties(QWidget* parent, const CWyvDoc& document, double channel) {
    const TServices& services = document.Services();
    if (const auto peak = AnalysePeak(document.GetSpectrum(), channel, PeakSettingsOf(document)))
        CPeakProperties(parent, *peak, ReadDisplayColors(services.settings)).DoModal();
    else
        services.questions.Tell({.text = IDS_NO_PEAK_AT_CURSOR, .icon = EIcon::Information});
}

static void Propose(CCalibrFe55& dialog, CWyvDoc& document) {
    const CStillOpen stillOpen(document);
    if (dialog.DoModal() == IDOK && stillOpen)
        ApplyEnergyScale(document, dialog.GetAccepted());
}

void CalibrateFromPickedPeaks(QWidget* parent, CWyvDoc& document, double channel1, double channel2) {
    const TServices& services = document.Services();
    const std::optional<TPickedPeaks> picked =
        CalibrateFromTwoPickedPeaks(document.GetSpectrum(), PeakSettingsOf(document).stripFactor, channel1, channel2);
    if (!picked) {
        services.questions.Tell({IDS_PICKED_PEAKS_NOT_FITTED});
        return;
    }
    CCalibrFe55 dialog(parent, services, *picked, document.GetSpectrum().calibration);
    Propose(dialog, document);
}

static std::string FormatSelectedElementsText(const TServices& services) {
    const TElementList& elements = services.elementSelection.elements;
    std::string text;
    for (size_t i = 0; i < std::min(elements.size(), ELEMENTS_IN_TITLE); ++i)
        text += (i ? ", " : "") + GetElementLabel(services, elements[i]);
    return elements.size() > ELEMENTS_IN_TITLE ? text + ", ..." : text;
}

static TResult<TLineScale> FitSelectedElements(const CWyvDoc& document, const std::string& elementNames) {
    const TServices& services = document.Services();
    const TElementList& elements = services.elementSelection.elements;
    const CDatabase* database = services.products.Database().Get();
    if (!database)
        return MakeError(IDS_NO_REFERENCE_DATABASE);
    const auto lines = ReadScaleLines(*database, elements);
    if (!lines)
        return lines.Error();
    const TSpectrum& spectrum = document.GetSpectrum();
    if (AreSelectedElementsUsable(elements))
        if (auto found = CalibrateFromElementLines(spectrum, SearchPeaks(spectrum, PeakSettingsOf(document)), *lines))
            return std::move(*found);
    return MakeError(IDS_ENERGY_SCALE_BY_ELEMENTS_FAILED, elementNames);
}

void CalibrateFromSelectedElements(QWidget* parent, CWyvDoc& document) {
    const TServices& services = document.Services();
    const std::string elements = FormatSelectedElementsText(services);
    const TResult<TLineScale> found = FitSelectedElements(document, elements);
    if (!found) {
        services.questions.Tell({.arguments = {found.Error().text}, .title = IDS_TITLE_ENERGY_SCALE_BY_ELEMENTS});
        return;
    }
    CCalibrFe55 dialog(parent, services, *found,
                       SafeFormat("%s (%s)", LoadText(IDS_TITLE_ENERGY_SCALE_BY_ELEMENTS), elements));
    Propose(dialog, document);
}

CCalibrationInfoDlg::CCalibrationInfoDlg(std::string_view text, QWidget* parent)
    : CDialog(IDD_ENERGY_SCALE_INFO, parent) {
    SetText(IDC_ENERGY_SCALE_INFO_TEXT, text);
}

bool CCalibrationInfoDlg::IsBoxChecked() const {
    return IsChecked(IDC_ENERGY_SCALE_INFO_HIDE);
}
