#include "measurement/ui/SeriesCommands.h"

#include "measurement/ui/MeasurementCommands.h"
#include "series/ui/HallmarkingWindows.h"
#include "services/CommandIds.h"
#include "services/Services.h"

template<class TDialog, class TOptions, class TList, class... TMore>
static CMeasurementCommands::TSeries AskForSeries(QWidget& frame, const TServices& services, TMore&... more) {
    TOptions options;
    options.Load(services.settings);
    auto list = std::make_unique<TList>();
    if (TDialog(&frame, services, options, *list, more...).DoModal() != IDOK)
        return {};
    if (const TStatus saved = options.Save(services.settings); !saved)
        services.questions.Tell({IDS_SAMPLES_OPTIONS_NOT_SAVED, {saved.Error().text}});
    return {std::move(list), options.Run};
}

void AddSeriesCommands(CMeasurementCommands& commands, QWidget& frame, const TServices& services,
                       CBisService* service) {
    commands.OnSeriesCommand(ID_SAMPLE_SERIES, "", [&] {
        return AskForSeries<CSamplesToMeasureDialog, TSamplesToMeasureOptions, TSamplesToMeasure>(frame, services);
    });
    if (!service) {
        constexpr auto hidden = [] { return TCommandState{.enabled = false, .visible = false}; };
        return commands.OnCommand(
            ID_HALLMARKING_SERIES, [] {}, hidden);
    }
    commands.OnSeriesCommand(ID_HALLMARKING_SERIES, TBisSamplesToMeasure::KIND, [&frame, &services, service] {
        return AskForSeries<CBisSamplesToMeasureDialog, TBisSamplesToMeasureOptions, TBisSamplesToMeasure>(
            frame, services, *service);
    });
}
