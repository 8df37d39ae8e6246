#pragma once

#include <QLabel>

// A label of plain text. A line that is too long for it is shown with "…" in its middle, and whole in a tool tip.
class CTextLabel : public QLabel {
    Q_OBJECT

  public:
    explicit CTextLabel(const QString& text = {}, QWidget* parent = nullptr);

    QString ShownText() const;

  protected:
    void paintEvent(QPaintEvent* event) override;
    bool event(QEvent* event) override;

  private:
    QString WholeText() const;
};

// Between a text in which "&" marks the access key and "&&" stands for "&", and the text as the user reads it.
QString WithoutAccessKey(QString caption);
QString AsCaption(QString text);

// Without the mark of its key and without ":".
QString NameOfLabel(const QLabel& label);
// Makes the label that of a control, which gets its access key and, for screen readers, its name.
void NameControl(QLabel& label, QWidget& control);
