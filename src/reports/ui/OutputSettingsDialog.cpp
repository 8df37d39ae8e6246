#include "reports/ui/OutputSettingsDialog.h"

#include "common/Numbers.h"
#include "common/ui/BalloonMsg.h"
#include "periodic/Ids.h"
#include "periodic/ui/ExtraElementDialog.h"
#include "platform/ui/QtText.h"
#include "reports/Ids.h"
#include "reports/ui/ElementListField.h"
#include "results/Ids.h"
#include "services/AccessRights.h"

CReportOutputSettingsDialog::CReportOutputSettingsDialog(QWidget* parent, const TServices& services,
                                                         std::string_view productName, std::string_view unit,
                                                         TReportOutputSettings& settings)
    : CDialog(IDD_OUTPUT_SETTINGS, parent), m_services(services), m_settings(settings), m_edited(settings) {
    setWindowTitle(QtText(SafeFormat(LoadText(IDS_OUTPUT_SETTINGS_TITLE), productName)));
    const CUnitTable& units = GetUnitTable();
    m_edited.ChangeUnit(unit, units);
    const TUnit* known = units.FindUnit(unit);
    const std::string caption = known ? known->valueCaption : LoadText(IDS_CAPTION_CONCENTRATION);
    m_limitCaption = caption + ", " + units.ListNameOf(unit);
    SetCaption(IDC_OUTPUT_VALUE_CAPTION, SafeFormat(LoadText(IDS_HIDE_BELOW_CAPTION), caption));
    SetText(IDC_OUTPUT_UNIT, units.ListNameOf(unit));

    SetChecked(IDC_OUTPUT_UNCERTAINTY, !m_edited.hideUncertainty);
    SetChecked(IDC_OUTPUT_USE_FIXED, !m_edited.fixedElements.empty());
    SetText(IDC_OUTPUT_FIXED, FormatElementList(m_edited.fixedElements));
    SetText(IDC_OUTPUT_HIDDEN, FormatElementList(m_edited.hiddenElements));
    ShowReal(IDC_OUTPUT_HIDE_BELOW, m_edited.hideBelow,
             m_edited.hideBelow == 0 ? "" : FormatDoubleTrimmed(m_edited.hideBelow));

    OnCommand(IDC_OUTPUT_CHOOSE_FIXED, [this] { EditElementListField(*this, IDC_OUTPUT_FIXED, m_services); });
    OnCommand(IDC_OUTPUT_CHOOSE_HIDDEN, [this] { EditElementListField(*this, IDC_OUTPUT_HIDDEN, m_services); });
    OnCommand(IDC_OUTPUT_ELEMENT_LIMITS, [this] { EditElementLimits(); });
}

void CReportOutputSettingsDialog::DoDataExchange(CDataExchange& exchange) {
    exchange.Index(IDC_OUTPUT_PRECISION, m_edited.reportPrecision);
    exchange.Check(IDC_OUTPUT_SMART_DECIMALS, m_edited.smartDecimals);
    exchange.Check(IDC_OUTPUT_OTHER_FOUND, m_edited.showOtherFound);
    exchange.Check(IDC_OUTPUT_SORT_FIXED, m_edited.sortFixed);
    exchange.Check(IDC_OUTPUT_DETECTION_LIMITS, m_edited.printDetectionLimits);
    exchange.Check(IDC_OUTPUT_HIDE_UNCERTAIN, m_edited.hideBelowUncertainty);
    exchange.Check(IDC_OUTPUT_SCALE_OTHERS, m_edited.scaleOthersAfterHide);
}

void CReportOutputSettingsDialog::EditElementLimits() {
    TElementValuePairs limits;
    for (const auto& [number, limit] : m_edited.hideElementsBelow)
        limits.push_back({number, limit});
    if (CHideElementsBelowDialog(this, m_services, m_limitCaption, limits).DoModal() != IDOK)
        return;
    m_edited.hideElementsBelow.clear();
    for (const TElementValuePair& limit : limits)
        m_edited.hideElementsBelow[limit.number] = limit.value;
}

void CReportOutputSettingsDialog::OnOK() {
    const bool hasFixed = IsChecked(IDC_OUTPUT_USE_FIXED);
    const std::optional<TElementList> fixed = hasFixed ? ReadElementListField(*this, IDC_OUTPUT_FIXED) : TElementList();
    const std::optional<TElementList> hidden = fixed ? ReadElementListField(*this, IDC_OUTPUT_HIDDEN) : std::nullopt;
    if (!hidden)
        return;
    const std::optional<double> hideBelow =
        TrimText(GetText(IDC_OUTPUT_HIDE_BELOW)).empty() ? 0 : ReadReal(IDC_OUTPUT_HIDE_BELOW);
    if (!hideBelow || *hideBelow < 0)
        return ShowControlError(*Control(IDC_OUTPUT_HIDE_BELOW), {IDS_NEED_NUMBER_FROM_ZERO});
    if (!UpdateData())
        return;

    m_edited.hideUncertainty = !IsChecked(IDC_OUTPUT_UNCERTAINTY);
    m_edited.fixedElements = *fixed;
    m_edited.showOtherFound &= hasFixed;
    m_edited.sortFixed &= hasFixed;
    m_edited.hiddenElements = *hidden;
    m_edited.hideBelow = *hideBelow;
    TReportOutputSettings shown = m_settings;
    shown.ChangeUnit(m_edited.settingsUnit, GetUnitTable());
    if (m_edited != shown) // else the limits also keep their unit
        m_settings = m_edited;
    EndDialog(IDOK);
}

bool ShowReportOutputSettings(QWidget* parent, const TServices& services, std::string_view productName,
                              std::string_view unit, TReportOutputSettings& settings) {
    return services.rights.CheckProductRight() &&
           CReportOutputSettingsDialog(parent, services, productName, unit, settings).DoModal() == IDOK;
}
