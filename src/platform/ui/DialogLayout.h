#pragma once

#include <QPointer>
#include <QWidget>

#include <deque>
#include <initializer_list>
#include <span>

// How a control's edges follow its parent's. Other combinations keep the left or top margin and the size.
enum EDialogLayout : uint8_t {
    DL_LEFT = 0x01, // keep this margin
    DL_TOP = 0x02,
    DL_RIGHT = 0x04,
    DL_BOTTOM = 0x08,
    DL_SCALE_LEFT = 0x10, // scale this margin with the parent's size
    DL_SCALE_TOP = 0x20,
    DL_SCALE_RIGHT = 0x40,
    DL_SCALE_BOTTOM = 0x80,
};

struct TDialogLayoutRow {
    int id;
    uint8_t flags; // of EDialogLayout
};

// Keeps the controls of a resizable window in place. Margins are those at the time of Add.
class CDialogLayout : public QObject {
    Q_OBJECT

  public:
    void Add(QWidget& parent, QWidget& control, uint8_t flags);
    // Controls by the ids that CDialog gives them; rows without one are skipped.
    void AddItems(QWidget& parent, std::span<const TDialogLayoutRow> rows);
    void AddItems(QWidget& parent, std::initializer_list<TDialogLayoutRow> rows) {
        AddItems(parent, std::span(rows.begin(), rows.size()));
    }

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    struct TDialogLayoutItem {
        QPointer<QWidget> parent;
        QPointer<QWidget> control;
        uint8_t flags;
        QSize parentSize; // as captured, with the place of the control then
        QRect place;
    };

    static void Capture(TDialogLayoutItem& item);
    static void Place(const TDialogLayoutItem& item);

    std::deque<TDialogLayoutItem> m_items;
};
