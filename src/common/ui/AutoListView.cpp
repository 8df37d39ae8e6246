#include "common/ui/AutoListView.h"

#include "platform/ui/Application.h"
#include "platform/ui/DialogTemplate.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/QtText.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QMetaMethod>
#include <QScopedValueRollback>
#include <QScreen>
#include <QScrollBar>

// What the view knows of the rows: their number. Everything else is asked of their owner when it is drawn.
class CAutoListView::CModel : public QAbstractTableModel {
  public:
    CModel(const TAutoListLayout& layout, QObject* parent) : QAbstractTableModel(parent), m_layout(layout) {}

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_count; }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : static_cast<int>(m_layout.columns.size());
    }

    QVariant data(const QModelIndex& index, int role) const override {
        if (!index.isValid())
            return {}; // Ctrl+C asks for the current cell even when there is none
        if (role == Qt::TextAlignmentRole)
            return QVariant::fromValue(Qt::AlignVCenter | m_layout.columns[index.column()].alignment);
        if (role != Qt::DisplayRole || !m_data || index.row() >= m_data->GetItemCount())
            return {};
        return QtText(m_data->GetItemText(index.row(), index.column()));
    }

    QVariant headerData(int section, Qt::Orientation, int role) const override {
        const TListColumn& column = m_layout.columns[section];
        if (role == Qt::TextAlignmentRole)
            return QVariant::fromValue(Qt::AlignVCenter | column.alignment);
        return role == Qt::DisplayRole ? QtText(LoadText(column.title)) : QVariant();
    }

    QModelIndexList match(const QModelIndex& start, int role, const QVariant& value, int hits,
                          Qt::MatchFlags flags) const override {
        const QString text = value.toString();
        const bool isNumber = m_layout.numberColumn >= 0 && !text.isEmpty() && text.front().isDigit();
        return QAbstractTableModel::match(
            start.siblingAtColumn(isNumber ? m_layout.numberColumn : m_layout.searchColumn), role, value, hits, flags);
    }

    void SetData(CAutoListViewData* data) { m_data = data; }

    void Reset() {
        beginResetModel();
        m_count = ItemCount();
        endResetModel();
    }

    void UpdateCount() {
        const int count = ItemCount();
        if (count > m_count) {
            beginInsertRows({}, m_count, count - 1);
            m_count = count;
            endInsertRows();
        } else if (count < m_count) {
            beginRemoveRows({}, count, m_count - 1);
            m_count = count;
            endRemoveRows();
        }
    }

    void sort(int column, Qt::SortOrder order) override {
        if (!m_data)
            return;
        const auto wait = Application().Questions().ShowWait();
        Q_EMIT layoutAboutToBeChanged({}, VerticalSortHint);
        const std::vector<int> from = m_data->Sort(column, order == Qt::AscendingOrder ? 1 : -1);
        std::vector<int> to(std::max<size_t>(from.size(), m_count)); // the owner may have changed the rows already
        std::iota(to.begin(), to.end(), 0);
        for (size_t i = 0; i < from.size(); i++)
            to[from[i]] = static_cast<int>(i);
        const QModelIndexList before = persistentIndexList();
        QModelIndexList after;
        after.reserve(before.size());
        for (const QModelIndex& cell : before)
            after.append(index(to[cell.row()], cell.column()));
        changePersistentIndexList(before, after);
        Q_EMIT layoutChanged({}, VerticalSortHint);
    }

  private:
    int ItemCount() const { return m_data ? m_data->GetItemCount() : 0; }

    const TAutoListLayout& m_layout;
    CAutoListViewData* m_data = nullptr;
    int m_count = 0;
};

static Qt::SortOrder QtOrder(int order) {
    return order > 0 ? Qt::AscendingOrder : Qt::DescendingOrder;
}

CAutoListView::CAutoListView(TAutoListLayout layout, QWidget* parent)
    : QTreeView(parent), m_layout(std::move(layout)), m_model(new CModel(m_layout, this)),
      m_spreader(new CColumnSpreader(*this)) {
    if (m_layout.positions.empty()) {
        m_layout.positions.resize(m_layout.columns.size());
        std::iota(m_layout.positions.begin(), m_layout.positions.end(), 0);
    }
    setModel(m_model);
    ApplyListLook(*this);
    setSelectionMode(ExtendedSelection);
    setRootIsDecorated(false);
    setItemsExpandable(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setAlternatingRowColors(true);
    setEditTriggers(NoEditTriggers);

    header()->setStretchLastSection(false);
    header()->setFirstSectionMovable(true);
    header()->setMinimumSectionSize(0);
    header()->setSectionsClickable(m_layout.sortColumn >= 0);
    header()->setSortIndicatorShown(m_layout.sortColumn >= 0);
    LoadLayout();
    connect(header(), &QHeaderView::sortIndicatorChanged, this, &CAutoListView::Sort);
    connect(this, &QTreeView::doubleClicked, this,
            [this](const QModelIndex& index) { Q_EMIT ItemActivated(index.row()); });
}

CAutoListView::~CAutoListView() {
    CSettings& settings = Application().Settings();
    const CSettings::CGroup group(settings);
    const auto store = [&](const std::string& name, int value) {
        (void)settings.SetInt(m_layout.section, name, value);
    };
    for (int i = 0; i < header()->count(); i++) {
        store(SafeFormat("WidthOfColumn%d", i), m_spreader->OwnWidth(i));
        store(SafeFormat("PosOfColumn%d", i), header()->logicalIndex(i));
    }
    if (m_layout.sortColumn >= 0) {
        store("SortColumn", header()->sortIndicatorSection());
        store("SortOrder", header()->sortIndicatorOrder() == Qt::AscendingOrder ? 1 : -1);
    }
}

// One bad value discards all widths or all places: half of an old layout is of no use.
void CAutoListView::LoadLayout() {
    ResetColumns();
    const auto load = [this](const std::string& name, int otherwise) {
        return Application().Settings().GetInt(m_layout.section, name, otherwise);
    };
    const int columns = header()->count();
    std::vector<int> widths;
    std::vector<int> positions;
    for (int i = 0; i < columns; i++) {
        widths.push_back(load(SafeFormat("WidthOfColumn%d", i), -1));
        positions.push_back(load(SafeFormat("PosOfColumn%d", i), -1));
    }
    const int widest = screen()->virtualSize().width();
    if (std::all_of(widths.begin(), widths.end(), [&](int width) { return width >= 0 && width <= widest; }))
        for (int i = 0; i < columns; i++)
            if (widths[i] != m_spreader->OwnWidth(i))
                header()->resizeSection(i, widths[i]);
    if (std::is_permutation(positions.begin(), positions.end(), m_layout.positions.begin()))
        SetPositions(positions);

    if (m_layout.sortColumn < 0)
        return;
    const int column = load("SortColumn", -1);
    const int order = load("SortOrder", 0);
    header()->setSortIndicator(column >= 0 && column < columns ? column : m_layout.sortColumn,
                               QtOrder(order == 1 || order == -1 ? order : m_layout.sortOrder));
}

void CAutoListView::SetPositions(const std::vector<int>& positions) {
    for (int i = 0; i < header()->count(); i++)
        header()->moveSection(header()->visualIndex(positions[i]), i);
}

void CAutoListView::ResetColumns() {
    const double scale = DialogUnit(*this).width() * 4 / 6;
    for (int i = 0; i < header()->count(); i++) {
        const int width = static_cast<int>(m_layout.columns[i].width * scale);
        header()->resizeSection(i, width ? std::max(width, header()->sectionSizeHint(i)) : 0);
    }
    m_spreader->Start();
    SetPositions(m_layout.positions);
    if (m_layout.sortColumn >= 0) {
        const QSignalBlocker quiet(header());
        header()->setSortIndicator(m_layout.sortColumn, QtOrder(m_layout.sortOrder));
    }
    Sort();
}

void CAutoListView::SetData(CAutoListViewData* data) {
    m_model->SetData(data);
    Refresh(true, true);
}

void CAutoListView::Refresh(bool reset, bool sort) {
    {
        const QScopedValueRollback quiet(m_notifySelection, false);
        if (reset) {
            m_model->Reset();
            setCurrentIndex({}); // else Qt gives the focus to the first row
        } else {
            m_model->UpdateCount();
        }
        if (sort)
            Sort();
        Redraw();
    }
    Q_EMIT SelectionChanged();
}

void CAutoListView::Sort() {
    if (m_layout.sortColumn < 0)
        return;
    m_model->sort(header()->sortIndicatorSection(), header()->sortIndicatorOrder());
    scrollTo(currentIndex());
}

std::vector<int> CAutoListView::GetSelectedItems() const {
    std::vector<int> items;
    for (const QItemSelectionRange& range : selectionModel()->selection())
        for (int item = range.top(); item <= range.bottom(); item++)
            items.push_back(item);
    std::sort(items.begin(), items.end());
    return items;
}

QItemSelection CAutoListView::Rows(int first, int last) const {
    const QModelIndex top = m_model->index(first, 0);
    const QModelIndex bottom = m_model->index(last, header()->count() - 1);
    return top.isValid() && bottom.isValid() ? QItemSelection(top, bottom) : QItemSelection();
}

void CAutoListView::scrollTo(const QModelIndex& index, ScrollHint hint) {
    const int left = horizontalScrollBar()->value();
    QTreeView::scrollTo(index, hint);
    horizontalScrollBar()->setValue(left);
}

void CAutoListView::Select(const QItemSelection& selection, bool notify) {
    {
        const QScopedValueRollback quiet(m_notifySelection, false);
        selectionModel()->clearSelection(); // apart, for Qt compares each old range with each new one
        selectionModel()->select(selection, QItemSelectionModel::Select);
    }
    if (notify)
        Q_EMIT SelectionChanged();
}

void CAutoListView::SelectAll(bool notify) {
    Select(Rows(0, m_model->rowCount() - 1), notify);
}

void CAutoListView::InvertSelection(bool notify) {
    QItemSelection others;
    std::vector<int> selected = GetSelectedItems();
    selected.push_back(m_model->rowCount());
    int first = 0;
    for (const int item : selected) {
        if (item > first)
            others.append(Rows(first, item - 1));
        first = item + 1;
    }
    Select(others, notify);
}

void CAutoListView::SelectOnly(int item, bool notify) {
    SetFocusItem(item);
    Select(Rows(item, item), notify);
}

void CAutoListView::SelectRange(int first, int last, bool notify) {
    scrollTo(m_model->index(last, 0));
    Select(Rows(first, last), notify);
}

void CAutoListView::SelectItems(std::vector<int> items, bool notify) {
    if (!items.empty())
        scrollTo(m_model->index(items.back(), 0));
    std::sort(items.begin(), items.end());
    QItemSelection selection;
    for (size_t first = 0, end; first < items.size(); first = end) {
        for (end = first + 1; end < items.size() && items[end] <= items[end - 1] + 1;)
            end++;
        selection.append(Rows(items[first], items[end - 1]));
    }
    Select(selection, notify);
}

void CAutoListView::SetFocusItem(int item) {
    selectionModel()->setCurrentIndex(m_model->index(item, 0), QItemSelectionModel::NoUpdate);
    scrollTo(currentIndex());
}

void CAutoListView::selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) {
    QTreeView::selectionChanged(selected, deselected);
    if (m_notifySelection)
        Q_EMIT SelectionChanged();
}

void CAutoListView::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isEnter || GetFocusedItem() < 0 || !isSignalConnected(QMetaMethod::fromSignal(&CAutoListView::ItemActivated)))
        return QTreeView::keyPressEvent(event);
    Q_EMIT ItemActivated(GetFocusedItem()); // and the dialog's default button does not see the key
}
