#pragma once

#include "document/ScaleSettings.h"

// The caller emits CChanges::Scale.
TStatus WriteScaleSettings(CSettings& settings, const TScaleSettings& scale);
