#include "series/ui/RunControls.h"

#include "common/ui/BalloonMsg.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/SafeFileDialog.h"
#include "products/ProductSession.h"
#include "series/Ids.h"
#include "services/Services.h"

#include <QHeaderView>
#include <QTreeWidget>

namespace {

class CSampleDelegate : public CListDelegate {
  public:
    using CListDelegate::CListDelegate;

  protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        CListDelegate::initStyleOption(option, index);
        if (index.column() != COLUMN_CHECK &&
            index.siblingAtColumn(COLUMN_CHECK).data(Qt::CheckStateRole).toInt() != Qt::Checked)
            option->palette.setColor(QPalette::Text, option->palette.color(QPalette::PlaceholderText));
    }
};

} // namespace

void ApplySampleListLook(QTreeWidget& list) {
    QHeaderView& header = *list.header();
    header.show();
    header.setMinimumSectionSize(0);
    header.setResizeContentsPrecision(0); // the rows that are seen are enough
    for (int column = 0; column < header.count(); ++column)
        header.setSectionResizeMode(column,
                                    column < header.count() - 2 ? QHeaderView::ResizeToContents : QHeaderView::Stretch);
    list.setUniformRowHeights(true);
    list.setAlternatingRowColors(true);
    list.setItemDelegate(new CSampleDelegate(&list));
    // A tick gives its whole row another colour.
    QObject::connect(&list, &QTreeWidget::itemChanged, &list, [&list] { list.viewport()->update(); });
}

CRunOptionControls::CRunOptionControls(CDialog& dialog, const TServices& services, const TIds& ids)
    : m_dialog(dialog), m_services(services), m_ids(ids) {
    dialog.Show({ids.log}, IsLogAsapOffered(services.settings));
    dialog.OnCommand(ids.process, [this] { UpdateControls(); });
    dialog.OnCommand(ids.save, [this] {
        UpdateControls();
        if (m_dialog.IsChecked(m_ids.save))
            m_dialog.FocusOn(m_ids.folder);
    });
    dialog.OnCommand(ids.browse, [this] {
        const std::string title = LoadText(IDS_CHOOSE_SAVE_FOLDER);
        if (const auto folder = BrowseForFolder(&m_dialog, m_dialog.GetText(m_ids.folder), title))
            m_dialog.SetText(m_ids.folder, folder->string());
    });
}

void CRunOptionControls::Show(const TRunOptions& options, bool processesAlways) {
    const CProductSettings& product = m_services.products.Registry().ActiveSettings();
    m_dialog.SetChecked(m_ids.process, processesAlways || product.GetFlag(ESetting::ProcessAfterAcq));
    m_dialog.SetChecked(m_ids.log, options.LogAsap);
    m_dialog.SetChecked(m_ids.save, options.Save);
    m_dialog.SetText(m_ids.folder, options.SaveFolder.string());
    m_dialog.SetChecked(m_ids.close, options.Close);
    UpdateControls();
}

std::optional<TRunOptions> CRunOptionControls::Read() const {
    const TRunOptions options{.SaveFolder = m_dialog.GetText(m_ids.folder),
                              .Save = m_dialog.IsChecked(m_ids.save),
                              .Close = m_dialog.IsChecked(m_ids.close),
                              .LogAsap = m_dialog.IsChecked(m_ids.log)};
    std::error_code ignored;
    if (!options.Save || std::filesystem::is_directory(options.SaveFolder, ignored))
        return options;
    ShowFieldError(*m_dialog.Control(m_ids.folder), IDS_SAVE_FOLDER_MISSING);
    return std::nullopt;
}

void CRunOptionControls::StoreProcessAfterAcq() const {
    if (CProduct* product = m_services.products.Registry().ActiveProduct())
        product->Settings().SetFlag(ESetting::ProcessAfterAcq, m_dialog.IsChecked(m_ids.process));
}

void CRunOptionControls::UpdateControls() {
    const auto offer = [this](int id, bool isOffered) {
        m_dialog.Enable({id}, isOffered);
        m_dialog.SetChecked(id, isOffered && m_dialog.IsChecked(id));
    };
    const bool processes = m_dialog.IsChecked(m_ids.process);
    const bool saves = m_dialog.IsChecked(m_ids.save);
    offer(m_ids.log, processes);
    offer(m_ids.close, processes || saves);
    m_dialog.Enable({m_ids.folder, m_ids.browse}, saves);
}
