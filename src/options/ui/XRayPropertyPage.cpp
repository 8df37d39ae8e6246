#include "options/ui/ProductPages.h"

#include "common/BalloonTitle.h"
#include "options/ConditionIds.h"
#include "options/Ids.h"
#include "platform/ui/QtText.h"
#include "products/TaskConditions.h"
#include "profile/ProfileAccess.h"

#include <QComboBox>

static constexpr TPerCondition<TXRayControls> CONTROLS = {MAIN_XRAY_CONTROLS, LIGHT_XRAY_CONTROLS};
// In the order of ETaskType, and of EXRayValue.
static constexpr int TASK_BUTTONS[] = {IDC_XRAY_TASK_MAIN, IDC_XRAY_TASK_LIGHT, IDC_XRAY_TASK_BOTH};
static constexpr int CORRECTED_CONTROLS[] = {IDC_XRAY_TASK_MAIN,       CONTROLS.main.filter,      CONTROLS.light.filter,
                                             CONTROLS.main.collimator, CONTROLS.light.collimator, CONTROLS.main.voltage,
                                             CONTROLS.light.voltage};

static constexpr double HIGHEST_RATE = 1e6;
static constexpr double LOWEST_TOLERANCE = 2.5;
static constexpr double HIGHEST_TOLERANCE = 50;

CXRayPropertyPage::CXRayPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options)
    : CSAPrefsSubDlg(IDD_PAGE_XRAY, IDS_PAGE_XRAY, dialog), m_options(options) {
    FillChoices();

    connect(&options, &CProductOptions::ProfileChanged, this, &CXRayPropertyPage::RefreshFromProfile);
    connect(&options, &CProductOptions::TaskTypeChanged, this, &CXRayPropertyPage::UpdateControls);
    OnCommand(IDC_XRAY_CONTROL, [this] { UpdateControls(); });
    OnCommand(IDC_XRAY_DEFAULTS, [this] { SetDefaults(); });
    for (const ETaskType task : {TASK_MAIN, TASK_LIGHT, TASK_BOTH})
        OnCommand(TASK_BUTTONS[task], [this, task] { m_options.SetTaskType(task); });
    for (const ECondition condition : BOTH_CONDITIONS) {
        const TXRayControls ids = CONTROLS[condition];
        OnCommand(ids.stabilise, [this] { UpdateControls(); });
        OnChange(ids.filter, [this, ids] { Couple(ids.filter, ids.collimator); });
        OnChange(ids.collimator, [this, ids] { Couple(ids.collimator, ids.filter); });
    }
}

void CXRayPropertyPage::Activate() {
    CSAPrefsSubDlg::Activate();
    m_options.CorrectXRay();
    if (!m_options.GetFirstCorrection())
        return;
    UpdateData(false);
    // The dialog itself may not be on the screen yet.
    QMetaObject::invokeMethod(this, &CXRayPropertyPage::PointAtCorrection, Qt::QueuedConnection);
}

void CXRayPropertyPage::DoDataExchange(CDataExchange& exchange) {
    exchange.Check(IDC_XRAY_CONTROL, m_options.xray.controlEnable);
    exchange.Radio(IDC_XRAY_TASK_MAIN, m_options.xray.task);
    for (const ECondition condition : BOTH_CONDITIONS)
        ExchangeTube(exchange, condition);
    UpdateControls();
}

void CXRayPropertyPage::ExchangeTube(CDataExchange& exchange, ECondition condition) {
    const TXRayControls& ids = CONTROLS[condition];
    const THardwareProfile& profile = m_options.GetPagesProfile();
    const auto limit = [&](EProfileLimit which) { return GetProfileLimit(profile, which, m_options.IsMakersMode()); };
    TTubeOptions& tube = m_options.xray.tube[condition];

    // The voltage comes first, because the highest current depends on it.
    ExchangeReal(exchange, ids.voltage, tube.voltage, limit(EProfileLimit::LowestVoltage),
                 limit(EProfileLimit::HighestVoltage));
    ExchangeReal(exchange, ids.current, tube.current, limit(EProfileLimit::LowestCurrent),
                 LimitCurrentToTubePower(profile.tub, tube.voltage, limit(EProfileLimit::HighestCurrent)));
    ExchangePosition(exchange, ids.filter, tube.filter);
    ExchangePosition(exchange, ids.collimator, tube.collimator);
    exchange.Check(ids.stabilise, tube.stabilisation.on);
    ExchangeReal(exchange, ids.rate, tube.target.centre, 0, HIGHEST_RATE);
    ExchangeReal(exchange, ids.tolerance, tube.target.tolerance, LOWEST_TOLERANCE, HIGHEST_TOLERANCE);
}

void CXRayPropertyPage::ExchangePosition(CDataExchange& exchange, int id, int32_t& position) {
    QComboBox& box = *Control<QComboBox>(id);
    if (!exchange.IsSaving())
        box.setCurrentIndex(box.findData(position));
    else if (box.currentIndex() >= 0)
        position = box.currentData().toInt();
}

void CXRayPropertyPage::FillChoices() {
    const auto fill = [this](int id, const std::vector<TKeyedText>& choices) {
        QComboBox& box = *Control<QComboBox>(id);
        box.clear();
        for (const auto& [position, text] : choices)
            box.addItem(QtText(text), position);
    };
    for (const ECondition condition : BOTH_CONDITIONS) {
        fill(CONTROLS[condition].filter, GetFilterChoices(m_options.GetPagesProfile(), condition));
        fill(CONTROLS[condition].collimator, GetCollimatorChoices(m_options.GetPagesProfile(), condition));
    }
}

void CXRayPropertyPage::RefreshFromProfile() {
    FillChoices();
    UpdateData(false);
    PointAtCorrection();
}

void CXRayPropertyPage::PointAtCorrection() {
    if (const std::optional<EXRayValue> corrected = m_options.GetFirstCorrection())
        Dialog().ShowBalloon(*this, CORRECTED_CONTROLS[static_cast<size_t>(*corrected)],
                             {IDS_CONDITIONS_CORRECTED, {}, EIcon::Information, BALLOON_TITLE_FIRST_LINE});
}

// Where filters and collimators share one changer, choosing one chooses the other.
void CXRayPropertyPage::Couple(int chosen, int partner) {
    const int row = Control<QComboBox>(partner)->findData(Control<QComboBox>(chosen)->currentData());
    if (row >= 0 && IsFilteringCollimatorChanger(m_options.GetPagesProfile()))
        SetIndex(partner, row);
}

void CXRayPropertyPage::SetDefaults() {
    m_options.xray = ReadXRayOptions(m_options.MakeDefaults());
    CorrectForProfile(m_options.xray, m_options.GetPagesProfile());
    UpdateData(false);
    m_options.SetTaskType(m_options.xray.task);
}

void CXRayPropertyPage::UpdateControls() {
    const bool isControlled = IsChecked(IDC_XRAY_CONTROL);
    const ETaskType task = m_options.xray.task;
    Enable({IDC_XRAY_TASK_MAIN, IDC_XRAY_TASK_NOTES}, isControlled);
    Enable({IDC_XRAY_TASK_LIGHT, IDC_XRAY_TASK_BOTH},
           isControlled && IsLightConditionAvailable(m_options.GetPagesProfile()));
    SetIndex(IDC_XRAY_TASK_NOTES, task);
    for (const ECondition condition : BOTH_CONDITIONS) {
        const TXRayControls& ids = CONTROLS[condition];
        Enable({ids.group}, isControlled && TaskUsesCondition(task, condition));
        Enable({ids.rate, ids.tolerance}, IsChecked(ids.stabilise));
        for (const int id : {ids.filter, ids.collimator})
            Enable({id}, Control<QComboBox>(id)->count() > 1);
    }
}

bool CXRayPropertyPage::Confirm() {
    return m_options.ConfirmRemovals(Dialog().Services().questions);
}
