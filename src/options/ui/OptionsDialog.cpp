#include "options/ui/OptionsDialog.h"

#include "common/UserSettings.h"
#include "options/Ids.h"
#include "options/ui/ApplicationPages.h"
#include "options/ui/ProductPages.h"
#include "platform/ui/NoticeDialogs.h"
#include "products/ProductSession.h"
#include "services/AccessRights.h"
#include "services/Changes.h"

static bool RunDialog(CSAPrefsDialog& dialog, int startPage) {
    dialog.SetStartPage(startPage);
    return dialog.DoModal() == IDOK;
}

static bool ShowApplicationPages(QWidget* parent, const TServices& services, int startPage) {
    const TApplicationOptions former = ReadApplicationOptions(services.settings);
    TApplicationOptions options = former;
    CSAPrefsDialog dialog(parent, services, PROGRAM_OPTIONS_PAGE, LoadText(IDS_PROGRAM_OPTIONS_TITLE));
    dialog.AddPage<CViewPropertyPage>(options.view);
    dialog.AddPage<CScalePage>(options.scale);
    dialog.AddPage<CColorsSettings>(options.colors);
    if (!RunDialog(dialog, startPage))
        return false;

    if (const TStatus written = WriteApplicationOptions(services.settings, options, former); !written)
        services.questions.Tell({IDS_OPTIONS_NOT_SAVED, {written.Error().text}});
    if (options.view.showAllMessages && !former.view.showAllMessages)
        ResetDoNotShowAgainMessages();
    if (!ScalesAlike(options.scale, former.scale))
        Q_EMIT services.changes.Scale();
    if (options != former)
        Q_EMIT services.changes.Display();
    return true;
}

static bool ShowProductPages(QWidget* parent, const TServices& services, AlloyDbList& alloys, int startPage) {
    CProduct* product = services.products.Registry().ActiveProduct();
    if (!product || !services.rights.CheckProductRight())
        return false;
    CProductOptions options(*product);
    CSAPrefsDialog dialog(parent, services, PRODUCT_OPTIONS_PAGE,
                          SafeFormat(LoadText(IDS_PRODUCT_OPTIONS_TITLE), product->GetName()));
    dialog.AddPage<CProfilePropertyPage>(options);
    dialog.AddPage<CXRayPropertyPage>(options);
    dialog.AddPage<CBoardPropertyPage>(options);
    dialog.AddPage<CPeakSearchPropertyPage>(options);
    dialog.AddPage<CAdvPeakSearchLvPropertyPage>(options);
    dialog.AddPage<CWyvAlloyRecognizerOptionsPage>(options.alloys, alloys);
    dialog.SetLastQuestion([&] { return options.ConfirmLossOfFits(services.questions); });
    if (!RunDialog(dialog, startPage))
        return false;
    options.Apply(services);
    return true;
}

bool ShowOptionsDialog(QWidget* parent, const TServices& services, AlloyDbList& alloys, EOptionPages pages,
                       int startPage) {
    return pages == EOptionPages::Application ? ShowApplicationPages(parent, services, startPage)
                                              : ShowProductPages(parent, services, alloys, startPage);
}
