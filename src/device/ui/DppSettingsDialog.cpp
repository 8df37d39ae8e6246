#include "device/ui/DppSettingsDialog.h"

#include "common/Ids.h"
#include "common/Paths.h"
#include "common/ui/BalloonMsg.h"
#include "device/DppEntries.h"
#include "device/Ids.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QScreen>

#include <algorithm>

// The field of each parameter that the user sees.
static int ControlOf(EDppParameter parameter) {
    using enum EDppParameter;
    constexpr std::pair<EDppParameter, int> CONTROLS[] = {
        {StartLevel, IDC_DPP_START_LEVEL},
        {ResetLevel, IDC_DPP_RESET_LEVEL},
        {FastMinimum, IDC_DPP_FAST_MINIMUM},
        {FastMaximum, IDC_DPP_FAST_MAXIMUM},
        {SlowK1, IDC_DPP_SLOW_K1},
        {SlowK2, IDC_DPP_SLOW_K2},
        {DeadTime, IDC_DPP_DEAD_TIME},
        {SampleTime, IDC_DPP_SAMPLE_TIME},
        {BaseLineTime, IDC_DPP_BASE_LINE_TIME},
        {FastLength, IDC_DPP_FAST_LENGTH},
        {ResetTime, IDC_DPP_RESET_TIME},
        {RawDelay, IDC_DPP_RAW_DELAY},
        {FixedBaseLine, IDC_DPP_FIXED_BASE_LINE},
        {SlowTime, IDC_DPP_SLOW_TIME},
        {BaseLineMode, IDC_DPP_BASE_LINE_MODE},
        {AdcFrequency, IDC_DPP_ADC_FREQUENCY},
        {Gain, IDC_DPP_GAIN},
        {Channels, IDC_DPP_CHANNELS},
        {BaseLineK1, IDC_DPP_BASE_LINE_K1},
        {BaseLineK2, IDC_DPP_BASE_LINE_K2},
        {AmpResetTime, IDC_DPP_AMP_RESET_TIME},
        {AmpResetDelay, IDC_DPP_AMP_RESET_DELAY},
        {Tau, IDC_DPP_TAU},
        {FastIntegral, IDC_DPP_FAST_INTEGRAL},
        {FastPoints, IDC_DPP_FAST_POINTS},
        {SlowEdge, IDC_DPP_SLOW_EDGE},
        {NextPulseTime, IDC_DPP_NEXT_PULSE_TIME},
        {BottomDiscriminator, IDC_DPP_BOTTOM_DISCRIMINATOR},
        {TopDiscriminator, IDC_DPP_TOP_DISCRIMINATOR},
        {FastRejectTime, IDC_DPP_FAST_REJECT_TIME},
        {Feedback, IDC_DPP_FEEDBACK},
        {FeedbackCoefficient, IDC_DPP_FEEDBACK_COEFFICIENT},
        {FeedbackStartTime, IDC_DPP_FEEDBACK_START_TIME},
        {EdgeMode, IDC_DPP_EDGE_MODE},
        {EdgeParameter, IDC_DPP_EDGE_PARAMETER},
        {K1Stepping, IDC_DPP_K1_STEPPING},
        {SlowK1End, IDC_DPP_SLOW_K1_END},
        {SlowStep, IDC_DPP_SLOW_STEP},
        {EnergyScale, IDC_DPP_ENERGY_SCALE},
        {BaseLineOffset, IDC_DPP_BASE_LINE_OFFSET},
    };
    return std::ranges::find(CONTROLS, parameter, &std::pair<EDppParameter, int>::first)->second;
}

int CDppSettingsClientDialog::GetTemplateId(EDppKind kind) {
    constexpr int BY_KIND[] = {IDD_DPP_FAST_ADC, IDD_DPP_VERSION_1, IDD_DPP_VERSION_2, IDD_DPP_VERSION_3,
                               IDD_DPP_VERSION_4};
    return BY_KIND[static_cast<size_t>(kind)];
}

CDppSettingsClientDialog::CDppSettingsClientDialog(EDppKind kind, QWidget* parent)
    : CDialog(GetTemplateId(kind), parent), m_kind(kind) {
    for (const TComplementPair& pair : DppComplementPairs(kind))
        OnChange(ControlOf(pair.leading), [this] { UpdateComplement(); });
    for (const EDppParameter parameter : DppInputs(kind))
        if (IsDppList(parameter))
            OnChange(ControlOf(parameter), [this] { UpdateSwitchDependentControls(); });
}

void CDppSettingsClientDialog::ShowSettings(const TDppSettingsBlock& block) {
    for (const auto& [parameter, entry] : DppEntriesOf(block)) {
        if (IsDppList(parameter))
            SetIndex(ControlOf(parameter), ParseInt(entry).value_or(-1));
        else
            SetText(ControlOf(parameter), entry);
    }
    UpdateComplement();
    UpdateSwitchDependentControls();
}

std::optional<TDppSettingsBlock> CDppSettingsClientDialog::CollectSettings(const TDppSettingsBlock& block) {
    TDppEntries entries;
    for (const EDppParameter parameter : DppInputs(m_kind))
        entries[parameter] =
            IsDppList(parameter) ? std::to_string(GetIndex(ControlOf(parameter))) : GetText(ControlOf(parameter));
    const auto collected = CollectDppSettings(entries, block);
    if (const auto* wrong = std::get_if<TDppWrongEntry>(&collected)) {
        ShowFieldError(*Control(ControlOf(wrong->parameter)), IDS_VALUE_NOT_VALID);
        return std::nullopt;
    }
    return std::get<TDppSettingsBlock>(collected);
}

void CDppSettingsClientDialog::UpdateComplement() {
    for (const TComplementPair& pair : DppComplementPairs(m_kind))
        SetText(ControlOf(pair.partner), ComplementText(GetText(ControlOf(pair.leading))));
}

void CDppSettingsClientDialog::UpdateSwitchDependentControls() {
    constexpr int ROW_FIXED = 0;
    constexpr int ROW_ON = 1;
    if (m_kind != EDppKind::Adc2_3)
        return;
    const bool followsEdge = GetIndex(IDC_DPP_EDGE_MODE) == ROW_ON;
    Enable({IDC_DPP_EDGE_PARAMETER}, followsEdge);
    SetText(IDC_DPP_SLOW_TIME_LABEL, LoadText(followsEdge ? IDS_DPP_TIMEOUT : IDS_DPP_SLOW_TIME));
    Enable({IDC_DPP_SLOW_K1_END, IDC_DPP_SLOW_STEP}, GetIndex(IDC_DPP_K1_STEPPING) == ROW_ON);
    Enable({IDC_DPP_FIXED_BASE_LINE}, GetIndex(IDC_DPP_BASE_LINE_MODE) == ROW_FIXED);
    Enable({IDC_DPP_FEEDBACK_COEFFICIENT, IDC_DPP_FEEDBACK_START_TIME}, GetIndex(IDC_DPP_FEEDBACK) == ROW_ON);
}

CDppSettingsHostDialog::CDppSettingsHostDialog(TServices& services, CDeviceManager& devices,
                                               std::function<bool()> isMeasuring, QWidget* parent)
    : CDialog(IDD_DPP_SETTINGS, parent), m_services(services), m_devices(devices),
      m_session(services, devices, std::move(isMeasuring)) {
    QWidget* place = Control(IDC_DPP_PAGE);
    if (!place->layout())
        (new QVBoxLayout(place))->setContentsMargins({});

    OnCommand(IDC_DPP_READ, [this] { m_session.ReadSlot(); });
    OnCommand(IDC_DPP_WRITE, [this] { OnWriteSlot(); });
    OnCommand(IDC_DPP_EXPORT, [this] { OnExport(); });
    OnCommand(IDC_DPP_IMPORT, [this] { OnImport(); });
    OnCommands(IDC_DPP_SLOT_FIRST, IDC_DPP_SLOT_LAST,
               [this](int id) { m_session.ChooseSlot(id - IDC_DPP_SLOT_FIRST); });
    connect(&m_session, &CDppSession::BlockChanged, this, &CDppSettingsHostDialog::ShowBlock);
    connect(&m_session, &CDppSession::StateChanged, this, &CDppSettingsHostDialog::UpdateControls);
}

bool CDppSettingsHostDialog::OnInitDialog() {
    m_session.ReadSlot();
    return true;
}

// Neither key may close the window or send anything.
void CDppSettingsHostDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Escape && event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        CDialog::keyPressEvent(event);
}

// The window grows when a page comes, and its buttons must stay on the screen.
void CDppSettingsHostDialog::resizeEvent(QResizeEvent* event) {
    CDialog::resizeEvent(event);
    const QRect room = screen()->availableGeometry();
    const QPoint overhang = frameGeometry().bottomRight() - room.bottomRight();
    if (isVisible() && (overhang.x() > 0 || overhang.y() > 0))
        move(std::max(x() - std::max(overhang.x(), 0), room.left()),
             std::max(y() - std::max(overhang.y(), 0), room.top()));
}

void CDppSettingsHostDialog::ShowBlock() {
    const TDppSettingsBlock& block = m_session.Block();
    if (m_session.HasDevice() && block.data.empty())
        return m_page.reset();

    const std::optional<EDppKind> kind = DppKindOf(block);
    const int id = kind                    ? CDppSettingsClientDialog::GetTemplateId(*kind)
                   : m_session.HasDevice() ? IDD_DPP_UNSUPPORTED
                                           : IDD_DPP_NO_DEVICE;
    if (!m_page || m_page->Id() != id) {
        QWidget* place = Control(IDC_DPP_PAGE);
        m_page = kind ? std::make_unique<CDppSettingsClientDialog>(*kind, place) : std::make_unique<CDialog>(id, place);
        place->layout()->addWidget(m_page.get());
        m_page->TabAt(*place);
        m_page->show();
    }
    if (kind)
        static_cast<CDppSettingsClientDialog&>(*m_page).ShowSettings(block);
}

void CDppSettingsHostDialog::UpdateControls() {
    int chosen = IDC_DPP_SLOT_OTHER;
    for (int id = IDC_DPP_SLOT_FIRST; id <= IDC_DPP_SLOT_LAST; ++id) {
        const int slot = id - IDC_DPP_SLOT_FIRST;
        Show({id}, slot < m_session.SlotCount());
        if (slot == m_session.Slot())
            chosen = id;
    }
    SetChecked(chosen, true);
    const bool hasFields = DppKindOf(m_session.Block()).has_value();
    Show({IDC_DPP_SLOTS}, m_session.HasDevice());
    Show({IDC_DPP_MEASURING}, hasFields && m_session.IsMeasuring());
    Enable({IDC_DPP_EXPORT, IDC_DPP_IMPORT}, hasFields);
    Enable({IDC_DPP_WRITE}, m_session.CanWrite());
}

std::optional<TDppSettingsBlock> CDppSettingsHostDialog::CollectSettings() {
    auto* page = dynamic_cast<CDppSettingsClientDialog*>(m_page.get());
    return page ? page->CollectSettings(m_session.Block()) : std::nullopt;
}

void CDppSettingsHostDialog::OnWriteSlot() {
    if (const std::optional<TDppSettingsBlock> block = CollectSettings())
        m_session.WriteSlot(*block);
}

void CDppSettingsHostDialog::OnExport() {
    const std::optional<TDppSettingsBlock> block = CollectSettings();
    if (!block)
        return;
    const std::string name =
        SafeFormat(LoadText(IDS_DPP_FILE_NAME), m_devices.GetProfile().serial, block->slot + 1, block->version);
    if (const auto path = AskFile(EFileDialog::Save, ReplaceInvalidFileNameChars(name)))
        Report(ExportDppSettings(*block, *path));
}

void CDppSettingsHostDialog::OnImport() {
    if (const auto path = AskFile(EFileDialog::Open, {}))
        Report(m_session.Import(*path));
}

std::optional<std::filesystem::path> CDppSettingsHostDialog::AskFile(EFileDialog kind, const std::string& name) {
    const std::string extension = std::filesystem::path(LoadText(IDS_DPP_FILE_NAME)).extension().string();
    CSafeFileDialog dialog(kind, extension, name, LoadText(IDS_DPP_FILE_FILTER), this);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetPathName()) : std::nullopt;
}

void CDppSettingsHostDialog::Report(const TStatus& status) {
    if (!status)
        m_services.questions.Tell(status.Error());
}
