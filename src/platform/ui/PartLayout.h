#pragma once

#include "platform/Resources.h"

#include <QLayoutItem>
#include <QPointer>
#include <QWidget>

#include <memory>
#include <vector>

// The items of Qt's layouts from which a dialog by structure is made. They work out sizes from the font whenever they
// are asked, so a dialog follows a change of font, and of what is hidden, by itself.

// How much an item wants spare room. In each row or column the items that want it most share it.
enum class EGrowth {
    None,
    Spare,  // the end of a row or column, where room goes that nothing wants
    Fills,  // a field or group, which reaches to the edge
    Grows,  // a list or plot, which shows more when it is larger
    Stretch // asked for by the table
};

// Labels that all are as wide as the widest of them.
using TLabelColumn = std::vector<QPointer<QWidget>>;

class CPartItem : public QWidgetItem {
  public:
    CPartItem(QWidget& widget, const TDialogPart& part, const QLayout& layout);

    // The item that holds a widget of a dialog by structure; null for other widgets.
    static CPartItem* Of(const QWidget& widget);

    void SetWidget(QWidget& widget) { wid = &widget; }
    void CoverCell() { m_coversCell = true; } // it is as wide as its cell, also when it wants no spare room
    void JoinLabels(std::shared_ptr<TLabelColumn> labels);

    EGrowth Growth(Qt::Orientation direction) const;

    bool isEmpty() const override; // also a container in which everything is hidden
    QSize sizeHint() const override;
    QSize minimumSize() const override;
    QSize maximumSize() const override;
    Qt::Orientations expandingDirections() const override;
    void setGeometry(const QRect& cell) override;

  private:
    bool IsContainer() const;
    int Width(int characters) const;
    int Height(int lines) const;
    int PreferredWidth(int own) const;

    const QLayout& m_layout;
    EControl m_kind;
    EStyle m_style;
    int m_characters;
    int m_lines;
    bool m_coversCell = false;
    std::shared_ptr<TLabelColumn> m_labels;
};

// Empty room in a row or column.
class CSpareItem : public QSpacerItem {
  public:
    CSpareItem(Qt::Orientation direction, EGrowth growth, const QLayout& layout);

    EGrowth Growth(Qt::Orientation direction) const { return direction == m_direction ? m_growth : EGrowth::None; }
    Qt::Orientations expandingDirections() const override;

  private:
    const QLayout& m_layout;
    Qt::Orientation m_direction;
    EGrowth m_growth;
};

// Whether a part only arranges others and shows nothing itself.
bool IsArrangement(EControl kind);

// Brings all layouts in a window up to date. Qt does that by itself only while the window is shown, and a moment later.
void SettleLayouts(QWidget& window);
