#include "editor/ui/HandheldDbDialog.h"

#include "editor-resources/Ids.h"
#include "editor/ui/WindowPlace.h"
#include "platform/Files.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"

#include <QListWidget>

namespace Kez {

static constexpr const char* SECTION = "PdaDbs";

CHandheldDbDialog::CHandheldDbDialog(QWidget* parent, const std::vector<THandheldDb>& databases)
    : CDialog(IDD_HANDHELD_DBS, parent) {
    auto* list = Control<QListWidget>(IDC_HANDHELD_DBS_LIST);
    for (const THandheldDb& database : databases) {
        const std::string name = PathFromStored(database.path).stem().string();
        auto* item = new QListWidgetItem(LoadIcon(IDB_DATABASE), QtText(name + "\n(" + database.folder + ")"), list);
        item->setToolTip(QtText(database.path));
    }
    list->setCurrentRow(0);
    connect(list, &QListWidget::itemSelectionChanged, this,
            [this, list] { Enable({IDOK}, !list->selectedItems().isEmpty()); });
    connect(list, &QListWidget::itemActivated, this, [this] { OnOK(); });

    m_layout.AddItems(*this, {{IDC_HANDHELD_DBS_LIST, DL_LEFT | DL_TOP | DL_RIGHT | DL_BOTTOM},
                              {IDOK, DL_RIGHT | DL_BOTTOM},
                              {IDCANCEL, DL_RIGHT | DL_BOTTOM},
                              {IDHELP, DL_RIGHT | DL_BOTTOM}});
    RestoreWindowRect(*this, SECTION, WINDOW_PLACE);
}

CHandheldDbDialog::~CHandheldDbDialog() {
    SaveWindowRect(*this, SECTION, WINDOW_PLACE);
}

int CHandheldDbDialog::GetChosen() const {
    return Control<QListWidget>(IDC_HANDHELD_DBS_LIST)->currentRow();
}

} // namespace Kez
