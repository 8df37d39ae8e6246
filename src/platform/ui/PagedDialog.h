#pragma once

#include "platform/ui/Dialog.h"

#include <memory>
#include <string>
#include <vector>

class CPagedDialog;

// A page of a paged dialog; its template has EStyle::Child.
class CPagedDialogPage : public CDialog {
    Q_OBJECT

  public:
    CPagedDialogPage(int id, CPagedDialog& parent);

    virtual std::string GetTitle() const = 0;
    virtual void Activate();   // it has been chosen: shows it
    virtual bool Deactivate(); // another one has been chosen: hides it; false refuses
    virtual void Reposition(); // to the dialog's page rectangle

  private:
    CPagedDialog& m_parent;
};

// A dialog that shows one of several pages at a time. It has room for the largest of them.
class CPagedDialog : public CDialog {
    Q_OBJECT

  public:
    // Pages are shown over the control `place`, and have its place in the tab order.
    CPagedDialog(int id, int place, QWidget* parent = nullptr) : CDialog(id, parent), m_place(place) {}

    void AddPage(std::unique_ptr<CPagedDialogPage> page);
    CPagedDialogPage* GetPage(int index) const; // null outside the list
    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    int GetCurrentPageIndex() const { return m_currentPage; } // -1: none

    // An index without a page shows none.
    virtual void SelectPage(int index);
    virtual void RepositionCurrentPage();
    QRect GetPageRect() const { return Control(m_place)->geometry(); } // in this dialog

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    int m_place;
    std::vector<std::unique_ptr<CPagedDialogPage>> m_pages;
    int m_currentPage = -1;
};
