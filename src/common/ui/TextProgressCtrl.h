#pragma once

#include <QWidget>

#include <string_view>

// A progress bar with a text in its middle that can be read over both of its parts.
class CTextProgressCtrl : public QWidget {
  public:
    struct TColors {
        QColor bar = Qt::darkRed;
        QColor background = Qt::white;
        QColor textOverBackground = Qt::darkRed;
        QColor textOverBar = Qt::white;
    };

    explicit CTextProgressCtrl(QWidget* parent = nullptr);

    // From 0 to 100 at first. With an empty range nothing is drawn.
    void SetRange(int lower, int upper);
    int GetPos() const { return m_position; }
    // These three give the former position.
    int SetPos(int position);
    int OffsetPos(int offset) { return SetPos(m_position + offset); }
    int StepIt() { return OffsetPos(m_step); }
    void SetStep(int step) { m_step = step; }

    // Without a text of its own it shows the percentage.
    void SetText(std::string_view text);
    void ShowText(bool show);
    QString ShownText() const;

    const TColors& GetColors() const { return m_colors; }
    void SetColors(const TColors& colors);

    QSize sizeHint() const override;

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    int ShareOf(int whole) const;

    int m_position = 0;
    int m_step = 1;
    int m_lower = 0;
    int m_upper = 100;
    QString m_text;
    bool m_showText = true;
    TColors m_colors;
};
