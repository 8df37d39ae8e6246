#pragma once

#include <QLineEdit>
#include <QPointer>
#include <QTreeWidget>

#include <optional>
#include <string_view>
#include <vector>

// Edits the cells of a list in place, in a field over the cell. Enter, or leaving the field or the row, writes its text
// into the cell; Escape leaves the cell as it was, and so does a text that has not been changed. The list's owner
// decides which cells: it connects Activated and calls Edit.
class CHotEdit : public QObject {
    Q_OBJECT

  public:
    explicit CHotEdit(QTreeWidget& list); // goes with the list

    bool IsEditing() const { return m_field; }
    // Commits what is being edited and goes on with this cell, all of its text selected.
    void Edit(QTreeWidgetItem& item, int column);
    void Type(const QString& text); // into the open field, as if with the keyboard
    void Commit() { End(true); }
    void Cancel() { End(false); }

  Q_SIGNALS:
    // A double click, Enter or F2 on a row. The column is the one under the mouse, or -1.
    void Activated(QTreeWidgetItem* item, int column);
    // The cell has a new text, the field is gone.
    void Committed(QTreeWidgetItem* item, int column, const QString& before);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    bool FilterListKey(int key);
    bool FilterField(QEvent& event);
    void PlaceField();
    void End(bool commit);

    QTreeWidget& m_list;
    QPointer<QLineEdit> m_field; // only while a cell is edited
    QPersistentModelIndex m_cell;
    QString m_shown; // in the field at first
};

// For the column of Activated: itself when it can be edited, else the first that can.
int ChooseColumn(int column, const std::vector<int>& editable);

// A cell that shows a number rounded keeps the number: while its text is unchanged, reading gives that exactly.
void ShowCellReal(QTreeWidgetItem& item, int column, double value, std::string_view text);
std::optional<double> ReadCellReal(const QTreeWidgetItem& item, int column); // none: the text is no number
