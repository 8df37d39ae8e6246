#pragma once

#include "device/DppSession.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/SafeFileDialog.h"

// The fields of one kind of pulse processor.
class CDppSettingsClientDialog final : public CDialog {
  public:
    CDppSettingsClientDialog(EDppKind kind, QWidget* parent);

    static int GetTemplateId(EDppKind kind);

    // Both take a block of the page's kind.
    void ShowSettings(const TDppSettingsBlock& block);
    // The block with the page's values. None: a field is wrong, and the user has been shown which.
    std::optional<TDppSettingsBlock> CollectSettings(const TDppSettingsBlock& block);

  private:
    void UpdateComplement();
    void UpdateSwitchDependentControls();

    EDppKind m_kind;
};

// The window in which a service engineer reads, edits and writes the slots of the pulse processor.
class CDppSettingsHostDialog final : public CDialog {
  public:
    CDppSettingsHostDialog(TServices& services, CDeviceManager& devices, std::function<bool()> isMeasuring,
                           QWidget* parent);

    // Also to be called when a measurement may have begun or ended.
    void UpdateControls();

  private:
    bool OnInitDialog() override;
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

    void ShowBlock();
    std::optional<TDppSettingsBlock> CollectSettings();
    void OnWriteSlot();
    void OnExport();
    void OnImport();
    std::optional<std::filesystem::path> AskFile(EFileDialog kind, const std::string& name);
    void Report(const TStatus& status);

    TServices& m_services;
    CDeviceManager& m_devices;
    CDppSession m_session;
    std::unique_ptr<CDialog> m_page; // null until the first read has been answered
};
