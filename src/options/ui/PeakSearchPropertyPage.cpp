#include "options/ui/ProductPages.h"

#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "document/Ids.h"
#include "options/ConditionIds.h"
#include "options/Ids.h"
#include "options/ui/BackgroundDialogs.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "products/TaskConditions.h"

#include <QComboBox>

static constexpr TPerCondition<TProcessingControls> CONTROLS = {MAIN_PROCESSING_CONTROLS, LIGHT_PROCESSING_CONTROLS};

CPeakSearchPropertyPage::CPeakSearchPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options)
    : CSAPrefsSubDlg(IDD_PAGE_PROCESSING, IDS_PAGE_PROCESSING, dialog), m_options(options) {
    for (const ECondition condition : BOTH_CONDITIONS)
        ConnectCondition(condition);
    connect(&options, &CProductOptions::TaskTypeChanged, this, &CPeakSearchPropertyPage::UpdateControls);
    connect(&options, &CProductOptions::AdjustCalibrationChanged, this,
            [this] { SetChecked(IDC_PROCESSING_ADJUST_CALIBRATION, m_options.processing.adjustCalibration); });
    OnCommand(IDC_PROCESSING_ADJUST_CALIBRATION,
              [this] { m_options.SetAdjustCalibration(IsChecked(IDC_PROCESSING_ADJUST_CALIBRATION)); });
    OnCommand(IDC_PROCESSING_DEFAULTS, [this] { SetDefaults(); });
}

void CPeakSearchPropertyPage::ConnectCondition(ECondition condition) {
    const TProcessingControls& ids = CONTROLS[condition];
    TCorrectionOptions& corrections = m_options.processing.corrections[condition];
    // In the order of EBgSubtract.
    for (const int text : {IDS_BACKGROUND_METHOD_NONE, IDS_BACKGROUND_METHOD_DETECTED, IDS_BACKGROUND_METHOD_STORED})
        Control<QComboBox>(ids.method)->addItem(QtText(LoadText(text)));

    OnChange(ids.method, [this] { UpdateControls(); });
    OnCommand(ids.alt, [this, &corrections] {
        if (UpdateData() && CAltBgEditDialog(this, corrections.detection, corrections.alternative).DoModal() == IDOK)
            UpdateControls();
    });
    OnCommand(ids.load, [this, condition] { LoadBackground(condition); });
    OnCommand(ids.remove, [this, condition] {
        m_options.ClearCustomBackground(condition);
        UpdateControls();
    });
    OnCommand(ids.norm, [this, &corrections] { CCustomBgNormEditDialog(this, corrections.norm).DoModal(); });
}

void CPeakSearchPropertyPage::DoDataExchange(CDataExchange& exchange) {
    const TEscapeSumParams lowest = EscapeSumParamsToDisplayUnits(EscapeSumParamsMinimum);
    const TEscapeSumParams highest = EscapeSumParamsToDisplayUnits(EscapeSumParamsMaximum);
    const TSettingLimits detection = GetSettingRow(ESetting::BackgroundDetectionParam).limits;
    const TSettingLimits separation = GetSettingRow(ESetting::SeparationEnergy).limits;

    TProcessingOptions& values = m_options.processing;
    for (const ECondition condition : BOTH_CONDITIONS) {
        const TProcessingControls& ids = CONTROLS[condition];
        TCorrectionOptions& corrections = values.corrections[condition];
        exchange.Index(ids.method, corrections.method);
        ExchangeReal(exchange, ids.detection, corrections.detection, detection.lowest, detection.highest);
        for (const auto& [id, value] :
             {std::pair(ids.escape, &TEscapeSumParams::escapeFactor),
              std::pair(ids.escapeOffset, &TEscapeSumParams::escapeOffset),
              std::pair(ids.sum, &TEscapeSumParams::sumTime), std::pair(ids.sumOffset, &TEscapeSumParams::sumOffset)})
            ExchangeReal(exchange, id, corrections.escapeSum.*value, lowest.*value, highest.*value);
    }
    ExchangeReal(exchange, IDC_PROCESSING_SEPARATION, values.separationEnergy, separation.lowest, separation.highest);
    exchange.Check(IDC_PROCESSING_ADJUST_CALIBRATION, values.adjustCalibration);
    exchange.Check(IDC_PROCESSING_AFTER_ACQUISITION, values.processAfterAcquisition);
    UpdateControls();
}

void CPeakSearchPropertyPage::LoadBackground(ECondition condition) {
    const bool isLight = condition == ECondition::Light;
    const char* extension = isLight ? "wyl" : "wyv";
    std::filesystem::path last = Get(Dialog().Services().settings, LAST_BACKGROUND_FILE);
    if (!last.empty())
        last.replace_extension(extension);

    CSafeFileDialog file(EFileDialog::Open, extension, last,
                         LoadText(isLight ? IDS_LIGHT_COMPARE_FILTER : IDS_COMPARE_FILTER), this);
    if (file.DoModal() != IDOK)
        return;
    (void)Set(Dialog().Services().settings, LAST_BACKGROUND_FILE, file.GetPathName()); // not worth a message
    if (const std::optional<TMessageText> refusal = m_options.LoadCustomBackground(condition, file.GetPathName()))
        Dialog().Services().questions.Tell(*refusal);
    UpdateControls();
}

void CPeakSearchPropertyPage::SetDefaults() {
    m_options.processing = ReadProcessingOptions(m_options.MakeDefaults());
    for (const ECondition condition : BOTH_CONDITIONS)
        m_options.ClearCustomBackground(condition);
    UpdateData(false);
    m_options.SetAdjustCalibration(m_options.processing.adjustCalibration);
}

static std::string Summary(const TAltBackground& background) {
    const auto text = [](double value) { return FormatDoubleTrimmed(value); };
    return background.Use ? SafeFormat(LoadText(IDS_ALT_BACKGROUND_SUMMARY), text(background.Param),
                                       text(background.Start), text(background.End))
                          : std::string();
}

void CPeakSearchPropertyPage::UpdateControls() {
    for (const ECondition condition : BOTH_CONDITIONS) {
        const TProcessingControls& ids = CONTROLS[condition];
        const TCorrectionOptions& corrections = m_options.processing.corrections[condition];
        const TCustomBackground& custom = corrections.custom;
        const int method = std::max(0, GetIndex(ids.method));
        Enable({ids.group}, TaskUsesCondition(m_options.xray.task, condition));
        SetIndex(ids.panes, method);
        Enable({ids.detection}, static_cast<EBgSubtract>(method) == EBgSubtract::Detected);
        SetText(ids.altSummary, Summary(corrections.alternative));
        SetText(ids.name, custom.name.empty() ? LoadText(IDS_NO_CUSTOM_BACKGROUND) : custom.name);
        Enable({ids.remove, ids.norm}, custom.spectrum || !custom.name.empty());
    }
    Enable({IDC_PROCESSING_SEPARATION}, TaskUsesLightConditions(m_options.xray.task));
}

bool CPeakSearchPropertyPage::Confirm() {
    const std::optional<ECondition> condition = m_options.FindMissingBackground();
    if (condition) {
        Dialog().ShowPage(Id());
        ShowFieldError(*Control(CONTROLS[*condition].load), IDS_NEED_CUSTOM_BACKGROUND);
    }
    return !condition;
}
