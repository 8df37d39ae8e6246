#include "options/ApplicationOptions.h"

#include "document/DocumentSettings.h"
#include "document/ScaleSettingsWriter.h"
#include "services/SharedSettings.h"

static constexpr const char* SECTION = TViewSettings::SECTION;

TViewOptions DefaultViewOptions() {
    TViewOptions options;
    options.verticalTiling = IsWideScreen();
    return options;
}

TApplicationOptions ReadApplicationOptions(CSettings& settings) {
    return {.view = {.view = ReadViewSettings(settings),
                     .drawMode = ReadDefaultDrawMode(settings),
                     .subtractBackground = ReadSubtractBackground(settings),
                     .autoSave = settings.GetInt(SECTION, TViewSettings::AUTO_SAVE, true) != 0,
                     .verticalTiling = IsVerticalTiling(settings),
                     .showAllMessages = settings.GetInt(SECTION, SHOW_ALL_MESSAGES, true) != 0},
            .scale = ReadScaleSettings(settings),
            .colors = ReadDisplayColors(settings)};
}

static TStatus WriteViewOptions(CSettings& settings, const TViewOptions& options, bool withMessages) {
    struct TValue {
        const char* section;
        const char* name;
        int32_t value;
    };
    const TViewSettings& view = options.view;
    std::vector<TValue> values = {
        {SECTION, TViewSettings::DRAW_MODE, static_cast<int32_t>(options.drawMode)},
        {SECTION, TViewSettings::ELEMENT_REPRESENTATION, static_cast<int32_t>(view.elementRepresentation)},
        {SECTION, TViewSettings::LOG_SCALE, view.logScale},
        {SECTION, TViewSettings::SHOW_LABELS, view.showLabels},
        {SECTION, TViewSettings::SHOW_LABEL_BOXES, view.showLabelBoxes},
        {SECTION, TViewSettings::SHOW_SCALE, view.showScale},
        {SECTION, TViewSettings::SHOW_GRID, view.showGrid},
        {SECTION, TViewSettings::AUTO_SAVE, options.autoSave},
        {SECTION, TViewSettings::SUBTRACT_BACKGROUND, options.subtractBackground},
    };
    if (withMessages)
        values.insert(values.end(), {{SECTION, SHOW_ALL_MESSAGES, options.showAllMessages},
                                     {SECTION, SHOW_ERRORS_WARNING, options.showAllMessages},
                                     {CALIBRATIONS_SECTION, SHOW_CALIBRATION_INSTRUCTIONS, options.showAllMessages}});
    for (const auto& [section, name, value] : values)
        if (TStatus written = settings.SetInt(section, name, value); !written)
            return written;
    return SaveVerticalTiling(settings, options.verticalTiling);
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
