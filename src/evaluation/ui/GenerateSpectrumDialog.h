#pragma once

#include "evaluation/SyntheticSpectrum.h"
#include "periodic/ui/ElementValueGrid.h"
#include "platform/ui/Dialog.h"

// Asks for the composition and the factor of a synthetic spectrum, beginning with those of the last time.
class CGenerateSpectrumDialog : public CDialog {
  public:
    CGenerateSpectrumDialog(QWidget* parent, const TServices& services, std::string_view title,
                            TSyntheticSample& sample);

  protected:
    void OnOK() override;

  private:
    std::optional<double> ReadFactor() const;
    void ShowFactor(std::optional<double> factor);
    std::optional<TSyntheticSample> ReadStrictly();
    std::optional<std::filesystem::path> ChooseFile(bool toSave);
    void TellOfFailure(const TStatus& stored);

    void ChooseFromTable();
    void Load();
    void Save();
    void StopSubtractingBackground();

    TServices m_services;
    TSyntheticSample& m_sample;
    CElementValueGrid m_grid;
};
