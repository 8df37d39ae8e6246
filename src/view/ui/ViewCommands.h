#pragma once

#include "document/CompareSpectrum.h"
#include "platform/Commands.h"
#include "services/ViewSettings.h"

class CSpectrumWindows;
class CWyvDoc;
class CWyvView;
struct TServices;
template<class T>
struct TUserSetting;

// The commands of one plot: zoom and cursor, display switches, mouse modes, calibration by picked peaks, export and
// printing. A display switch holds for the twin's plot too.
class CViewCommands : public CCommandTarget {
  public:
    CViewCommands(CWyvView& view, CSpectrumWindows& windows);

  private:
    void AddZoomCommands();
    void AddDisplaySwitches();
    void AddMouseModes();
    void AddEnergyScaleCommands();
    void AddSpectrumCommands();

    template<class T>
    void Remember(const TUserSetting<T>& row, T value);
    void Toggle(bool TViewSettings::*option, const TUserSetting<bool>& row);
    void ToggleBackgroundSubtraction();
    void SetSpectrumStyle(EDrawMode mode);
    void ToggleElementAtCursor();
    void ShowBackgroundComparison();
    void ExportSpectrumAsText();

    CWyvView& m_view;
    CWyvDoc& m_document;
    CSpectrumWindows& m_windows;
    const TServices& m_services;
};
