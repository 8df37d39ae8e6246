#pragma once

#include "editor/FindAlloy.h"
#include "platform/ui/Dialog.h"

namespace Kez {

// What alloys are to be found: by text, or by the limits of their elements.
class CFindAlloyDialog : public CDialog {
    Q_OBJECT

  public:
    // The settings change with OK only.
    CFindAlloyDialog(QWidget* parent, const AlloysDB& db, TFindAlloySettings& settings);

    bool WantsAll() const { return m_wantsAll; } // all alloys that fit, not the next one

  protected:
    bool OnInitDialog() override;
    void OnOK() override;

  private:
    void ShowMode();
    bool ReadComposition(TFindAlloySettings& find);
    bool Read(TFindAlloySettings& find);

    const AlloysDB& m_db;
    TFindAlloySettings& m_settings;
    bool m_wantsAll = false;
};

} // namespace Kez
