#include "options/ui/BackgroundDialogs.h"

#include "common/Numbers.h"
#include "common/ui/BalloonMsg.h"
#include "options/Ids.h"
#include "options/ProcessingOptions.h"
#include "periodic/Ids.h"
#include "platform/ui/QtText.h"

#include <QComboBox>

static void ShowNumber(CDialog& dialog, int id, double value) {
    dialog.ShowReal(id, value, FormatDoubleTrimmed(value));
}

// False when the field holds no number from 0 on; the user is shown so.
static bool ReadNumber(const CDialog& dialog, int id, double& value) {
    const std::optional<double> number = dialog.ReadReal(id);
    if (!number || *number < 0) {
        ShowFieldError(*dialog.Control(id), IDS_NEED_NUMBER_FROM_ZERO);
        return false;
    }
    value = *number;
    return true;
}

CCustomBgNormEditDialog::CCustomBgNormEditDialog(QWidget* parent, TCustomBgNorm& norm)
    : CDialog(IDD_BACKGROUND_NORM, parent), m_norm(norm) {
    QComboBox& kinds = *Control<QComboBox>(IDC_BACKGROUND_NORM_KIND);
    for (const auto& [text, kind] : {std::pair(IDS_BACKGROUND_NORM_UNSCALED, ESpectrumNormalization::Unscaled),
                                     std::pair(IDS_BACKGROUND_NORM_EXPOSURE, ESpectrumNormalization::LiveTimeCurrent),
                                     std::pair(IDS_BACKGROUND_NORM_WINDOW, ESpectrumNormalization::Window)})
        kinds.addItem(QtText(LoadText(text)), static_cast<int>(kind));
    kinds.setCurrentIndex(kinds.findData(static_cast<int>(norm.kind)));
    ShowNumber(*this, IDC_BACKGROUND_NORM_MIN, norm.minEnergy);
    ShowNumber(*this, IDC_BACKGROUND_NORM_MAX, norm.maxEnergy);
    UpdateControls();
    OnChange(IDC_BACKGROUND_NORM_KIND, [this] { UpdateControls(); });
}

// NotSet while none is chosen.
ESpectrumNormalization CCustomBgNormEditDialog::ChosenKind() const {
    return static_cast<ESpectrumNormalization>(Control<QComboBox>(IDC_BACKGROUND_NORM_KIND)->currentData().toInt());
}

void CCustomBgNormEditDialog::UpdateControls() {
    Show({IDC_BACKGROUND_NORM_MIN, IDC_BACKGROUND_NORM_MAX}, IsCustomBgNormByEnergyWindow(ChosenKind()));
}

void CCustomBgNormEditDialog::OnOK() {
    TCustomBgNorm norm = m_norm;
    norm.kind = ChosenKind();
    if (norm.kind == ESpectrumNormalization::NotSet)
        return ShowFieldError(*Control(IDC_BACKGROUND_NORM_KIND), IDS_NEED_BACKGROUND_NORM);
    if (IsCustomBgNormByEnergyWindow(norm.kind) && !(ReadNumber(*this, IDC_BACKGROUND_NORM_MIN, norm.minEnergy) &&
                                                     ReadNumber(*this, IDC_BACKGROUND_NORM_MAX, norm.maxEnergy)))
        return;
    m_norm = norm;
    EndDialog(IDOK);
}

CAltBgEditDialog::CAltBgEditDialog(QWidget* parent, double usualParameter, TAltBackground& background)
    : CDialog(IDD_ALT_BACKGROUND, parent), m_background(background) {
    SetText(IDC_ALT_BACKGROUND_NOTE, SafeFormat(GetText(IDC_ALT_BACKGROUND_NOTE), FormatDoubleTrimmed(usualParameter)));
    SetChecked(IDC_ALT_BACKGROUND_USE, background.Use);
    ShowNumber(*this, IDC_ALT_BACKGROUND_START, background.Start);
    ShowNumber(*this, IDC_ALT_BACKGROUND_END, background.End);
    ShowNumber(*this, IDC_ALT_BACKGROUND_PARAMETER, background.Param);
    UpdateControls();
    OnCommand(IDC_ALT_BACKGROUND_USE, [this] { UpdateControls(); });
}

void CAltBgEditDialog::UpdateControls() {
    Enable({IDC_ALT_BACKGROUND_START, IDC_ALT_BACKGROUND_END, IDC_ALT_BACKGROUND_PARAMETER},
           IsChecked(IDC_ALT_BACKGROUND_USE));
}

void CAltBgEditDialog::OnOK() {
    TAltBackground background = m_background;
    background.Use = IsChecked(IDC_ALT_BACKGROUND_USE);
    if (background.Use && !(ReadNumber(*this, IDC_ALT_BACKGROUND_START, background.Start) &&
                            ReadNumber(*this, IDC_ALT_BACKGROUND_END, background.End) &&
                            ReadNumber(*this, IDC_ALT_BACKGROUND_PARAMETER, background.Param)))
        return;
    m_background = background;
    EndDialog(IDOK);
}
