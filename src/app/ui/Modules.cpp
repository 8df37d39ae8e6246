#include "app/ui/Modules.h"

TModules::TModules(TServices& itsServices, CMainFrame& itsFrame, const TStartup& itsStartup)
    : services(itsServices), frame(itsFrame), startup(itsStartup) {
    frame.AddCommandTarget(appCommands);
    frame.AddCommandTarget(fileCommands);
}
