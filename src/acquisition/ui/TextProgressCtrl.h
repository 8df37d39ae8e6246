#pragma once

#include <QWidget>

// A progress bar with its percentage in the middle, which can be read over both of its parts.
class CTextProgressCtrl : public QWidget {
  public:
    struct TColors {
        QColor bar = Qt::darkRed;
        QColor background = Qt::white;
        QColor textOverBackground = Qt::darkRed;
        QColor textOverBar = Qt::white;
    };

    explicit CTextProgressCtrl(QWidget* parent = nullptr);

    void SetPos(int percent); // cut to 0 to 100
    QString ShownText() const;

    void SetColors(const TColors& colors);

    QSize sizeHint() const override;

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    int m_position = 0;
    TColors m_colors;
};
