#include "platform/ui/Pictures.h"

#include "platform/Resources.h"

#include <QApplication>
#include <QIconEngine>
#include <QPainter>
#include <QStyle>
#include <QStyleOption>
#include <QSvgRenderer>

static QByteArray PictureData(int id) {
    const TPictureResource* picture = CurrentResources().Picture(id);
    return picture ? QByteArray::fromRawData(picture->data.data(), static_cast<qsizetype>(picture->data.size()))
                   : QByteArray();
}

static void Draw(const QByteArray& data, QPainter& painter, const QRectF& place) {
    if (data.trimmed().startsWith('<'))
        QSvgRenderer(data).render(&painter, place);
    else
        painter.drawImage(place, QImage::fromData(data));
}

static QSize OwnSize(const QByteArray& data) {
    return data.trimmed().startsWith('<') ? QSvgRenderer(data).defaultSize() : QImage::fromData(data).size();
}

namespace {

// Draws the picture anew for each size: icons of a theme would need a file for each.
class CPictureEngine : public QIconEngine {
  public:
    explicit CPictureEngine(QByteArray data) : m_data(std::move(data)) {}

    QIconEngine* clone() const override { return new CPictureEngine(m_data); }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
        painter->drawPixmap(rect, scaledPixmap(rect.size(), mode, state, painter->device()->devicePixelRatioF()));
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override {
        QPixmap pixmap(size);
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        QRect place({}, OwnSize(m_data).scaled(size, Qt::KeepAspectRatio));
        place.moveCenter(pixmap.rect().center());
        Draw(m_data, painter, place);
        painter.end();
        QStyleOption option;
        option.palette = QApplication::palette();
        return mode == QIcon::Normal ? pixmap : QApplication::style()->generatedIconPixmap(mode, pixmap, &option);
    }

  private:
    QByteArray m_data;
};

} // namespace

QIcon LoadIcon(int id) {
    const QByteArray data = PictureData(id);
    return data.isEmpty() ? QIcon() : QIcon(new CPictureEngine(data));
}

QPixmap LoadPicture(int id, QSize size) {
    const QByteArray data = PictureData(id);
    if (data.isEmpty())
        return {};
    if (size.isEmpty())
        size = OwnSize(data);
    const double ratio = qApp->devicePixelRatio();
    QPixmap pixmap(size * ratio);
    pixmap.fill(Qt::transparent);
    pixmap.setDevicePixelRatio(ratio);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    Draw(data, painter, QRectF({}, size));
    return pixmap;
}

QIcon StandardIcon(EIcon icon) {
    static constexpr QStyle::StandardPixmap ICONS[] = {QStyle::SP_CustomBase, QStyle::SP_MessageBoxInformation,
                                                       QStyle::SP_MessageBoxQuestion, QStyle::SP_MessageBoxWarning,
                                                       QStyle::SP_MessageBoxCritical};
    return icon == EIcon::None ? QIcon() : QApplication::style()->standardIcon(ICONS[static_cast<size_t>(icon)]);
}
