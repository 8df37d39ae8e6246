#include "platform/ui/TextLabel.h"

#include <QHelpEvent>
#include <QPainter>
#include <QStyle>
#include <QToolTip>

CTextLabel::CTextLabel(const QString& text, QWidget* parent) : QLabel(text, parent) {
    setTextFormat(Qt::PlainText);
}

// QLabel knows access keys only while it has a control to lead to.
QString CTextLabel::WholeText() const {
    return buddy() ? WithoutAccessKey(text()) : text();
}

QString CTextLabel::ShownText() const {
    if (wordWrap() || sizeHint().width() <= width())
        return WholeText();
    QStringList lines = WholeText().split(u'\n');
    for (QString& line : lines)
        line = fontMetrics().elidedText(line, Qt::ElideMiddle, contentsRect().width());
    return lines.join(u'\n');
}

void CTextLabel::paintEvent(QPaintEvent* event) {
    const QString shown = ShownText();
    if (shown == WholeText())
        return QLabel::paintEvent(event);
    QPainter painter(this);
    drawFrame(&painter);
    style()->drawItemText(&painter, contentsRect(), alignment(), palette(), isEnabled(), shown, foregroundRole());
}

bool CTextLabel::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip || ShownText() == WholeText())
        return QLabel::event(event);
    QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(),
                       Qt::convertFromPlainText(WholeText(), Qt::WhiteSpacePre), this);
    return true;
}

QString WithoutAccessKey(QString caption) {
    for (qsizetype at = caption.indexOf(u'&'); at >= 0; at = caption.indexOf(u'&', at + 1))
        caption.remove(at, 1);
    return caption;
}

QString AsCaption(QString text) {
    return text.replace(u'&', QStringLiteral("&&"));
}

QString NameOfLabel(const QLabel& label) {
    const QString name = WithoutAccessKey(label.text()).trimmed();
    return name.endsWith(u':') ? name.chopped(1) : name;
}

void NameControl(QLabel& label, QWidget& control) {
    label.setBuddy(&control);
    control.setAccessibleName(NameOfLabel(label));
}
