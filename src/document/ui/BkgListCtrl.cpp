#include "document/ui/BkgListCtrl.h"

#include "platform/ui/ListLook.h"

namespace {

class CColorDelegate : public CListDelegate {
  public:
    using CListDelegate::CListDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        QStyleOptionViewItem unselected = option;
        unselected.state &= ~QStyle::State_Selected;
        CListDelegate::paint(painter, unselected, index);
    }
};

} // namespace

CBkgListCtrl::CBkgListCtrl(QWidget* parent) : QTreeWidget(parent) {
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setAlternatingRowColors(true);
    ApplyListLook(*this);
    setItemDelegateForColumn(0, new CColorDelegate(this));
}
