#pragma once

#include "common/AutoListData.h"

#include <QTreeView>

#include <span>
#include <vector>

class CColumnSpreader;

struct TListColumn {
    int title; // number of its text
    int width; // by default, in pixels of a font whose characters are 6 pixels wide
    Qt::AlignmentFlag alignment = Qt::AlignLeft;
};

struct TAutoListLayout {
    const char* section; // of the settings, where the user's layout is kept
    std::span<const TListColumn> columns;
    std::vector<int> positions = {}; // the columns as they stand by default, from the left; empty: by number
    int sortColumn = 0;              // by default; -1: the rows keep the order of their owner
    int sortOrder = 1;
    int searchColumn = 0;  // in which typed letters find a row; -1: none
    int numberColumn = -1; // in which digits do; -1: as letters
};

// A list of any number of rows, sorted by a click on a column's title. It keeps the widths, places and sorting of its
// columns between runs; until the user changes a width, the columns fill the list. The selection and the focus follow
// their rows when the list is sorted.
class CAutoListView : public QTreeView {
    Q_OBJECT

  public:
    explicit CAutoListView(TAutoListLayout layout, QWidget* parent = nullptr);
    ~CAutoListView() override; // stores the layout

    // The data must outlive its use here; null: no rows.
    void SetData(CAutoListViewData* data);
    // After the owner has changed the rows. A reset forgets selection, focus and scroll position, which otherwise stay
    // at their places in the list.
    void Refresh(bool reset, bool sort);
    // After the texts of rows have changed.
    void Redraw() { viewport()->update(); }
    void ResetColumns();

    std::vector<int> GetSelectedItems() const;                  // from the top
    int GetFocusedItem() const { return currentIndex().row(); } // -1: none

    // What is selected afterwards, and nothing else. Without `notify` there is no signal.
    void SelectAll(bool notify = true);
    void ClearSelection(bool notify = true) { Select({}, notify); }
    void InvertSelection(bool notify = true);
    void SelectOnly(int item, bool notify = true);             // it gets the focus and comes into view
    void SelectRange(int first, int last, bool notify = true); // the last one comes into view
    void SelectItems(std::vector<int> items, bool notify = true);
    void SetFocusItem(int item); // comes into view; the selection stays

    void selectAll() override { SelectAll(); } // Qt's own takes very long when many single rows are selected
    void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override; // up and down only

  Q_SIGNALS:
    void SelectionChanged();      // once for each change, also after every Refresh
    void ItemActivated(int item); // by a double click or Enter

  protected:
    void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    class CModel;

    void LoadLayout();
    void SetPositions(const std::vector<int>& positions);
    void Sort();
    void Select(const QItemSelection& selection, bool notify);
    QItemSelection Rows(int first, int last) const;

    TAutoListLayout m_layout;
    CModel* m_model;
    CColumnSpreader* m_spreader; // a child
    bool m_notifySelection = true;
};
