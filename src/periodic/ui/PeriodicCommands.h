#pragma once

#include "platform/Commands.h"
#include "services/Services.h"

class COpenSpectra;

// The main window's commands for the marked elements of spectra.
class CPeriodicCommands : public CCommandTarget {
  public:
    CPeriodicCommands(const TServices& services, COpenSpectra& spectra);

  private:
    void ShowPeriodicTable();
    void ToggleElementsFromProduct();

    TServices m_services;
    COpenSpectra& m_spectra;
};
