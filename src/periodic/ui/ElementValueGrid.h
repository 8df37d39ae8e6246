#pragma once

#include "periodic/ElementValuePairs.h"

#include <functional>
#include <optional>
#include <string>

class CHotEdit;
class QTreeWidget;
class QTreeWidgetItem;

struct TElementValueColumns {
    std::string caption; // of the value
    int decimals = -1;   // -1: as many as a value needs, up to six
    double scale = 1;    // a cell shows its value multiplied by this
    // The texts for a cell that holds no number from 0 on; they get the element's label. Without the second there is no
    // column of second values.
    int valueMessage = 0;
    int secondValueMessage = 0;
    std::function<std::string(int32_t number)> label = {}; // the symbol when there is none
};

// A list of elements whose values are edited in their cells. An empty cell is 0; a cell that the user leaves alone
// keeps all digits of its value.
class CElementValueGrid {
  public:
    CElementValueGrid(QTreeWidget& list, TElementValueColumns columns);

    void Fill(const TElementValuePairs& values);
    // The rows of these elements remain, and the new ones among them get empty rows.
    void SetElements(const TElementList& elements);

    // None when a cell is wrong; the user is shown which.
    std::optional<TElementValuePairs> ReadStrictly() { return Read(true); }
    // A wrong cell is 0.
    TElementValuePairs ReadLeniently() { return *Read(false); }

  private:
    enum EColumn { COLUMN_ELEMENT, COLUMN_VALUE, COLUMN_SECOND_VALUE };

    bool HasSecondColumn() const { return m_columns.secondValueMessage != 0; }
    void ShowCell(QTreeWidgetItem& row, EColumn column, double value) const;
    bool ReadCell(int row, EColumn column, double& value, bool strictly) const;
    std::optional<TElementValuePairs> Read(bool strictly);

    QTreeWidget& m_list;
    CHotEdit* m_editor; // belongs to the list
    TElementValueColumns m_columns;
    TElementList m_elements; // of the rows
};
