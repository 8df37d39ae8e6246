#include "options/ApplicationOptions.h"

#include "common/UserSettings.h"

TViewOptions DefaultViewOptions() {
    TViewOptions options;
    options.view = DefaultViewSettings();
    options.verticalTiling = IsWideScreen();
    return options;
}

TApplicationOptions ReadApplicationOptions(CSettings& settings) {
    return {.view = {.view = ReadViewSettings(settings),
                     .drawMode = Get(settings, DRAW_MODE),
                     .subtractBackground = Get(settings, SUBTRACT_BACKGROUND),
                     .autoSave = Get(settings, KEEP_VIEW_SWITCHES),
                     .verticalTiling = IsVerticalTiling(settings),
                     .showAllMessages = Get(settings, ALL_MESSAGES)},
            .scale = ReadScaleSettings(settings),
            .colors = ReadDisplayColors(settings)};
}

static TStatus WriteViewOptions(CSettings& settings, const TViewOptions& options, bool withMessages) {
    const TViewSettings& view = options.view;
    for (const TStatus& written : {
             Set(settings, DRAW_MODE, options.drawMode),
             Set(settings, ELEMENT_REPRESENTATION, view.elementRepresentation),
             Set(settings, LOG_SCALE, view.logScale),
             Set(settings, SHOW_LABELS, view.showLabels),
             Set(settings, SHOW_LABEL_BOXES, view.showLabelBoxes),
             Set(settings, SHOW_SCALE, view.showScale),
             Set(settings, SHOW_GRID, view.showGrid),
             Set(settings, KEEP_VIEW_SWITCHES, options.autoSave),
             Set(settings, SUBTRACT_BACKGROUND, options.subtractBackground),
             Set(settings, VERTICAL_TILING, options.verticalTiling),
         })
        if (!written)
            return written;
    for (const TUserSetting<bool>& message : {ALL_MESSAGES, WARN_OF_MISSING_ERRORS, SHOW_CALIBRATION_STEPS})
        if (const TStatus written = withMessages ? Set(settings, message, options.showAllMessages) : TStatus();
            !written)
            return written;
    return {};
}

TStatus WriteApplicationOptions(CSettings& settings, const TApplicationOptions& options,
                                const TApplicationOptions& former) {
    CSettings::CGroup group(settings);
    TStatus status =
        WriteViewOptions(settings, options.view, options.view.showAllMessages != former.view.showAllMessages);
    if (status)
        status = WriteScaleSettings(settings, options.scale);
    if (status)
        status = WriteDisplayColors(settings, options.colors);
    return status ? group.End() : status;
}

bool ScalesAlike(const TScaleSettings& a, const TScaleSettings& b) {
    if (!a.on || !b.on)
        return a.on == b.on;
    return a.by == b.by && (!a.Is(ERelativeScale::RangeMean) || a.range == b.range) &&
           (!a.Is(ERelativeScale::BackgroundRangeMean) || a.backgroundRange == b.backgroundRange);
}
