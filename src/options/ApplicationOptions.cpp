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

static void WriteViewOptions(CSettings& settings, const TViewOptions& options, bool withMessages) {
    const TViewSettings& view = options.view;
    (void)Set(settings, DRAW_MODE, options.drawMode);
    (void)Set(settings, ELEMENT_REPRESENTATION, view.elementRepresentation);
    (void)Set(settings, LOG_SCALE, view.logScale);
    (void)Set(settings, SHOW_LABELS, view.showLabels);
    (void)Set(settings, SHOW_LABEL_BOXES, view.showLabelBoxes);
    (void)Set(settings, SHOW_SCALE, view.showScale);
    (void)Set(settings, SHOW_GRID, view.showGrid);
    (void)Set(settings, KEEP_VIEW_SWITCHES, options.autoSave);
    (void)Set(settings, SUBTRACT_BACKGROUND, options.subtractBackground);
    (void)Set(settings, VERTICAL_TILING, options.verticalTiling);
    if (withMessages)
        for (const TUserSetting<bool>& message : {ALL_MESSAGES, WARN_OF_MISSING_ERRORS, SHOW_CALIBRATION_STEPS})
            (void)Set(settings, message, options.showAllMessages);
}

TStatus WriteApplicationOptions(CSettings& settings, const TApplicationOptions& options,
                                const TApplicationOptions& former) {
    CSettings::CGroup group(settings);
    WriteViewOptions(settings, options.view, options.view.showAllMessages != former.view.showAllMessages);
    (void)WriteScaleSettings(settings, options.scale);
    (void)WriteDisplayColors(settings, options.colors);
    return group.End();
}

bool ScalesAlike(const TScaleSettings& a, const TScaleSettings& b) {
    if (!a.on || !b.on)
        return a.on == b.on;
    return a.by == b.by && (!a.Is(ERelativeScale::RangeMean) || a.range == b.range) &&
           (!a.Is(ERelativeScale::BackgroundRangeMean) || a.backgroundRange == b.backgroundRange);
}
