#pragma once

#include "platform/ui/Dialog.h"
#include "products/ProductSession.h"

#include <filesystem>
#include <string>

// Asks for another reference database when that of a product cannot be used. IDOK: with one that can be. IDCANCEL: the
// user leaves the product as it is, because another database would cost its calibration.
class CChangeDatabaseDialog : public CDialog {
  public:
    CChangeDatabaseDialog(QWidget* parent, CProductSession& session, const std::string& product,
                          std::filesystem::path former);

    // The choice; the former one when it could be mended.
    const std::filesystem::path& GetDatabase() const { return m_database; }

  protected:
    bool OnInitDialog() override;
    void OnOK() override {}

  private:
    void Browse();
    void Use(const std::filesystem::path& database);

    CProductSession& m_session;
    std::filesystem::path m_database;
    std::filesystem::path m_proposed;
};
