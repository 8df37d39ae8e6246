#include "periodic/ui/PeriodicCommands.h"

#include "common/UserSettings.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "periodic/ui/PeriodicTable.h"
#include "platform/ui/Application.h"
#include "services/CommandIds.h"

CPeriodicCommands::CPeriodicCommands(const TServices& services, COpenSpectra& spectra)
    : m_services(services), m_spectra(spectra) {
    OnCommand(
        ID_PERIODIC_TABLE, [this] { ShowPeriodicTable(); }, [this] { return m_spectra.Active() != nullptr; });
    OnCommand(
        ID_ELEMENTS_FROM_PRODUCT, [this] { ToggleElementsFromProduct(); },
        [this] {
            return TCommandState{.enabled = m_spectra.Active() != nullptr,
                                 .checked = Get(m_services.settings, ELEMENTS_FROM_PRODUCT)};
        });
}

void CPeriodicCommands::ShowPeriodicTable() {
    const int number = m_spectra.Active()->GetDocumentNumber();
    TElementSelection& selection = m_services.elementSelection;
    selection = ChooseElements(Application().FrontWindow(), m_services, selection.elements);
    if (CWyvDoc* document = m_spectra.Find(number))
        document->MarkElements(selection.elements);
}

void CPeriodicCommands::ToggleElementsFromProduct() {
    CSettings& settings = m_services.settings;
    if (const TStatus stored = Set(settings, ELEMENTS_FROM_PRODUCT, !Get(settings, ELEMENTS_FROM_PRODUCT)); !stored)
        m_services.questions.Tell(stored.Error());
}
