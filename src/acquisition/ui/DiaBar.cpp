#include "acquisition/ui/DiaBar.h"

#include "acquisition/Acquisition.h"
#include "acquisition/Ids.h"
#include "acquisition/ui/TextProgressCtrl.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "platform/ui/CommandRouter.h"
#include "profile/ProfileAccess.h"
#include "services/Changes.h"
#include "services/CommandIds.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"
#include "services/ui/StartStopButton.h"

#include <QEvent>

CDiaBar::CDiaBar(CCommandRouter& commands, QSize iconSize, COpenSpectra& spectra, const CAcquisition& acquisition)
    : CDialog(IDD_ACQUISITION_BAR), m_spectra(spectra), m_acquisition(acquisition) {
    m_progress = Place(IDC_BAR_PROGRESS, new CTextProgressCtrl);
    m_deadTime = Place(IDC_BAR_DEAD_TIME, new CTextProgressCtrl);
    AddButtons(commands, iconSize);
    connect(&spectra, &COpenSpectra::ProgressChanged, this, &CDiaBar::UpdateProgress);
    connect(&spectra, &COpenSpectra::ActiveChanged, this, &CDiaBar::UpdateProgress);
    connect(&acquisition, &CAcquisition::StateChanged, this, &CDiaBar::UpdateProgress);
    connect(&spectra.Services().changes, &CChanges::Profile, this, &CDiaBar::ShowEquipmentRows);
    ShowAveragingRow(false);
    ShowEquipmentRows();
}

// No button takes the focus: the space bar belongs to the plot, and must never switch the tube on.
void CDiaBar::AddButtons(CCommandRouter& commands, QSize iconSize) {
    const auto place = [&](int id, QToolButton* button, QSize size) {
        Place(id, button);
        button->setFocusPolicy(Qt::NoFocus);
        button->setIconSize(size);
        button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
        button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    };
    place(ID_MEASURE_START, new CStartStopButton(commands), iconSize * 3 / 2);
    for (const int id : {ID_CLEAR_DEVICE_SPECTRUM, ID_AVERAGE_RESTART}) {
        auto* button = new QToolButton;
        button->setDefaultAction(commands.Action(id));
        place(id, button, iconSize * 2 / 3);
    }
    for (const int id : {ID_SAMPLE_CHANGER_MODE, ID_SPINNER_MODE}) {
        auto* box = Control<QAbstractButton>(id);
        box->setFocusPolicy(Qt::NoFocus);
        connect(box, &QAbstractButton::clicked, &commands, [&commands, id] { commands.Send(id); });
        connect(&commands, &CCommandRouter::Updated, box, [&commands, box, id] {
            const TCommandState state = commands.State(id);
            box->setEnabled(state.enabled);
            box->setChecked(state.checked.value_or(false));
        });
    }
}

void CDiaBar::ShowAveragingRow(bool show) {
    Show({ID_AVERAGE_RESTART}, show);
}

void CDiaBar::ShowEquipmentRows() {
    const THardwareProfile& profile = m_spectra.Services().workplace.GetCurrentProfile();
    Show({ID_SAMPLE_CHANGER_MODE}, profile.changer);
    Show({ID_SPINNER_MODE}, profile.spinner);
    UpdateProgress();
}

void CDiaBar::UpdateProgress() {
    const CWyvDoc* measured = m_acquisition.Document();
    const CWyvDoc* document = measured ? measured : m_spectra.Active();
    const TAcquisitionStatus status = document ? document->Incoming().Status() : TAcquisitionStatus();
    m_progress->SetPos(status.progress);
    m_deadTime->SetPos(status.deadTime);
    SetText(IDC_BAR_REMAINING, status.remainingTime);
    SetText(IDC_BAR_REAL_TIME, status.realTime);
    SetText(IDC_BAR_LIVE_TIME, status.liveTime);
    SetText(IDC_BAR_COUNT_RATE,
            document ? std::to_string(measured ? m_acquisition.CountRate() : status.countRate) : "");
    SetText(IDC_BAR_VOLTAGE, status.voltage);
    SetText(IDC_BAR_CURRENT, status.current);
    SetText(IDC_BAR_FILTER, status.filter);
    SetText(IDC_BAR_COLLIMATOR, status.collimator);
    EnableControls(document);
}

void CDiaBar::EnableControls(const CWyvDoc* document) {
    const THardwareProfile& profile = m_spectra.Services().workplace.GetCurrentProfile();
    const bool hasProgress = document && document->Incoming().Progress().isValid;
    Enable({IDC_BAR_LIVE_TIME, IDC_BAR_DEAD_TIME, IDC_BAR_COUNT_RATE, IDC_BAR_VOLTAGE, IDC_BAR_CURRENT}, document);
    Enable({IDC_BAR_PROGRESS, IDC_BAR_REMAINING}, hasProgress);
    Enable({IDC_BAR_REAL_TIME}, document && document->GetSpectrum().realTime >= 0);
    Enable({IDC_BAR_FILTER}, document && profile.fltChoose);
    Enable({IDC_BAR_COLLIMATOR}, document && HasCollimatorChanger(profile));
    SetIndicatorsActive(hasProgress, document);
}

void CDiaBar::SetIndicatorsActive(bool isProgressActive, bool isDeadTimeActive) {
    const QPalette& colors = palette();
    const QColor grey = colors.color(QPalette::Disabled, QPalette::Text);
    const auto paint = [&](CTextProgressCtrl& control, bool isActive, const QColor& bar) {
        const QColor background = colors.color(isActive ? QPalette::Base : QPalette::Window);
        const bool isDark = background.lightness() < colors.color(QPalette::Text).lightness();
        control.SetColors({.bar = isActive ? bar : grey,
                           .background = background,
                           .textOverBackground = !isActive ? grey
                                                 : isDark  ? colors.color(QPalette::Text)
                                                           : bar});
    };
    paint(*m_progress, isProgressActive, colors.color(QPalette::Active, QPalette::Highlight));
    paint(*m_deadTime, isDeadTimeActive, CTextProgressCtrl::TColors().bar);
}

void CDiaBar::changeEvent(QEvent* event) {
    CDialog::changeEvent(event);
    if (event->type() == QEvent::PaletteChange && m_deadTime)
        UpdateProgress();
}
