#pragma once

#include "platform/ui/Dialog.h"

#include <memory>
#include <string>
#include <vector>

class CPagedDialog;

// A page of a paged dialog; its table has the style Child.
class CPagedDialogPage : public CDialog {
    Q_OBJECT

  public:
    CPagedDialogPage(int id, CPagedDialog& parent);

    virtual std::string GetTitle() const = 0;
    virtual void Activate();   // it has been chosen: shows it
    virtual bool Deactivate(); // another one has been chosen: hides it; false refuses
};

// A dialog that shows one of several pages at a time. It has room for the largest of them.
class CPagedDialog : public CDialog {
    Q_OBJECT

  public:
    // Pages fill the Place with the id `place`, and have its place in the tab order.
    CPagedDialog(int id, int place, QWidget* parent = nullptr);

    void AddPage(std::unique_ptr<CPagedDialogPage> page);
    CPagedDialogPage* GetPage(int index) const; // null outside the list
    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    int GetCurrentPageIndex() const { return m_currentPage; } // -1: none

    // An index without a page shows none.
    virtual void SelectPage(int index);

  private:
    QWidget* m_area;
    std::vector<std::unique_ptr<CPagedDialogPage>> m_pages;
    int m_currentPage = -1;
};
