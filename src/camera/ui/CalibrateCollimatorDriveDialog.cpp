#include "camera/ui/CalibrateCollimatorDriveDialog.h"

#include "camera/Ids.h"
#include "camera/ui/CollimatorEditors.h"
#include "common/Ids.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/HotEdit.h"
#include "common/ui/ListRows.h"
#include "document/FilterText.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/QtText.h"
#include "products/ProductSession.h"

#include <QAbstractButton>

enum EDriveColumn { COLUMN_TICK, COLUMN_NAME, COLUMN_START, COLUMN_RESULT };

CCalibrateCollimatorDriveDialog::CCalibrateCollimatorDriveDialog(QWidget* parent, TGeometryRig& rig)
    : CCalibrateCameraBaseDialog(IDD_COLLIMATOR_DRIVE, parent, rig), m_set(m_profile),
      m_settings(LoadDriveSettings(rig.services.settings)), m_calibrationRegime(MakeDriveRegime(m_profile)),
      m_productRegime(MakeProductRegime(m_profile, rig.services.products.Registry().ActiveSettings())),
      m_list(SetUpList(IDS_DRIVE_COLUMNS)), m_cellEditor(new CHotEdit(m_list)) {
    for (const auto& [id, regime] :
         {std::pair(IDC_DRIVE_CALIBRATION_REGIME, m_calibrationRegime), {IDC_DRIVE_PRODUCT_REGIME, m_productRegime}}) {
        QString filter = QtText(FormatProfileFilterText(m_profile, regime.filter, false));
        SetCaption(id, SafeFormat(Control<QAbstractButton>(id)->text().toStdString(),
                                  filter.replace(u'&', QStringLiteral("&&")).toStdString(), regime.voltage,
                                  regime.current));
    }
    SetChecked(m_settings.usesProductRegime ? IDC_DRIVE_PRODUCT_REGIME : IDC_DRIVE_CALIBRATION_REGIME, true);
    SetText(IDC_DRIVE_STEP, std::to_string(m_settings.startStep));

    connect(&m_list, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem* item, int changed) {
        const bool isTicked = IsTicked(*item, COLUMN_TICK);
        const QBrush grey = palette().placeholderText();
        for (int column = COLUMN_NAME; changed == COLUMN_TICK && column <= COLUMN_RESULT; ++column)
            item->setData(column, Qt::ForegroundRole, isTicked ? QVariant() : grey);
    });
    m_list.setAllColumnsShowFocus(false); // F2 does one thing in the start position and another beside it
    connect(m_cellEditor, &CHotEdit::Activated, this,
            [this](QTreeWidgetItem* item, int column) { OnActivated(*item, column); });
    OnCommand(IDC_DRIVE_READ, [this] { ReadDrivePositions(); });
    OnCommand(IDC_DRIVE_LOAD_FILE, [this] { LoadSettingsFile(); });
    OnCommand(IDC_DRIVE_SAVE_FILE, [this] { SaveSettingsFile(); });
    FillDriveList();
    QMetaObject::invokeMethod(this, &CCalibrateCollimatorDriveDialog::ReadDrivePositions, Qt::QueuedConnection);
}

void CCalibrateCollimatorDriveDialog::SaveSettings() {
    ReadStartStep(EMessages::No);
    m_settings.usesProductRegime = IsChecked(IDC_DRIVE_PRODUCT_REGIME);
    SaveDriveSettings(m_rig.services.settings, m_settings);
}

bool CCalibrateCollimatorDriveDialog::HasResult() const {
    return std::ranges::any_of(m_set.entries, &TDrivePosition::hasResult);
}

void CCalibrateCollimatorDriveDialog::EnableControls() {
    CCalibrateCameraBaseDialog::EnableControls();
    Enable({IDC_DRIVE_STEP, IDC_DRIVE_READ, IDC_DRIVE_LOAD_FILE, IDC_DRIVE_SAVE_FILE, IDC_DRIVE_CALIBRATION_REGIME,
            IDC_DRIVE_PRODUCT_REGIME},
           !IsRunning());
}

const TCalibrationRegime& CCalibrateCollimatorDriveDialog::ChosenRegime() const {
    return IsChecked(IDC_DRIVE_PRODUCT_REGIME) ? m_productRegime : m_calibrationRegime;
}

bool CCalibrateCollimatorDriveDialog::ReadStartStep(EMessages messages) {
    const int step = ParseInt(TrimText(GetText(IDC_DRIVE_STEP))).value_or(0);
    if (step != 0)
        m_settings.startStep = step;
    else if (messages == EMessages::Yes)
        ShowFieldError(*Control(IDC_DRIVE_STEP), IDS_NONZERO_INTEGER_EXPECTED);
    return step != 0;
}

bool CCalibrateCollimatorDriveDialog::ReadDriveSelection() {
    m_cellEditor->Commit();
    for (int row = 0; row < m_list.topLevelItemCount(); ++row) {
        QTreeWidgetItem& item = *m_list.topLevelItem(row);
        TDrivePosition& entry = m_set.entries[row];
        entry.isSelected = IsTicked(item, COLUMN_TICK);
        if (!entry.isSelected)
            continue;
        const int start = ParseInt(TrimText(item.text(COLUMN_START).toStdString())).value_or(-1);
        if (start < 0 || start > HIGHEST_DRIVE_POSITION) {
            ShowListCellError(m_list, item, COLUMN_START,
                              {IDS_NUMBER_BETWEEN_EXPECTED, {"0", std::to_string(HIGHEST_DRIVE_POSITION)}});
            return false;
        }
        entry.start = start;
    }
    return true;
}

void CCalibrateCollimatorDriveDialog::FillDriveList() {
    m_list.clear();
    for (const TDrivePosition& entry : m_set.entries) {
        auto* item = new QTreeWidgetItem(&m_list);
        item->setCheckState(COLUMN_TICK, Qt::Checked);
        item->setText(COLUMN_NAME, QtText(FormatCollimatorName(m_profile, entry.collimator)));
        item->setText(COLUMN_START, QString::number(entry.start));
    }
    ShowResults();
    FitColumns(m_list);
}

void CCalibrateCollimatorDriveDialog::ShowResults() {
    for (int row = 0; row < m_list.topLevelItemCount(); ++row)
        m_list.topLevelItem(row)->setText(COLUMN_RESULT, QtText(m_set.entries[row].resultText));
    EnableControls();
}

void CCalibrateCollimatorDriveDialog::Run() {
    if (!ReadStartStep(EMessages::Yes) || !ReadDriveSelection())
        return;
    RunStoppable([this](const std::stop_token& stop) {
        return RunDriveSearch(
            m_rig, ChosenRegime(), m_settings.startStep, m_set, [this] { ShowResults(); }, stop);
    });
    ShowResults();
}

void CCalibrateCollimatorDriveDialog::OnActivated(QTreeWidgetItem& item, int column) {
    if (column != COLUMN_START)
        return EditDrivePosition(m_set.entries[m_list.indexOfTopLevelItem(&item)]);
    item.setCheckState(COLUMN_TICK, Qt::Checked);
    m_cellEditor->Edit(item, column);
}

void CCalibrateCollimatorDriveDialog::EditDrivePosition(TDrivePosition& entry) {
    if (const int obstacle = m_set.CheckDrivePreconditions())
        return m_rig.services.questions.Tell({obstacle});
    CCollimatorPositionEditor editor(this, m_rig, m_profile,
                                     RegimeForCollimator(m_profile, ChosenRegime(), entry.collimator), entry.sent);
    const bool isAccepted = editor.DoModal() == IDOK;
    entry.sent = editor.GetPosition();
    if (!isAccepted)
        return;
    entry.hasResult = true;
    entry.resultText = SafeFormat(LoadText(IDS_DRIVE_SET_MANUALLY), entry.sent);
    ShowResults();
}

void CCalibrateCollimatorDriveDialog::ReadDrivePositions() {
    auto wait = m_rig.services.questions.ShowWait();
    m_set.ReadDrivePositions(m_rig.devices);
    wait.reset();
    FillDriveList();
    if (const int obstacle = m_set.CheckDrivePreconditions())
        ShowBalloonAtWindow(Control(IDC_DRIVE_READ), {obstacle});
}

std::optional<std::filesystem::path> CCalibrateCollimatorDriveDialog::ChooseFile(EFileDialog kind) {
    CSafeFileDialog dialog(kind, LoadText(IDS_DRIVE_FILE_EXTENSION), m_settings.file, LoadText(IDS_DRIVE_FILE_FILTER),
                           this);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetPathName()) : std::nullopt;
}

void CCalibrateCollimatorDriveDialog::LoadSettingsFile() {
    const std::optional<std::filesystem::path> file = ChooseFile(EFileDialog::Open);
    if (!file)
        return;
    int step = 0;
    if (const TStatus loaded = LoadDriveFile(*file, step, m_set); !loaded)
        return m_rig.services.questions.Tell({IDS_FILE_NOT_READ, {file->string(), loaded.Error().text}});
    m_settings.file = *file;
    SetText(IDC_DRIVE_STEP, std::to_string(step));
    FillDriveList();
}

void CCalibrateCollimatorDriveDialog::SaveSettingsFile() {
    if (!ReadStartStep(EMessages::Yes) || !ReadDriveSelection())
        return;
    const std::optional<std::filesystem::path> file = ChooseFile(EFileDialog::Save);
    if (!file)
        return;
    if (const TStatus saved = SaveDriveFile(*file, m_settings.startStep, m_set); !saved)
        return m_rig.services.questions.Tell({IDS_FILE_NOT_WRITTEN, {file->string(), saved.Error().text}});
    m_settings.file = *file;
}
