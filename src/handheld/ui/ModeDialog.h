#pragma once

#include "handheld/ModeList.h"
#include "handheld/ui/HandheldDialog.h"

class CImportedProducts;

// Lets the user pick a mode of the handheld: to import it, or, without a place for products, to delete one of those
// that the desktop has sent.
class CSpraxCePdaDialog : public CHandheldDialog {
  public:
    CSpraxCePdaDialog(QWidget* parent, CQuestions& questions, CImportedProducts* products);

    // None unless a mode was imported.
    const std::optional<TMessageText>& ImportMessage() const { return m_importMessage; }

  protected:
    void OnRefresh() override;
    void OnOK() override;
    void OnCancel() override;

  private:
    const THandheldMode* SelectedMode() const;
    bool IsReady() const;
    void ReadModes();
    void ShowModes(std::string_view preferred);
    void OnModeChanged();
    void UpdateReadyState();
    void Import();
    void Delete();

    CImportedProducts* m_products;
    std::vector<THandheldMode> m_modes;
    std::optional<TMessageText> m_importMessage;
    bool m_hasDeleted = false;
};
