#include "options/AcquisitionOptions.h"

#include "options/SettingsUpdate.h"

TAcquisitionOptions ReadAcquisitionOptions(const CProductSettings& settings) {
    return {.autoStop = settings.GetFlag(ESetting::AutoStop),
            .stopCondition = settings.GetEnum<EStopCondition>(ESetting::StopCondition),
            .liveTime = settings.GetInt(ESetting::Timer1),
            .realTime = settings.GetInt(ESetting::Timer2),
            .maxCount = settings.GetInt(ESetting::MaxCount),
            .windowCounts = settings.GetInt(ESetting::WindowCounts),
            .windowFrom = settings.GetReal(ESetting::WindowFrom),
            .windowTo = settings.GetReal(ESetting::WindowTo),
            .lightPercentage = settings.GetReal(ESetting::LightPercentage),
            .heliumWait = settings.GetReal(ESetting::HeliumWait),
            .refreshPeriod = settings.GetInt(ESetting::AutoGetFrequency),
            .basePort = settings.GetInt(ESetting::BasePort),
            .boardVersion = settings.GetText(ESetting::BoardVersion)};
}

void StoreAcquisitionOptions(CProductSettings& settings, const TAcquisitionOptions& options) {
    CSettingsUpdate update(settings);
    update.Int(ESetting::BasePort, options.basePort);
    update.Text(ESetting::BoardVersion, options.boardVersion);
    update.Flag(ESetting::AutoStop, options.autoStop);
    update.Int(ESetting::AutoGetFrequency, options.refreshPeriod);
    update.Int(ESetting::StopCondition, static_cast<int32_t>(options.stopCondition));
    update.Int(ESetting::Timer1, options.liveTime);
    update.Int(ESetting::Timer2, options.realTime);
    update.Int(ESetting::MaxCount, options.maxCount);
    update.Int(ESetting::WindowCounts, options.windowCounts);
    update.Real(ESetting::WindowFrom, options.windowFrom);
    update.Real(ESetting::WindowTo, options.windowTo);
    update.Real(ESetting::LightPercentage, options.lightPercentage);
    update.Real(ESetting::HeliumWait, options.heliumWait);
}
