#include "platform/ui/DialogTemplate.h"

#include <QCheckBox>
#include <QFontMetrics>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include <algorithm>
#include <cmath>

static constexpr int GAP = 4;                 // between a text that has grown and its neighbour, in pixels
static constexpr double LARGEST_WIDENING = 3; // of a dialog whose texts find no room

namespace {

struct TPlacedControl {
    TControlResource resource;
    QWidget* widget;
    QRect place;
};

} // namespace

QSizeF DialogUnit(const QWidget& dialog) {
    static const QString letters = QStringLiteral("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
    const QFontMetricsF metrics(dialog.font());
    // Tables give a one-line field 12 units, which must hold it with its frame.
    QLineEdit field;
    field.setFont(dialog.font());
    return {metrics.horizontalAdvance(letters) / letters.size() / 4,
            std::max(metrics.height() / 8, field.sizeHint().height() / 12.0)};
}

static QRect InPixels(const TControlResource& row, QSizeF unit) {
    const auto pixels = [](double value) { return static_cast<int>(std::lround(value)); };
    const QPoint topLeft(pixels(row.x * unit.width()), pixels(row.y * unit.height()));
    const QPoint end(pixels((row.x + row.width) * unit.width()), pixels((row.y + row.height) * unit.height()));
    return {topLeft, QSize(end.x() - topLeft.x(), end.y() - topLeft.y())};
}

// The width at which the control's text is whole.
static int NeededWidth(const TPlacedControl& control) {
    const QWidget* widget = control.widget;
    if (const auto* label = qobject_cast<const QLabel*>(widget)) {
        if (!label->wordWrap())
            return label->text().isEmpty() ? 0 : label->sizeHint().width();
        const int lines = control.resource.height / DIALOG_LINE;
        const int height = lines * label->fontMetrics().height();
        int width = control.place.width();
        while (label->heightForWidth(width) > height && width < 3 * control.place.width())
            width += 8;
        return width;
    }
    if (const auto* button = qobject_cast<const QPushButton*>(widget))
        return button->fontMetrics().size(Qt::TextShowMnemonic, button->text()).width() +
               (button->icon().isNull() ? 0 : button->iconSize().width() + GAP) + 2 * GAP;
    if (qobject_cast<const QCheckBox*>(widget) || qobject_cast<const QRadioButton*>(widget))
        return widget->sizeHint().width();
    return 0;
}

static int NeededHeight(const TPlacedControl& control) {
    const int height = control.widget->heightForWidth(control.place.width());
    return height > 0 ? height : control.widget->sizeHint().height();
}

// How far a control may reach to the right, or with `left` to the left, before it meets another one.
static int FreeEdge(const TPlacedControl& control, const std::vector<TPlacedControl>& all, int dialogWidth, bool left) {
    const QRect& place = control.place;
    int edge = left ? 0 : dialogWidth;
    const auto stopAt = [&](int x) { edge = left ? std::max(edge, x + GAP) : std::min(edge, x - GAP); };
    for (const TPlacedControl& other : all) {
        const QRect& its = other.place;
        if (&other == &control || its.top() > place.bottom() || its.bottom() < place.top())
            continue;
        if (its.contains(place)) // a group box or frame around it
            stopAt(left ? its.left() : its.right() + 1);
        else if (left ? its.right() < place.left() : its.left() > place.right())
            stopAt(left ? its.right() + 1 : its.left());
    }
    return edge;
}

// Gives a text the room it needs, as far as there is any. Buttons keep their width: they stand in columns.
static bool GiveRoom(TPlacedControl& control, const std::vector<TPlacedControl>& all, int dialogWidth) {
    const EStyle style = control.resource.style;
    const bool isLabel = control.resource.kind == EControl::Label;
    const int needed = NeededWidth(control);
    if (isLabel && !HasStyle(style, EStyle::Center) && control.place.height() > 0) {
        // Beyond its text a label cannot be seen: it takes all the room, for the texts it gets later.
        const bool wrapped = qobject_cast<QLabel*>(control.widget)->wordWrap();
        if (!wrapped || needed > control.place.width()) {
            const bool left = HasStyle(style, EStyle::Right);
            const int edge = FreeEdge(control, all, dialogWidth, left);
            if (left)
                control.place.setLeft(std::min(edge, control.place.left()));
            else
                control.place.setRight(std::max(edge - 1, control.place.right()));
        }
    } else if (control.resource.kind == EControl::CheckBox || control.resource.kind == EControl::RadioButton) {
        const int edge = FreeEdge(control, all, dialogWidth, false);
        const int end = std::min(edge, control.place.left() + needed);
        control.place.setRight(std::max(end - 1, control.place.right()));
    }
    return needed <= control.place.width();
}

void PlaceControls(const TDialogResource& resource, const std::vector<TDialogControl>& controls, QWidget& dialog) {
    const QSizeF unit = DialogUnit(dialog);
    std::vector<TPlacedControl> placed;
    QSize size;
    bool fits = false;
    for (double widening = 1; !fits && widening <= LARGEST_WIDENING; widening += 0.05) {
        const QSizeF wider(unit.width() * widening, unit.height());
        size = InPixels({.width = resource.width, .height = resource.height}, wider).size();
        placed.clear();
        for (const TDialogControl& control : controls)
            placed.push_back({control.resource, control.widget, InPixels(control.resource, wider)});
        fits = true;
        for (TPlacedControl& control : placed)
            fits &= GiveRoom(control, placed, size.width());
    }
    for (TPlacedControl& control : placed) {
        if (control.resource.kind == EControl::ComboBox)
            control.place.setHeight(InPixels({.height = 12}, unit).height());
        else if (control.resource.kind == EControl::Label && control.place.height() > 0) // rounding may take a pixel
            control.place.setHeight(std::max(control.place.height(), NeededHeight(control)));
        else if (control.resource.kind == EControl::GroupBox) // its frame begins below the title, not within it
            control.place.setTop(control.place.top() - control.widget->fontMetrics().height() / 3);
        control.widget->setGeometry(control.place);
        if (control.resource.kind == EControl::Picture)
            ShowPicture(*control.widget, control.resource.picture);
    }
    dialog.resize(size);
}
