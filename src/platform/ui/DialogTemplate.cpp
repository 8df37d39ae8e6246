#include "platform/ui/DialogTemplate.h"

#include "platform/ui/DialogItems.h"
#include "platform/ui/LinesEdit.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"
#include "platform/ui/TextLabel.h"
#include "platform/ui/UpDown.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QDateEdit>
#include <QFontMetrics>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QStyle>
#include <QTreeWidget>

#include <algorithm>
#include <cmath>

static bool IsWrapped(const TControlResource& resource) {
    return resource.kind == EControl::Note || (resource.kind == EControl::Label && resource.height >= 2 * DIALOG_LINE);
}

Qt::Alignment TextAlignment(EStyle style) {
    return HasStyle(style, EStyle::Right)    ? Qt::AlignRight
           : HasStyle(style, EStyle::Center) ? Qt::AlignHCenter
                                             : Qt::AlignLeft;
}

static QWidget* MakeLabel(const TControlResource& resource, const QString& text) {
    auto* label = new CTextLabel(text);
    label->setAlignment(TextAlignment(resource.style) | (IsWrapped(resource) ? Qt::AlignTop : Qt::AlignVCenter));
    label->setWordWrap(IsWrapped(resource));
    return label;
}

static QWidget* MakeEdit(const TControlResource& resource, const QString& text) {
    if (HasStyle(resource.style, EStyle::MultiLine))
        return new CLinesEdit(text);
    auto* edit = new QLineEdit(text);
    edit->setAlignment(TextAlignment(resource.style));
    if (HasStyle(resource.style, EStyle::Password))
        edit->setEchoMode(QLineEdit::Password);
    return edit;
}

namespace {

template<class TButton>
class COutlinedChoice final : public TButton {
  public:
    using TButton::TButton;

  protected:
    void initStyleOption(QStyleOptionButton* option) const override {
        TButton::initStyleOption(option);
        ShowCheckOutline(option->palette);
    }
};

} // namespace

static QWidget* MakeChoice(const TControlResource& resource, const QString& text) {
    QAbstractButton* button;
    if (HasStyle(resource.style, EStyle::PushLike)) {
        auto* push = new QPushButton(text);
        push->setAutoDefault(false);
        button = push;
    } else if (resource.kind == EControl::RadioButton) {
        button = new COutlinedChoice<QRadioButton>(text);
    } else {
        button = new COutlinedChoice<QCheckBox>(text);
    }
    button->setCheckable(true);
    return button;
}

static QWidget* MakeList(const TControlResource& resource) {
    if (resource.kind == EControl::ListBox || HasStyle(resource.style, EStyle::Icons)) {
        auto* list = new QListWidget;
        ApplyListLook(*list);
        if (HasStyle(resource.style, EStyle::Icons)) {
            list->setViewMode(QListView::IconMode);
            list->setMovement(QListView::Static);
            list->setResizeMode(QListView::Adjust);
        }
        return list;
    }
    auto* tree = new QTreeWidget;
    ApplyListLook(*tree);
    const bool isTree = resource.kind == EControl::TreeView;
    tree->setRootIsDecorated(isTree);
    tree->setHeaderHidden(isTree);
    tree->setAlternatingRowColors(!isTree);
    tree->setAllColumnsShowFocus(true);
    tree->setUniformRowHeights(true);
    return tree;
}

static QWidget* MakeFrame(const TControlResource& resource) {
    auto* frame = new QFrame;
    const bool isLine = resource.height <= 1 || resource.width <= 1;
    frame->setFrameShape(!isLine ? QFrame::StyledPanel : resource.height <= 1 ? QFrame::HLine : QFrame::VLine);
    frame->setFrameShadow(QFrame::Sunken);
    return frame;
}

QWidget* MakeNativeControl(const TControlResource& resource) {
    const QString text = QtText(resource.text);
    switch (resource.kind) {
    case EControl::Label:
    case EControl::Note:
        return MakeLabel(resource, text);
    case EControl::Edit:
        return MakeEdit(resource, text);
    case EControl::Button:
    case EControl::DefaultButton:
        return new QPushButton(text);
    case EControl::CheckBox:
    case EControl::RadioButton:
        return MakeChoice(resource, text);
    case EControl::GroupBox:
        return new QGroupBox(text);
    case EControl::ComboBox: {
        auto* box = new QComboBox;
        box->setEditable(HasStyle(resource.style, EStyle::Editable));
        box->setInsertPolicy(QComboBox::NoInsert);
        return box;
    }
    case EControl::ListBox:
    case EControl::ListView:
    case EControl::TreeView:
        return MakeList(resource);
    case EControl::UpDown:
        return new CUpDown;
    case EControl::Date: {
        auto* date = new QDateEdit;
        date->setCalendarPopup(true);
        return date;
    }
    case EControl::Sign:
    case EControl::Picture: {
        auto* label = new QLabel;
        label->setAlignment(Qt::AlignCenter);
        return label;
    }
    case EControl::Frame:
        return MakeFrame(resource);
    default:
        return new QWidget;
    }
}

void MakeReadOnly(QWidget& field, bool readOnly) {
    field.setProperty("readOnly", readOnly);
    if (auto* lines = qobject_cast<QPlainTextEdit*>(&field); lines && readOnly)
        lines->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard); // a visible cursor
    QPalette palette;
    if (readOnly)
        palette.setBrush(QPalette::Base, palette.window());
    field.setPalette(palette);
}

void ShowPicture(QWidget& control, int picture) {
    if (auto* button = qobject_cast<QAbstractButton*>(&control)) {
        button->setIcon(LoadIcon(picture));
    } else if (auto* label = qobject_cast<QLabel*>(&control)) {
        QPixmap pixmap = LoadPicture(picture);
        const QSize size = pixmap.deviceIndependentSize().toSize();
        const bool hasOwnRoom = control.parentWidget() && control.parentWidget()->layout();
        if (!hasOwnRoom && (size.width() > control.width() || size.height() > control.height()))
            pixmap = LoadPicture(picture, size.scaled(control.size(), Qt::KeepAspectRatio));
        label->setPixmap(pixmap);
    }
}

void ShowSign(QWidget& control, EIcon icon) {
    if (auto* label = qobject_cast<QLabel*>(&control))
        label->setPixmap(StandardIcon(icon).pixmap(control.style()->pixelMetric(QStyle::PM_MessageBoxIconSize)));
}

void SetUpControl(const TControlResource& resource, int dialogId, QWidget& widget) {
    widget.setObjectName(QString::number(resource.id));
    if (resource.kind == EControl::Sign)
        ShowSign(widget, static_cast<EIcon>(resource.picture));
    else if (resource.picture)
        ShowPicture(widget, resource.picture);
    widget.setWhatsThis(
        QtText(CurrentResources().Popup(resource.help ? resource.help : ControlPopup(dialogId, resource.id))));
    if (HasStyle(resource.style, EStyle::Disabled))
        widget.setEnabled(false);
    widget.setVisible(!HasStyle(resource.style, EStyle::Hidden));
    if (HasStyle(resource.style, EStyle::ReadOnly))
        MakeReadOnly(widget, true);
    if (HasStyle(resource.style, EStyle::Bold))
        widget.setFont(CreateBoldFont(QFont()));
    if (resource.kind == EControl::DefaultButton) // only now does it know its dialog
        static_cast<QPushButton&>(widget).setDefault(true);
    if (HasStyle(resource.style, EStyle::NoTab))
        widget.setFocusPolicy(Qt::ClickFocus);
}

QButtonGroup* MakeRadioGroup(QWidget& owner) {
    auto* group = new QButtonGroup(&owner);
    QObject::connect(group, &QButtonGroup::buttonToggled, group, [group](const QAbstractButton* button, bool checked) {
        for (QAbstractButton* other : group->buttons())
            if (checked)
                other->setFocusPolicy(other == button ? Qt::StrongFocus : Qt::ClickFocus);
    });
    return group;
}

// A label names the control after it, and arrows step the field before them.
static void JoinNeighbours(const TDialogControl& before, const TDialogControl& control) {
    const std::string_view text = before.resource.text;
    const bool hasKey = text.find('&') != std::string_view::npos;
    const bool hasOwnText = *control.resource.text;
    if (control.resource.kind == EControl::UpDown)
        static_cast<CUpDown*>(control.widget)->SetField(*before.widget);
    else if (before.resource.kind == EControl::Label && control.resource.kind != EControl::Label && !text.empty() &&
             (hasKey || !hasOwnText))
        NameControl(*static_cast<QLabel*>(before.widget), *control.widget);
}

std::vector<TDialogControl> MakeControls(const TDialogResource& resource, QWidget& dialog) {
    std::vector<TDialogControl> controls;
    QButtonGroup* group = nullptr;
    for (const TControlResource& row : resource.controls) {
        QWidget* widget = MakeNativeControl(row);
        widget->setParent(&dialog);
        SetUpControl(row, resource.id, *widget);
        if (row.kind == EControl::GroupBox || row.kind == EControl::Frame)
            widget->lower(); // its content lies on it
        if (row.kind == EControl::RadioButton) {
            if (!group || HasStyle(row.style, EStyle::Group))
                group = MakeRadioGroup(dialog);
            group->addButton(static_cast<QAbstractButton*>(widget));
        }
        if (!controls.empty())
            JoinNeighbours(controls.back(), {row, widget});
        controls.push_back({row, widget});
    }
    return controls;
}
