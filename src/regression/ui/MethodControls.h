#pragma once

#include "regression/TermGrid.h"
#include "regression/ui/EditableListCtrl.h"

#include <QComboBox>

// The controls that only the window of a method has.

// Shows the cells of TermGrid.h. Their boxes are grey unless the terms are chosen by hand.
class CTermGridCtrl : public CEditableListCtrl {
  public:
    CTermGridCtrl();

    // A title for each row, which is that of its column too.
    void ShowTerms(const QStringList& titles, const std::vector<TTermCell>& cells, bool isManual);

  protected:
    void keyPressEvent(QKeyEvent* event) override; // the space bar clicks the box of the current cell

  private:
    void MakeCells(int size);
};

// A combo box that says when its list is about to open.
class CAnnouncingComboBox : public QComboBox {
    Q_OBJECT

  public:
    void showPopup() override;

  Q_SIGNALS:
    void Opening();
};

// Its rows are whole paths. While it is closed it leaves out as many folders of the chosen one as it must.
class CPathComboBox : public CAnnouncingComboBox {
  public:
    CPathComboBox();

    void showPopup() override;

  protected:
    void paintEvent(QPaintEvent* event) override;
};
