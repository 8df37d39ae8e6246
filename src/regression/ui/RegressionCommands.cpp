#include "regression/ui/RegressionCommands.h"

#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "platform/ui/Application.h"
#include "products/ProductSession.h"
#include "regression/RegressionBatch.h"
#include "regression/ui/RegressionDlg.h"
#include "services/AccessRights.h"
#include "services/Changes.h"
#include "services/CommandIds.h"

CRegressionCommands::CRegressionCommands(const TServices& services, COpenSpectra& spectra, AlloyDbList& alloys,
                                         bool isCalibrationMode)
    : m_services(services), m_spectra(spectra), m_alloys(alloys), m_isBatchDue(isCalibrationMode) {
    OnCommand(
        ID_REGRESSION_CALIBRATION, [this] { ShowRegressionCalibration(); },
        [this] { return m_spectra.Active() != nullptr; });
}

void CRegressionCommands::ShowRegressionCalibration() {
    if (!m_services.rights.CheckProductRight())
        return;
    if (std::exchange(m_isBatchDue, false))
        if (const EBatchResult result = RunRegressionBatch(m_services); result != EBatchResult::NotStarted) {
            Q_EMIT BatchEnded(result == EBatchResult::Written);
            return;
        }

    CRegressionDlg(Application().FrontWindow(), m_services, m_alloys).DoModal();
    m_services.products.Folder().SaveMarkedProducts(m_services.products.Registry());
    if (const CWyvDoc* document = m_spectra.Active())
        document->CopyElementsToApp();
    Q_EMIT m_services.changes.Products();
}
