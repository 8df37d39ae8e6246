#include "camera/ui/CalibrateXraySpotsDialog.h"

#include "camera/Ids.h"
#include "camera/ui/CollimatorEditors.h"
#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/HotEdit.h"
#include "common/ui/ListRows.h"
#include "platform/ui/QtText.h"

#include <QHeaderView>

CCalibrateXraySpotsDialog::CCalibrateXraySpotsDialog(QWidget* parent, TGeometryRig& rig)
    : CCalibrateCameraBaseDialog(IDD_XRAY_SPOTS, parent, rig), m_set(m_profile), m_list(SetUpList(IDS_SPOT_COLUMNS)) {
    ShowNumber(IDC_SPOTS_EDGE, Get(rig.services.settings, SPOT_EDGE));
    SetChecked(IDC_SPOTS_IGNORE_FLARE, Get(rig.services.settings, IGNORE_EDGE_FLARE));
    m_list.header()->setSectionResizeMode(QHeaderView::Stretch);
    m_list.header()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    FillSpotList();

    connect(new CHotEdit(m_list), &CHotEdit::Activated, this,
            [this](QTreeWidgetItem* item) { EditSpotManually(m_list.indexOfTopLevelItem(item)); });
    OnCommand(IDC_GEOMETRY_WRITE, [this] { WriteToDevice(m_set.profile); });
}

void CCalibrateXraySpotsDialog::SaveSettings() {
    if (const std::optional<TSpotSettings> spots = ReadSpotSettings(EMessages::No)) {
        (void)Set(m_rig.services.settings, SPOT_EDGE, spots->edgeFraction);
        (void)Set(m_rig.services.settings, IGNORE_EDGE_FLARE, spots->ignoresEdgeFlare);
    }
}

void CCalibrateXraySpotsDialog::EnableControls() {
    CCalibrateCameraBaseDialog::EnableControls();
    Enable({IDC_SPOTS_EDGE, IDC_SPOTS_IGNORE_FLARE}, !IsRunning());
}

std::optional<TSpotSettings> CCalibrateXraySpotsDialog::ReadSpotSettings(EMessages messages) const {
    const std::optional<double> edge = ReadPositive(IDC_SPOTS_EDGE, messages);
    return edge ? std::optional(TSpotSettings{*edge, IsChecked(IDC_SPOTS_IGNORE_FLARE)}) : std::nullopt;
}

bool CCalibrateXraySpotsDialog::ReadSpotSelection() {
    for (int row = 0; row < m_list.topLevelItemCount(); ++row)
        m_set.entries[row].isSelected = IsTicked(*m_list.topLevelItem(row));
    return std::ranges::any_of(m_set.entries, &TSpotCalibration::isSelected);
}

void CCalibrateXraySpotsDialog::FillSpotList() {
    for (int row = 0; row < std::ssize(m_set.entries); ++row) {
        const TSpotCalibration& entry = m_set.entries[row];
        const TProfileCollimator& collimator = m_set.CollimatorOf(entry);
        const auto [offset, size] = GetCollimatorSpot(collimator);
        QTreeWidgetItem* item =
            row < m_list.topLevelItemCount() ? m_list.topLevelItem(row) : new QTreeWidgetItem(&m_list);
        int column = 0;
        Tick(*item, entry.isSelected, column);
        item->setText(++column, QtText(FormatCollimatorName(m_set.profile, entry.collimator)));
        for (const double length : {size.width(), size.height(), offset.x(), offset.y()})
            item->setText(++column, QtText(FormatDoubleFixed(length, 2)));
        item->setText(++column, QtText(FormatDoubleFixed(collimator.spotRot, 1)));
    }
    EnableControls();
}

void CCalibrateXraySpotsDialog::Run() {
    const std::optional<TSpotSettings> settings = ReadSpotSettings(EMessages::Yes);
    if (!settings)
        return;
    if (!ReadSpotSelection() && !m_set.entries.empty())
        return ShowFieldError(m_list, IDS_NO_COLLIMATOR_TICKED);
    RunStoppable([&](const std::stop_token& stop) { return RunSpotCalibration(m_rig, *settings, m_set, stop); });
    FillSpotList();
}

void CCalibrateXraySpotsDialog::EditSpotManually(int row) {
    TSpotCalibration& entry = m_set.entries[row];
    CCollimatorEditor editor(this, m_rig, m_set.profile, entry.collimator);
    if (editor.DoModal() != IDOK)
        return;
    m_set.CollimatorOf(entry) = editor.GetEntry();
    entry.state = TSpotCalibration::EState::Manual;
    entry.spotPicture = {};
    entry.aimPicture = editor.GetPicture();
    ReadSpotSelection();
    FillSpotList();
}
