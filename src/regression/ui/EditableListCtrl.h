#pragma once

#include <QTableWidget>

// A grid of cells with a colour, a picture and a text each; its titles above and beside scroll with it, by whole
// columns.
class CEditableListCtrl : public QTableWidget {
    Q_OBJECT

  public:
    explicit CEditableListCtrl(QWidget* parent = nullptr);

    void SetRowHeight(int height); // in pixels; also the side of the pictures

  Q_SIGNALS:
    void ImageClicked(int row, int column); // the picture of the cell, not its text

  protected:
    void mousePressEvent(QMouseEvent* event) override;
};
