#pragma once

#include "document/CompareSpectrum.h"
#include "document/ScaleSettings.h"
#include "services/DisplayColors.h"
#include "services/ViewSettings.h"

// How spectra are shown at first, and how the program's windows behave.
struct TViewOptions {
    TViewSettings view;
    EDrawMode drawMode = EDrawMode::Line;
    bool subtractBackground = true;
    bool autoSave = true;
    bool verticalTiling = false;
    bool showAllMessages = true;
    bool operator==(const TViewOptions&) const = default;
};

TViewOptions DefaultViewOptions();

// What each user chooses for themselves.
struct TApplicationOptions {
    TViewOptions view;
    TScaleSettings scale;
    TDisplayColors colors;
    bool operator==(const TApplicationOptions&) const = default;
};

TApplicationOptions ReadApplicationOptions(CSettings& settings);
// The messages that have settings of their own follow `showAllMessages` only when that has been changed.
TStatus WriteApplicationOptions(CSettings& settings, const TApplicationOptions& options,
                                const TApplicationOptions& former);

// Whether plots look the same under both. Values that are not in use do not count.
bool ScalesAlike(const TScaleSettings& a, const TScaleSettings& b);
