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

int CDppSettingsClientDialog::GetTemplateId(EDppKind kind) {
    constexpr int BY_KIND[] = {IDD_DPP_FAST_ADC, IDD_DPP_VERSION_1, IDD_DPP_VERSION_2, IDD_DPP_VERSION_3,
                               IDD_DPP_VERSION_4};
    return BY_KIND[static_cast<size_t>(kind)];
}

CDppSettingsClientDialog::CDppSettingsClientDialog(EDppKind kind, QWidget* parent)
    : CDialog(GetTemplateId(kind), parent), m_kind(kind) {
    for (const TComplementPair& pair : DppComplementPairs(kind))
        OnChange(FieldOf(pair.leading), [this] { UpdateComplement(); });
    for (const EDppParameter parameter : DppInputs(kind))
        if (IsDppList(parameter))
            OnChange(FieldOf(parameter), [this] { UpdateSwitchDependentControls(); });
}

void CDppSettingsClientDialog::ShowSettings(const TDppSettingsBlock& block) {
    for (const auto& [parameter, entry] : DppEntriesOf(block)) {
        if (IsDppList(parameter))
            SetIndex(FieldOf(parameter), ParseInt(entry).value_or(-1));
        else
            SetText(FieldOf(parameter), entry);
    }
    UpdateComplement();
    UpdateSwitchDependentControls();
}

std::optional<TDppSettingsBlock> CDppSettingsClientDialog::CollectSettings(const TDppSettingsBlock& block) {
    TDppEntries entries;
    for (const EDppParameter parameter : DppInputs(m_kind))
        entries[parameter] =
            IsDppList(parameter) ? std::to_string(GetIndex(FieldOf(parameter))) : GetText(FieldOf(parameter));
    const auto collected = CollectDppSettings(entries, block);
    if (const auto* wrong = std::get_if<TDppWrongEntry>(&collected)) {
        ShowFieldError(*Control(FieldOf(wrong->parameter)), IDS_VALUE_NOT_VALID);
        return std::nullopt;
    }
    return std::get<TDppSettingsBlock>(collected);
}

void CDppSettingsClientDialog::UpdateComplement() {
    for (const TComplementPair& pair : DppComplementPairs(m_kind))
        SetText(FieldOf(pair.partner), ComplementText(GetText(FieldOf(pair.leading))));
}

void CDppSettingsClientDialog::UpdateSwitchDependentControls() {
    using enum EDppParameter;
    constexpr int ROW_FIXED = 0;
    constexpr int ROW_ON = 1;
    if (m_kind != EDppKind::Adc2_3)
        return;
    const bool followsEdge = GetIndex(FieldOf(EdgeMode)) == ROW_ON;
    Enable({FieldOf(EdgeParameter)}, followsEdge);
    SetText(IDC_DPP_SLOW_TIME_LABEL, LoadText(followsEdge ? IDS_DPP_TIMEOUT : IDS_DPP_SLOW_TIME));
    Enable({FieldOf(SlowK1End), FieldOf(SlowStep)}, GetIndex(FieldOf(K1Stepping)) == ROW_ON);
    Enable({FieldOf(FixedBaseLine)}, GetIndex(FieldOf(BaseLineMode)) == ROW_FIXED);
    Enable({FieldOf(FeedbackCoefficient), FieldOf(FeedbackStartTime)}, GetIndex(FieldOf(Feedback)) == ROW_ON);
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
