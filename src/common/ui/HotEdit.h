#pragma once

#include <QLineEdit>
#include <QPointer>
#include <QTreeWidget>

#include <optional>
#include <string_view>
#include <vector>

// Edits the cells of a list in place, in a field over the cell. Enter, or leaving the field or the row, writes its text
// into the cell; Escape leaves the cell as it was, and so does a text that has not been changed. Tab goes on to the
// next cell that can be edited. The list's owner decides which cells: it connects Activated and calls Edit.
class CHotEdit : public QObject {
    Q_OBJECT

  public:
    // `columns` are those that the user edits, from the left. Without any, Activated names every column, and Tab leaves
    // the list. The left and right keys move in lists that show the focus of single cells.
    explicit CHotEdit(QTreeWidget& list, std::vector<int> columns = {}); // goes with the list

    bool IsEditing() const { return m_field; }
    // Commits what is being edited and goes on with this cell, all of its text selected.
    void Edit(QTreeWidgetItem& item, int column);
    void Type(const QString& text); // into the open field, as if with the keyboard
    void Commit() { End(true); }
    void Cancel() { End(false); }

  Q_SIGNALS:
    // A double click on a cell; or Enter or F2, which take the current cell. In a column that the user does not edit,
    // it is the row's first cell that can be.
    void Activated(QTreeWidgetItem* item, int column);
    // The cell has a new text, the field is gone.
    void Committed(QTreeWidgetItem* item, int column, const QString& before);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void Activate(QTreeWidgetItem* item, int column);
    bool FilterListKey(int key);
    bool GoAcross(int step);
    void EditFrom(int row, int column, int step);
    bool FilterField(QEvent& event);
    void PlaceField();
    void End(bool commit);

    QTreeWidget& m_list;
    std::vector<int> m_columns;
    QPointer<QLineEdit> m_field; // only while a cell is edited
    QPersistentModelIndex m_cell;
    QString m_shown; // in the field at first
};

// A cell that shows a number rounded keeps the number: while its text is unchanged, reading gives that exactly.
void ShowCellReal(QTreeWidgetItem& item, int column, double value, std::string_view text);
std::optional<double> ReadCellReal(const QTreeWidgetItem& item, int column); // none: the text is no number
