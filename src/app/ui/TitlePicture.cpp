#include "app/ui/TitlePicture.h"

#include "app/Ids.h"
#include "platform/Resources.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"

#include <QPainter>
#include <QScreen>

static constexpr int COPYRIGHT_YEAR = 2024;
static constexpr QColor TEXT_COLOR(42, 22, 111);
static constexpr int TEXT_PIXELS = 12;
static constexpr int FOOT_HEIGHT = 52; // the light strip of the picture

CTitlePicture::CTitlePicture(std::string_view line, QWidget* parent, Qt::WindowFlags flags)
    : QWidget(parent, flags), m_picture(LoadPicture(IDB_SPLASH)) {
    setFixedSize(m_picture.deviceIndependentSize().toSize());
    SetLine(line);
}

void CTitlePicture::SetLine(std::string_view line) {
    m_line = QtText(line);
    setAccessibleName(m_line);
    update();
}

void CTitlePicture::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.drawPixmap(rect(), m_picture);
    QFont small = font();
    small.setPixelSize(TEXT_PIXELS);
    painter.setFont(small);
    painter.setPen(TEXT_COLOR);
    painter.drawText(rect().adjusted(0, height() - FOOT_HEIGHT, 0, 0), Qt::AlignCenter,
                     QtText(SafeFormat(LoadText(IDS_COPYRIGHT), COPYRIGHT_YEAR)) + u'\n' + m_line);
}

CSplashWnd::CSplashWnd(QWidget& mainWindow)
    : CTitlePicture(LoadText(IDS_SPLASH_LOADING), &mainWindow, Qt::SplashScreen) {
    // The desktop may not have given a maximised window its size yet.
    const QRect place = mainWindow.isMaximized() ? mainWindow.screen()->availableGeometry() : mainWindow.geometry();
    move(place.center() - rect().center());
    setAttribute(Qt::WA_ShowWithoutActivating);
    setWindowModality(Qt::ApplicationModal); // Qt delivers the keys that have come until now as soon as it shows
    show();
}

void CSplashWnd::SetStatusText(std::string_view text) {
    SetLine(text);
    repaint();
}

void CSplashWnd::ResetStatusText() {
    SetStatusText(LoadText(IDS_SPLASH_LOADING));
}
