#pragma once

#include "series/SampleChanger.h"
#include "series/ui/RunSetupDialog.h"

// Asks which positions of the changer hold samples.
class CSampleChangerDialog final : public CRunSetupDialog {
  public:
    CSampleChangerDialog(QWidget* parent, const TServices& services);

  private:
    void ShowSetup(bool restoresDefaults) override;
    std::optional<TSampleRun> ReadSamples() override;
    TStatus StoreSetup(const TSampleRun& run) override;
    bool IsEditable(const QTreeWidgetItem& row) const override;
    void OnPaste() override;
    void OnCancel() override;

    TSampleChangerSetup DefaultSetup() const;
    TSampleChangerSetup ReadSetup();
    template<class TVisit>
    void ForEachUsableRow(TVisit visit);
    enum class ETypedNames { Keep, Replace };
    void ApplyTemplate(ETypedNames typed = ETypedNames::Replace);

    std::vector<TSampleChangerPosition> m_opened; // as the window has opened
};
