#pragma once

#include "camera/CalibrationArchive.h"
#include "camera/GeometryRig.h"
#include "platform/ui/Dialog.h"

#include <stop_token>

class QTreeWidget;

// What the four calibrations share: a copy of the instrument's profile, Run and Stop, and the archive. While a run goes
// on, Escape stops it, and closing the window stops it first.
class CCalibrateCameraBaseDialog : public CDialog {
  public:
    bool IsRunning() const { return m_run.has_value(); }
    void done(int result) override;

  protected:
    CCalibrateCameraBaseDialog(int id, QWidget* parent, TGeometryRig& rig);

    virtual void Run() = 0;
    virtual bool HasResult() const = 0;
    virtual TArchiveFiles MakeFiles() const = 0; // of the result
    // What is lost with the window until it is in the instrument or the archive. Null: nothing.
    virtual const THardwareProfile* CalibratedProfile() const { return nullptr; }
    virtual void SaveSettings() = 0; // those that can be read
    virtual void EnableControls();

    // For work that handles events until its token stops it. Shows its failure.
    void RunStoppable(const std::function<std::optional<TGeometryFailure>(const std::stop_token&)>& work);
    void ShowFailure(const TGeometryFailure& failure);
    // False when it has failed; the user knows.
    bool WriteToDevice(const THardwareProfile& profile);

    enum class EMessages { No, Yes };
    // A number above 0.
    std::optional<double> ReadPositive(int id, EMessages messages) const;
    void ShowNumber(int id, double value);
    // Gives the list of results a column for the check boxes, and those of a text like "Name|Size|".
    QTreeWidget& SetUpList(int titles);

    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    void OnHelp() override;
    void closeEvent(QCloseEvent* event) override;

    TGeometryRig& m_rig;
    const THardwareProfile m_profile;

  private:
    void RequestStop();
    void OnAutoArchiveToggled();
    void OnBrowseArchive();
    TCalibrationArchive ReadArchiveSettings() const;
    bool ProvideFolder(const std::filesystem::path& folder);
    void SaveToArchive();
    bool MayDiscardResult();

    THardwareProfile m_keptProfile; // the newest that the instrument or the archive has
    std::optional<std::stop_source> m_run;
    bool m_closesAfterRun = false;
};
