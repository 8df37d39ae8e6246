#pragma once

#include "platform/Commands.h"

class AlloyDbList;
class CFrameWindow;
class CSpectrumWindows;
struct TServices;

// The commands that belong to the program as a whole.
class CAppCommands : public CCommandTarget {
  public:
    // Gives the frame's menu an item for each alloys database.
    CAppCommands(const TServices& services, CFrameWindow& frame, AlloyDbList& alloys);

  private:
    void FillAlloyDatabaseMenu();
    void OpenDataFolder();
    void ShowHardwareProfile();
    void OnStartExternalCommand();

    const TServices& m_services;
    CFrameWindow& m_frame;
    AlloyDbList& m_alloys;
};

// Opens several spectra at once, and closes all.
class CFileCommands : public CCommandTarget {
  public:
    CFileCommands(CFrameWindow& frame, CSpectrumWindows& spectra);

  private:
    void OnFileOpen();

    CFrameWindow& m_frame;
    CSpectrumWindows& m_spectra;
};
