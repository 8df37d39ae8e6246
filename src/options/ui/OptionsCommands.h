#pragma once

#include "platform/Commands.h"
#include "services/Services.h"

class AlloyDbList;
class COpenSpectra;

// The main window's commands that open the options dialog.
class COptionsCommands : public CCommandTarget {
  public:
    // All three outlive it.
    COptionsCommands(const TServices& services, const COpenSpectra& spectra, AlloyDbList& alloys);
};
