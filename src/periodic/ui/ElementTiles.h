#pragma once

#include "common/Elements.h"
#include "periodic/ui/ElBut.h"

#include <array>

// The buttons of all elements in their places, with the numbers of the groups and periods around them. It has the focus
// for all of them.
class CElementTiles : public QWidget {
  public:
    CElementTiles(CElButtonHandler& handler, const QColor& selectedColor);

    // Null for a number that is not in the table.
    CElBut* Button(int32_t number) const;

  protected:
    void paintEvent(QPaintEvent* event) override; // a frame while it has the focus

  private:
    std::array<CElBut*, ELEMENT_COUNT> m_buttons{};
};
