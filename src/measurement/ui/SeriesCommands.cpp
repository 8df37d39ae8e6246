#include "measurement/ui/SeriesCommands.h"

#include "measurement/ui/MeasurementCommands.h"
#include "series/ui/HallmarkingWindows.h"
#include "services/CommandIds.h"

void AddSeriesCommands(CMeasurementCommands& commands, QWidget& frame, const TServices& services,
                       CBisService* service) {
    commands.OnSeriesCommand(ID_SAMPLE_SERIES, [&] { return CSamplesToMeasureDialog(&frame, services).Ask(); });
    if (service)
        return commands.OnSeriesCommand(ID_HALLMARKING_SERIES, [&frame, &services, service] {
            return CBisSamplesToMeasureDialog(&frame, services, *service).Ask();
        });
    constexpr auto hidden = [] { return TCommandState{.enabled = false, .visible = false}; };
    commands.OnCommand(
        ID_HALLMARKING_SERIES, [] {}, hidden);
}
