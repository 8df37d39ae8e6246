#include "options/ui/OptionsCommands.h"

#include "document/OpenSpectra.h"
#include "options/Ids.h"
#include "options/ui/OptionsDialog.h"
#include "platform/ui/Application.h"
#include "products/ProductSession.h"
#include "services/CommandIds.h"

COptionsCommands::COptionsCommands(const TServices& services, const COpenSpectra& spectra, AlloyDbList& alloys) {
    const auto show = [&](EOptionPages pages, int startPage = 0) {
        return [&services, &alloys, pages, startPage] {
            ShowOptionsDialog(Application().FrontWindow(), services, alloys, pages, startPage);
        };
    };
    const auto hasProduct = [&services, &spectra] {
        return spectra.Active() && services.products.Registry().ActiveProduct();
    };
    OnCommand(ID_PROGRAM_OPTIONS, show(EOptionPages::Application));
    OnCommand(ID_PRODUCT_OPTIONS, show(EOptionPages::Product), hasProduct);
    OnCommand(ID_PRODUCT_OPTIONS_XRAY, show(EOptionPages::Product, IDD_PAGE_XRAY), hasProduct);
    OnCommand(ID_PRODUCT_OPTIONS_ACQUISITION, show(EOptionPages::Product, IDD_PAGE_ACQUISITION), hasProduct);
}
