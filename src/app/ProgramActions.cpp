#include "app/ProgramActions.h"

#include "app/Ids.h"
#include "common/Paths.h"
#include "common/TextLists.h"
#include "common/UserSettings.h"
#include "document/KeptCopies.h"
#include "document/WyvDoc.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "quantification/PureElement.h"
#include "services/Changes.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"
#include "xraydata/DerivedIntensities.h"

#include <QDir>

#include <set>

namespace fs = std::filesystem;

TStatus SaveUnsavedSpectraAsCopies(const COpenSpectra& spectra) {
    TStatus status;
    for (CWyvDoc* document : spectra.All()) {
        if (document->IsLight() && document->GetTwin())
            continue; // written with its twin
        TStatus saved = document->KeepCopy();
        for (const QString& folder : {QDir::homePath(), QDir::tempPath()})
            if (!saved && document->KeepCopyIn(folder.toStdString()))
                saved = {};
        status = status ? saved : status;
    }
    return status;
}

void TellOfKeptSpectra(const COpenSpectra& spectra) {
    const TServices& services = spectra.Services();
    static constexpr size_t LONGEST_LIST = 500; // has room on any screen
    const auto isOpen = [&](const fs::path& copy) { return spectra.FindByPath(copy) != nullptr; };
    std::string kept;
    for (const auto& [folder, names] : TakeListedCopies(services.settings, isOpen))
        kept += SafeFormat(LoadText(IDS_SPECTRA_IN_FOLDER), names.size(),
                           JoinNames({names.begin(), names.end()}, "\n", "...", LONGEST_LIST), folder.string());
    // An operator has no command that fetches it.
    if (Get(services.settings, IS_MEASURING) && services.workplace.GetLaunchMode() != ELaunchMode::Operator)
        kept += LoadText(IDS_SPECTRUM_IN_INSTRUMENT);
    (void)services.settings.DeleteValue(IS_MEASURING.section, IS_MEASURING.name);
    if (!kept.empty())
        services.questions.Tell({IDS_SPECTRA_WERE_KEPT, {kept}, EIcon::Information});
}

void RecomputeXrayDatabase(const TServices& services) {
    if (services.questions.Ask({IDS_ASK_RECOMPUTE_DATABASE}, EButtons::OkCancel) != EAnswer::Ok)
        return;
    CReferenceDatabase& reference = services.products.Database();
    if (!reference.Get())
        return services.questions.Tell({IDS_NO_DATABASE_TO_RECOMPUTE});
    CWyvDatabase* database = reference.GetToChange();
    if (!database)
        return;
    const auto wait = services.questions.ShowWait();
    if (const TStatus status = RecomputeLineIntensities(*database, {}, I_FROM_P_MODEL, ComputeFpa100Intensities);
        !status)
        return services.questions.Tell(status.Error());
    services.products.OpenXrayDatabase(true);
    Q_EMIT services.changes.Calibration();
}

std::string DescribeElementSelection(const TElementList& elements, CReferenceDatabase& database) {
    static constexpr size_t MOST_SYMBOLS = 8;
    if (elements.empty())
        return LoadText(IDS_NO_ELEMENTS_SELECTED);
    std::string text = SafeFormat("%d: ", elements.size());
    for (size_t i = 0; i < std::min(elements.size(), MOST_SYMBOLS); i++)
        text += (i > 0 ? ", " : "") + database.GetElementLabel(elements[i], true);
    return elements.size() > MOST_SYMBOLS ? text + ", ..." : text;
}
