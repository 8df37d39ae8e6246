#pragma once

#include "platform/Commands.h"
#include "services/Services.h"

#include <QObject>

class COpenSpectra;
class CWyvDoc;
enum class EDoubt;

// The main window's commands that analyse the active spectrum or calibrate by it. It also tells the user how an
// adjustment of the energy scale during an analysis has ended.
class CAnalysisCommands : public QObject, public CCommandTarget {
  public:
    CAnalysisCommands(const TServices& services, COpenSpectra& spectra);

  private:
    using TRule = std::function<TCommandState(const CWyvDoc&)>;
    // Without an active spectrum the command is grey.
    void OnSpectrumCommand(int id, std::function<void(CWyvDoc&)> handler, TRule rule);

    void AdjustCoefficients(CWyvDoc& document);
    void GenerateSpectrum(CWyvDoc& document);
    void ShowScaleAdvice(EDoubt doubt);
    void TakeBackScaleAdvice();

    TServices m_services;
    COpenSpectra& m_spectra;
};
