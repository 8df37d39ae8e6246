#include "regression/ui/RegressionDlg.h"

#include "handheld/Ids.h"
#include "handheld/ui/HandheldWindows.h"
#include "platform/ui/CommandRouter.h"
#include "profile/ProfileAccess.h"
#include "regression/ImportedProducts.h"
#include "services/ProgramWorkplace.h"

#include <QTreeWidget>

// The handheld menu of the product window.

void CRegressionDlg::DeclareHandheldCommands() {
    QWidget* button = Control(IDC_HANDHELD_MENU);
    Show({IDC_HANDHELD_MENU}, IsModelInGroupB(m_services.workplace.GetCurrentProfile().model));
    OnCommand(IDC_HANDHELD_MENU, [this, button] {
        if (RunWaiting())
            Commands().ShowMenu(IDM_HANDHELD, 0, button->mapToGlobal(button->rect().bottomLeft()));
    });

    // The balloon comes when the lists show the command's outcome. A failure is not the product's.
    using TCommand = std::function<TResult<TModeNotice>()>;
    const auto reporting = [this](bool atProduct, TCommand command) {
        return [=, this] {
            TResult<TModeNotice> notice = TModeNotice();
            Run([&] { notice = command(); });
            if (!notice)
                ShowHandheldResult({0, {notice.Error().text}}, false);
            else if (*notice)
                ShowHandheldResult(**notice, atProduct);
        };
    };
    const auto hasOwnProduct = [this] { return m_editor.Abilities().edit; };
    OnCommand(ID_HANDHELD_IMPORT, reporting(true, [this] { return ImportHandheldMode(); }));
    OnCommand(
        ID_HANDHELD_EXPORT,
        reporting(false,
                  [this] { return m_editor.MayLeaveProduct() ? SendProductToHandheld(m_services) : TModeNotice(); }),
        hasOwnProduct);
    OnCommand(ID_HANDHELD_PICTURE, reporting(true, [this] { return ChooseModePicture(this, m_services); }),
              hasOwnProduct);
    OnCommand(ID_HANDHELD_DELETE, [this] { RunModeDeleteDialog(this, m_services); });
    OnCommand(ID_HANDHELD_DOWNLOAD, [this] { RunMeasDownloadDialog(this, m_services); });
}

std::optional<TMessageText> CRegressionDlg::ImportHandheldMode() {
    if (!m_editor.MayLeaveProduct())
        return std::nullopt;
    const CProduct* former = m_editor.Product();
    CHandheldProducts products(m_services);
    const std::optional<TMessageText> message = RunModeImportDialog(this, m_services, products);
    if (m_editor.Product() != former)
        m_editor.OnProductChanged();
    return message;
}

void CRegressionDlg::ShowHandheldResult(const TMessageText& message, bool atProduct) {
    if (!atProduct)
        return ShowResultBalloon(Control(IDC_HANDHELD_MENU), message);
    const QTreeWidgetItem* item = m_productList.selectedItems().value(0);
    ShowResultBalloon(m_productList.viewport(), message, item ? m_productList.visualItemRect(item).center() : QPoint());
}
