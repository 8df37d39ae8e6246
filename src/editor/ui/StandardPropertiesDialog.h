#pragma once

#include "editor/OpenAlloysDb.h"
#include "platform/ui/Dialog.h"

namespace Kez {

// Changes a standard, or makes a new one.
class CStandardPropertiesDialog : public CDialog {
    Q_OBJECT

  public:
    // Null for a new one, which begins with the name.
    CStandardPropertiesDialog(QWidget* parent, COpenAlloysDb& db, Standard* standard, std::string_view name = {});

    Standard* GetStandard() const { return m_standard; } // after OK

  protected:
    void OnOK() override;

  private:
    COpenAlloysDb& m_db;
    Standard* m_standard;
};

} // namespace Kez
