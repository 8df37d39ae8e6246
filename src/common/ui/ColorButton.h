#pragma once

#include <QFrame>
#include <QPushButton>

#include <vector>

class QToolButton;

// A button that shows a colour and lets the user choose another one.
class CColorButton : public QPushButton {
    Q_OBJECT

  public:
    explicit CColorButton(QWidget* parent = nullptr);

    // An invalid colour is none: the default colour is shown.
    QColor GetColor() const { return m_color; }
    void SetColor(const QColor& color);
    QColor GetDefaultColor() const { return m_defaultColor; }
    void SetDefaultColor(const QColor& color) { m_defaultColor = color; }

    // The words for the default colour and for a free choice; an empty text takes that choice away.
    void SetDefaultText(const QString& text) { m_defaultText = text; }
    void SetCustomText(const QString& text) { m_customText = text; }

  Q_SIGNALS:
    void Selected(); // the user has chosen a colour

  protected:
    void initStyleOption(QStyleOptionButton* option) const override;
    void paintEvent(QPaintEvent* event) override;

  private:
    void OpenPopup();
    void Choose(const QColor& color);

    QColor m_color;
    QColor m_defaultColor;
    QString m_defaultText = QStringLiteral("Automatic");
    QString m_customText = QStringLiteral("More Colors...");
};

// The colours with names, between the default colour and the free choice. It closes by itself.
class CColourPopup : public QFrame {
    Q_OBJECT

  public:
    CColourPopup(const QColor& chosen, const QColor& defaultColor, const QString& defaultText,
                 const QString& customText, QWidget* parent);

  Q_SIGNALS:
    void Chosen(const QColor& color);
    void CustomChosen();

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    QToolButton* AddEntry(const QString& text);
    void Mark(QToolButton& entry);
    void MoveFrom(int entry, int key);

    std::vector<QToolButton*> m_entries; // in the order of the keyboard
    int m_firstColor = 0;                // among them
};
