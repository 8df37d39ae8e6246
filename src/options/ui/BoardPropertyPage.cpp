#include "options/ui/ProductPages.h"

#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "common/ui/ComboLists.h"
#include "options/Ids.h"
#include "products/TaskConditions.h"

#include <QComboBox>

static constexpr int32_t MOST_COUNTS = 500000000;
static constexpr int32_t LONGEST_REFRESH_PERIOD = 300;
static constexpr double HIGHEST_LIGHT_PERCENTAGE = 1500;
static constexpr double LONGEST_HELIUM_WAIT = 30;

CBoardPropertyPage::CBoardPropertyPage(CSAPrefsDialog& dialog, CProductOptions& options)
    : CSAPrefsSubDlg(IDD_PAGE_ACQUISITION, IDS_PAGE_ACQUISITION, dialog), m_options(options) {
    FillComboFromList(LoadText(IDS_BASE_PORTS), '|', *Control<QComboBox>(IDC_BOARD_BASE_PORT));
    FillComboFromList(LoadText(IDS_BOARD_VERSIONS), '|', *Control<QComboBox>(IDC_BOARD_VERSION));

    connect(&options, &CProductOptions::TaskTypeChanged, this, &CBoardPropertyPage::UpdateControls);
    for (const int id : {IDC_BOARD_AUTO_STOP, IDC_BOARD_BY_LIVE_TIME, IDC_BOARD_BY_REAL_TIME, IDC_BOARD_BY_MAX_COUNT,
                         IDC_BOARD_BY_WINDOW})
        OnCommand(id, [this] { UpdateControls(); });
    OnCommand(IDC_BOARD_DEFAULTS, [this] { SetDefaults(); });
}

void CBoardPropertyPage::DoDataExchange(CDataExchange& exchange) {
    TAcquisitionSettings& values = m_options.acquisition;
    const int32_t maxTimer = Get(Dialog().Services().settings, LONGEST_TIME);
    exchange.Check(IDC_BOARD_AUTO_STOP, values.autoStop);
    exchange.Radio(IDC_BOARD_BY_LIVE_TIME, values.stopCondition);
    ExchangeInt(exchange, IDC_BOARD_LIVE_TIME, values.liveTime, 1, maxTimer);
    ExchangeInt(exchange, IDC_BOARD_REAL_TIME, values.realTime, 1, maxTimer);
    ExchangeInt(exchange, IDC_BOARD_MAX_COUNT, values.maxCount, 0, MOST_COUNTS);
    ExchangeInt(exchange, IDC_BOARD_WINDOW_COUNTS, values.windowCounts, 0, MOST_COUNTS);
    ExchangeRange(exchange, IDC_BOARD_WINDOW_FROM, values.windowFrom, IDC_BOARD_WINDOW_TO, values.windowTo);
    ExchangeReal(exchange, IDC_BOARD_LIGHT_PERCENTAGE, values.lightPercentage, 0, HIGHEST_LIGHT_PERCENTAGE);
    ExchangeReal(exchange, IDC_BOARD_HELIUM_WAIT, values.heliumWait, 1, LONGEST_HELIUM_WAIT);
    ExchangeInt(exchange, IDC_BOARD_REFRESH, values.refreshPeriod, 1, LONGEST_REFRESH_PERIOD);
    ExchangeBoard(exchange.IsSaving());
    UpdateControls();
}

// A stored value that its list does not have shows as none, and stays until the user chooses one.
void CBoardPropertyPage::ExchangeBoard(bool save) {
    TAcquisitionSettings& values = m_options.acquisition;
    if (!save) {
        SetText(IDC_BOARD_BASE_PORT, SafeFormat("%X", values.basePort));
        SetText(IDC_BOARD_VERSION, values.boardVersion);
        return;
    }
    if (GetIndex(IDC_BOARD_BASE_PORT) >= 0)
        values.basePort = Control<QComboBox>(IDC_BOARD_BASE_PORT)->currentText().toInt(nullptr, 16);
    if (GetIndex(IDC_BOARD_VERSION) >= 0)
        values.boardVersion = GetText(IDC_BOARD_VERSION);
}

void CBoardPropertyPage::SetDefaults() {
    m_options.acquisition = ReadSettings<TAcquisitionSettings>(m_options.MakeDefaults());
    m_options.acquisition.heliumWait =
        RoundToNearestInt(GetProfileLimit(m_options.GetPagesProfile(), EProfileLimit::LightReadyTime));
    UpdateData(false);
}

void CBoardPropertyPage::UpdateControls() {
    Enable({IDC_BOARD_STOP_RULES}, IsChecked(IDC_BOARD_AUTO_STOP));
    Enable({IDC_BOARD_LIVE_TIME}, IsChecked(IDC_BOARD_BY_LIVE_TIME));
    Enable({IDC_BOARD_REAL_TIME}, IsChecked(IDC_BOARD_BY_REAL_TIME));
    Enable({IDC_BOARD_MAX_COUNT}, IsChecked(IDC_BOARD_BY_MAX_COUNT));
    Enable({IDC_BOARD_WINDOW_COUNTS, IDC_BOARD_WINDOW_FROM, IDC_BOARD_WINDOW_TO}, IsChecked(IDC_BOARD_BY_WINDOW));
    Enable({IDC_BOARD_LIGHT}, TaskUsesLightConditions(m_options.xray.task));
}
