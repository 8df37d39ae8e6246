#include "reports/ui/TemplateSelector.h"

#include "common/Paths.h"
#include "common/ShellOpen.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/QtText.h"
#include "reports/Ids.h"
#include "reports/ui/Lists.h"
#include "services/AccessRights.h"
#include "services/DataFolders.h"

#include <QApplication>
#include <QFileSystemWatcher>
#include <QHeaderView>
#include <QMimeDatabase>
#include <QStyle>

static QMimeType FileType(std::string_view extension) {
    return QMimeDatabase().mimeTypeForFile(QtText("file" + std::string(extension)), QMimeDatabase::MatchExtension);
}

std::string FileTypeName(std::string_view extension) {
    return FileType(extension).comment().toStdString();
}

QIcon FileTypeIcon(std::string_view extension) {
    const QMimeType type = FileType(extension);
    const QIcon anyFile = QApplication::style()->standardIcon(QStyle::SP_FileIcon);
    return QIcon::fromTheme(type.iconName(), QIcon::fromTheme(type.genericIconName(), anyFile));
}

CReportTemplateSelectorDialog::CReportTemplateSelectorDialog(QWidget* parent, CQuestions& questions, CProduct& product)
    : CDialog(IDD_TEMPLATE_SELECTOR, parent), m_questions(questions), m_product(product),
      m_list(*Control<QTreeWidget>(IDC_TEMPLATES_LIST)) {
    setWindowTitle(QtText(SafeFormat(LoadText(IDS_TEMPLATE_SELECTOR_TITLE), product.GetName())));
    SetText(IDC_TEMPLATES_FOLDER,
            SafeFormat(LoadText(IDS_TEMPLATES_FOLDER_NOTE), ReportTemplatesFolder().filename().string()));

    FillList(GetReportTemplatePath(product.Settings()));
    FitColumns(m_list);
    m_list.header()->setStretchLastSection(false); // that would never make it narrower than its texts
    m_list.header()->setSectionResizeMode(m_list.columnCount() - 1, QHeaderView::Stretch);
    m_list.setTextElideMode(Qt::ElideMiddle); // a long path keeps the name of its file

    connect(&m_list, &QTreeWidget::itemSelectionChanged, this, [this] { UpdateButtons(); });
    connect(&m_list, &QTreeWidget::itemDoubleClicked, this, [this] { Select(); });
    OnCommand(IDC_TEMPLATES_SELECT, [this] { Select(); });
    OnCommand(IDC_TEMPLATES_EDIT, [this] { Edit(); });
    auto* watcher = new QFileSystemWatcher({QtText(ReportTemplatesFolder().string())}, this);
    connect(watcher, &QFileSystemWatcher::directoryChanged, this,
            [this] { FillList(Selected() ? Selected()->path : std::filesystem::path()); });
}

void CReportTemplateSelectorDialog::FillList(const std::filesystem::path& selected) {
    const QSignalBlocker silent(m_list);
    m_templates = ListReportTemplates();
    m_list.clear();
    for (const TReportTemplateInfo& entry : m_templates) {
        const std::string type = FileTypeName(entry.extension);
        const std::string note = LoadText(entry.isText ? IDS_TEXT_TEMPLATE_NOTE : IDS_FILE_TEMPLATE_NOTE);
        const std::string file = entry.isText ? "" : entry.path.string();
        auto* item = new QTreeWidgetItem(&m_list, {QtText(entry.title), QtText(type), QtText(file)});
        item->setIcon(0, FileTypeIcon(entry.extension));
        item->setToolTip(0, QtText(entry.title + "\n\n" + note + "\n" + type));
        if (entry.isText || SamePath(entry.path, selected))
            SelectRow(m_list, m_list.indexOfTopLevelItem(item));
    }
    UpdateButtons();
}

const TReportTemplateInfo* CReportTemplateSelectorDialog::Selected() const {
    const int row = SelectedRow(m_list);
    return row < 0 ? nullptr : &m_templates[row];
}

void CReportTemplateSelectorDialog::UpdateButtons() {
    Enable({IDC_TEMPLATES_SELECT}, Selected() != nullptr);
    Enable({IDC_TEMPLATES_EDIT}, Selected() && !Selected()->isText);
}

void CReportTemplateSelectorDialog::Select() {
    if (!Selected())
        return;
    SetReportTemplatePath(m_product.Settings(), Selected()->path);
    EndDialog(IDOK);
}

void CReportTemplateSelectorDialog::Edit() {
    ShellOpen(Selected()->path, *this, [this, title = Selected()->title](const TError& reason) {
        m_questions.Tell({IDS_TEMPLATE_NOT_OPENED, {title, reason.text}});
    });
}

bool ChooseReportTemplate(QWidget* parent, const TServices& services, CProduct& product) {
    return services.rights.CheckProductRight() &&
           CReportTemplateSelectorDialog(parent, services.questions, product).DoModal() == IDOK;
}
