#pragma once

#include <QWidget>

#include <string_view>

// The program's title picture, with the copyright notice and one more line at its foot.
class CTitlePicture : public QWidget {
  public:
    explicit CTitlePicture(std::string_view line, QWidget* parent = nullptr, Qt::WindowFlags flags = {});

    void SetLine(std::string_view line);

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    QPixmap m_picture;
    QString m_line;
};

// Shown over the middle of the main window for as long as the object lives. The main window takes no input meanwhile.
class CSplashWnd : public CTitlePicture {
  public:
    explicit CSplashWnd(QWidget& mainWindow);

    // Painted at once.
    void SetStatusText(std::string_view text);
    void ResetStatusText();
};
