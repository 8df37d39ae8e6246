#pragma once

#include "platform/ui/Dialog.h"

class QTreeWidget;

// A list of a dialog in which the user ticks rows and, with two buttons, puts them in order.
class CCheckedOrderList {
  public:
    struct TItem {
        std::string text;
        bool checked = false;
        int key = 0; // for the owner
    };
    struct TControls {
        int list;
        int up;
        int down;
    };

    // `changed` runs after each tick and each move.
    CCheckedOrderList(
        CDialog& dialog, TControls controls, std::function<void()> changed = [] {});

    // Selects the first.
    void SetItems(std::vector<TItem> items);
    const std::vector<TItem>& Items() const { return m_items; }

  private:
    void Fill(int selected);
    void Move(int direction);
    void UpdateButtons();

    CDialog& m_dialog;
    TControls m_controls;
    QTreeWidget& m_list;
    std::function<void()> m_changed;
    std::vector<TItem> m_items;
};
