#pragma once

class CBisService;
class CMeasurementCommands;
class QWidget;
struct TServices;

// The commands that ask for a list of samples and measure it. Without a service, that of hallmarking jobs is hidden.
void AddSeriesCommands(CMeasurementCommands& commands, QWidget& frame, const TServices& services, CBisService* service);
