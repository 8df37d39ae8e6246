#include "platform/ui/DialogStructure.h"

#include "platform/ui/Companion.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/PartLayout.h"
#include "platform/ui/QtText.h"
#include "platform/ui/ScrollArea.h"
#include "platform/ui/TextLabel.h"
#include "platform/ui/UpDown.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QGroupBox>
#include <QHeaderView>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QStackedWidget>
#include <QStyle>
#include <QTreeWidget>

#include <algorithm>

using enum EControl;

static constexpr int SCROLL_LINES = 12; // where the table gives none

namespace {

// The labels of forms whose left edges are in line, and those of the forms one group further in.
struct TFormColumn {
    std::shared_ptr<TLabelColumn> labels = std::make_shared<TLabelColumn>();
    std::unique_ptr<TFormColumn> inGroups;

    TFormColumn& InGroups() { return *(inGroups ? inGroups : inGroups = std::make_unique<TFormColumn>()); }
};

// A part that has been made, with the controls in it that have a number.
struct TMadePart {
    QWidget* widget = nullptr; // none for empty room
    std::vector<QWidget*> controls;
};

// The style leaves a long text hardly any room to the button's frame.
class CPushButton : public QPushButton {
  public:
    explicit CPushButton(const char* text) : QPushButton(QtText(text)) {}

    QSize sizeHint() const override {
        if (text().isEmpty())
            return QPushButton::sizeHint();
        const int picture = icon().isNull() ? 0 : iconSize().width();
        const int content = picture + fontMetrics().size(Qt::TextShowMnemonic, text()).width();
        return QPushButton::sizeHint().expandedTo({content + fontMetrics().height() * 4 / 3, 0});
    }
};

class CBuilder {
  public:
    CBuilder(int dialogId, QWidget& owner) : m_dialogId(dialogId), m_owner(owner) {}

    // Gives the holder a layout with the one part in it.
    void Fill(QWidget& holder, const TDialogPart& content, TFormColumn& forms);
    std::vector<TDialogControl> TakeControls() { return std::move(m_controls); }

  private:
    TMadePart Make(const TDialogPart& part, QWidget& parent, TFormColumn& forms);
    TMadePart Add(QBoxLayout& layout, const TDialogPart& part, TFormColumn& forms);
    void Register(const TDialogPart& part, QWidget& widget);
    void MakeContent(const TDialogPart& part, QWidget& widget, TFormColumn& forms);
    void MakeBox(QWidget& holder, std::span<const TDialogPart> parts, Qt::Orientation direction, TFormColumn& forms);
    void MakeForm(QWidget& holder, const TDialogPart& form, TFormColumn& forms);
    void MakeGrid(QWidget& holder, const TDialogPart& grid);
    void MakeField(QWidget& holder, const TDialogPart& field);
    void MakeButtons(QDialogButtonBox& box, const TDialogPart& row);
    QWidget* MakePage(QWidget& parent, const TDialogPart& content, TFormColumn& forms);

    int m_dialogId;
    QWidget& m_owner;
    QButtonGroup* m_radios = nullptr;
    std::vector<TDialogControl> m_controls;
};

} // namespace

static bool IsEmptyCell(const TDialogPart& part) {
    return part.control.kind == Label && part.control.id == NO_CONTROL_ID && !*part.control.text;
}

static bool IsButton(const TDialogPart& part) {
    return part.control.kind == Button || part.control.kind == DefaultButton ||
           HasStyle(part.control.style, EStyle::PushLike);
}

// The last row of a dialog: its buttons, alone or with something beside them.
static bool IsButtonRow(const TDialogPart& part) {
    return part.control.kind == Buttons ||
           (part.control.kind == Row && !part.parts.empty() && part.parts.back().control.kind == Buttons);
}

static bool NamesNextPart(const TDialogPart& part) {
    const std::string_view text = part.control.text;
    return part.control.kind == Label && (text.ends_with(':') || text.find('&') != std::string_view::npos);
}

static bool HasCompanions(const TDialogPart& part) {
    return *part.unit || part.arrows;
}

// A field with its unit is laid out as the row that they make.
static const TDialogPart& LaidOutAs(const TDialogPart& part) {
    static const TDialogPart row = [] {
        TDialogPart result;
        result.control.kind = Row;
        return result;
    }();
    return HasCompanions(part) ? row : part;
}

static QBoxLayout& MakeBoxLayout(QWidget& holder, Qt::Orientation direction) {
    auto* layout =
        new QBoxLayout(direction == Qt::Horizontal ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom, &holder);
    layout->setContentsMargins({});
    return *layout;
}

static Qt::Orientation DirectionOf(const QBoxLayout& layout) {
    return layout.direction() == QBoxLayout::LeftToRight ? Qt::Horizontal : Qt::Vertical;
}

static void AddSpare(QBoxLayout& layout, EGrowth growth = EGrowth::Spare) {
    layout.addItem(new CSpareItem(DirectionOf(layout), growth, layout));
}

static void Name(QWidget* label, const std::vector<QWidget*>& controls) {
    auto* text = qobject_cast<QLabel*>(label);
    if (!text || controls.empty())
        return;
    const auto takesFocus = [](const QWidget* control) { return control->focusPolicy() != Qt::NoFocus; };
    const auto first = std::find_if(controls.begin(), controls.end(), takesFocus);
    NameControl(*text, first == controls.end() ? *controls.front() : **first);
    new CCompanion(*text, controls);
}

static void AddColumns(QTreeWidget& list, const TDialogPart& part) {
    list.header()->setStretchLastSection(false); // until the widths are known
    list.setColumnCount(static_cast<int>(part.parts.size()));
    for (int column = 0; const TDialogPart& title : part.parts) {
        list.headerItem()->setText(column, QtText(title.control.text));
        list.headerItem()->setTextAlignment(column, TextAlignment(title.control.style) | Qt::AlignVCenter);
        list.setColumnWidth(column++, ColumnCharacters(title) * list.fontMetrics().horizontalAdvance(u'0'));
    }
    (new CColumnSpreader(list))->Start();
    list.header()->setStretchLastSection(true);
}

static QWidget* MakeWidget(const TDialogPart& part) {
    switch (part.control.kind) {
    case Button:
    case DefaultButton:
        return new CPushButton(part.control.text);
    case CheckGroup: {
        auto* group = new QGroupBox(QtText(part.control.text));
        group->setCheckable(true);
        group->setChecked(false);
        return group;
    }
    case Stack:
        return new QStackedWidget;
    case Scroll:
        return new CScrollArea(part.lines ? part.lines : SCROLL_LINES);
    case Buttons:
        return new QDialogButtonBox;
    case Separator:
        return new QFrame;
    default:
        return MakeNativeControl(part.control);
    }
}

void CBuilder::Register(const TDialogPart& part, QWidget& widget) {
    SetUpControl(part.control, m_dialogId, widget);
    if (*part.tip)
        widget.setToolTip(QtText(part.tip));
    if (*part.help)
        widget.setWhatsThis(QtText(part.help));
    if (part.control.kind == RadioButton) {
        if (!m_radios || HasStyle(part.control.style, EStyle::Group))
            m_radios = MakeRadioGroup(m_owner);
        m_radios->addButton(static_cast<QAbstractButton*>(&widget));
    }
    if (part.control.id == NO_CONTROL_ID)
        return;
    m_controls.push_back({part.control, &widget});
}

// Widgets get their parent in the order of the table, which so becomes the tab order.
TMadePart CBuilder::Make(const TDialogPart& part, QWidget& parent, TFormColumn& forms) {
    const size_t first = m_controls.size();
    TMadePart made;
    if (HasCompanions(part)) {
        made.widget = new QWidget(&parent);
        MakeField(*made.widget, part);
    } else {
        made.widget = MakeWidget(part);
        made.widget->setParent(&parent);
        Register(part, *made.widget);
        MakeContent(part, *made.widget, forms);
    }
    for (const TDialogControl& control : std::span(m_controls).subspan(first))
        if (!IsArrangement(control.resource.kind) && control.resource.kind != UpDown)
            made.controls.push_back(control.widget);
    return made;
}

TMadePart CBuilder::Add(QBoxLayout& layout, const TDialogPart& part, TFormColumn& forms) {
    QWidget& holder = *layout.parentWidget();
    if (part.control.kind == Stretch) {
        AddSpare(layout, EGrowth::Stretch);
        return {};
    }
    if (part.control.kind == Gap) {
        layout.addSpacing(holder.fontMetrics().height() / 2);
        return {};
    }
    const TMadePart made = Make(part, holder, forms);
    if (auto* line = qobject_cast<QFrame*>(made.widget); part.control.kind == Separator)
        line->setFrameStyle(QFrame::Sunken | +(DirectionOf(layout) == Qt::Vertical ? QFrame::HLine : QFrame::VLine));
    layout.addItem(new CPartItem(*made.widget, LaidOutAs(part), layout));
    return made;
}

void CBuilder::Fill(QWidget& holder, const TDialogPart& content, TFormColumn& forms) {
    if (content.control.kind != Column || content.control.id != NO_CONTROL_ID ||
        content.control.style != EStyle::None || content.characters || content.lines)
        return MakeBox(holder, {&content, 1}, Qt::Vertical, forms);
    MakeBox(holder, content.parts, Qt::Vertical, forms); // the holder is the column
}

QWidget* CBuilder::MakePage(QWidget& parent, const TDialogPart& content, TFormColumn& forms) {
    auto* page = new QWidget(&parent);
    Fill(*page, content, forms);
    return page;
}

void CBuilder::MakeContent(const TDialogPart& part, QWidget& widget, TFormColumn& forms) {
    TFormColumn ownForms;
    switch (part.control.kind) {
    case Column:
        return MakeBox(widget, part.parts, Qt::Vertical, forms);
    case Row:
        return MakeBox(widget, part.parts, Qt::Horizontal, forms);
    case Indent: {
        MakeBox(widget, part.parts, Qt::Vertical, ownForms);
        const QStyle& style = *widget.style();
        const int box =
            style.pixelMetric(QStyle::PM_IndicatorWidth) + style.pixelMetric(QStyle::PM_CheckBoxLabelSpacing);
        return widget.layout()->setContentsMargins(box, 0, 0, 0);
    }
    case Form:
        return MakeForm(widget, part, forms);
    case Grid:
        return MakeGrid(widget, part);
    case GroupBox:
    case CheckGroup: {
        const QScopedValueRollback<QButtonGroup*> radios(m_radios, nullptr);
        MakeBox(widget, part.parts, Qt::Vertical, forms.InGroups());
        return widget.layout()->unsetContentsMargins();
    }
    case Stack:
        for (const TDialogPart& page : part.parts)
            static_cast<QStackedWidget&>(widget).addWidget(MakePage(widget, page, forms));
        return;
    case Scroll: {
        QWidget* page = MakePage(widget, part.parts.front(), forms);
        static_cast<QScrollArea&>(widget).setWidget(page);
        return page->setAutoFillBackground(false);
    }
    case Buttons:
        return MakeButtons(static_cast<QDialogButtonBox&>(widget), part);
    case ComboBox:
        static_cast<QComboBox&>(widget).setSizeAdjustPolicy(QComboBox::AdjustToContents);
        for (const TDialogPart& item : part.parts)
            static_cast<QComboBox&>(widget).addItem(QtText(item.control.text));
        return;
    case ListView:
        if (auto* list = qobject_cast<QTreeWidget*>(&widget); list && !part.parts.empty())
            AddColumns(*list, part);
        return;
    default:
        return;
    }
}

void CBuilder::MakeBox(QWidget& holder, std::span<const TDialogPart> parts, Qt::Orientation direction,
                       TFormColumn& forms) {
    QBoxLayout& layout = MakeBoxLayout(holder, direction);
    const bool isColumn = direction == Qt::Vertical;
    const bool onlyButtons = std::all_of(parts.begin(), parts.end(), [](const TDialogPart& part) {
        return IsButton(part) || part.control.kind == Stretch || part.control.kind == Gap;
    });
    const bool endsWithButtons = isColumn && !parts.empty() && IsButtonRow(parts.back());
    QWidget* label = nullptr;
    for (const TDialogPart& part : parts) {
        if (endsWithButtons && &part == &parts.back()) {
            AddSpare(layout);
            layout.addSpacing(holder.fontMetrics().height() / 3);
        }
        TFormColumn ownForms;
        const TMadePart made = Add(layout, part, isColumn ? forms : ownForms);
        if (!made.widget)
            continue;
        if (isColumn && ((onlyButtons && parts.size() > 1) || part.control.kind == Label))
            CPartItem::Of(*made.widget)->CoverCell();
        if (!NamesNextPart(part) && !IsButtonRow(part))
            Name(label, made.controls);
        label = NamesNextPart(part) ? made.widget : nullptr;
    }
    if (!endsWithButtons)
        AddSpare(layout);
}

// A form is a column of rows whose labels have one width, so that a hidden row leaves no gap.
void CBuilder::MakeForm(QWidget& holder, const TDialogPart& form, TFormColumn& forms) {
    QBoxLayout& layout = MakeBoxLayout(holder, Qt::Vertical);
    for (const TDialogPart& row : form.parts) {
        if (row.parts.size() < 2) {
            for (const TDialogPart& part : row.parts)
                Add(layout, part, forms);
            continue;
        }
        auto* line = new QWidget(&holder);
        QBoxLayout& across = MakeBoxLayout(*line, Qt::Horizontal);
        TFormColumn ownForms;
        QWidget* label = Add(across, row.parts.front(), ownForms).widget;
        if (label)
            CPartItem::Of(*label)->JoinLabels(forms.labels);
        std::vector<QWidget*> controls;
        for (const TDialogPart& part : std::span(row.parts).subspan(1)) {
            const TMadePart made = Add(across, part, ownForms);
            controls.insert(controls.end(), made.controls.begin(), made.controls.end());
        }
        Name(label, controls);
        AddSpare(across);
        layout.addItem(new CPartItem(*line, row, layout));
    }
    AddSpare(layout);
}

void CBuilder::MakeGrid(QWidget& holder, const TDialogPart& grid) {
    auto* layout = new QGridLayout(&holder);
    layout->setContentsMargins({});
    layout->setHorizontalSpacing(holder.fontMetrics().height() * 2 / 3);
    std::map<int, QString> headings; // by column
    int row = 0;
    for (const TDialogPart& cells : grid.parts) {
        const bool isHeading = std::all_of(cells.parts.begin(), cells.parts.end(), [](const TDialogPart& cell) {
            return cell.control.kind == Label && (*cell.control.text || IsEmptyCell(cell));
        });
        QWidget* label = nullptr;
        std::vector<QWidget*> named; // by that label
        int next = 0;
        for (const TDialogPart& cell : cells.parts) {
            const int column = std::exchange(next, next + cell.columns);
            if (IsEmptyCell(cell) || cell.control.kind == Gap || cell.control.kind == Stretch)
                continue;
            TFormColumn ownForms;
            const TMadePart made = Make(cell, holder, ownForms);
            auto* item = new CPartItem(*made.widget, LaidOutAs(cell), *layout);
            if (cell.control.kind == Label || IsButton(cell))
                item->CoverCell();
            if (auto* line = qobject_cast<QFrame*>(made.widget); cell.control.kind == Separator)
                line->setFrameStyle(QFrame::Sunken | +QFrame::HLine);
            layout->addItem(item, row, column, 1, cell.columns);
            if (isHeading) {
                headings[column] = WithoutAccessKey(QtText(cell.control.text));
            } else if (NamesNextPart(cell) || (column == 0 && cell.control.kind == Label && *cell.control.text)) {
                Name(std::exchange(label, made.widget), std::exchange(named, {}));
            } else {
                named.insert(named.end(), made.controls.begin(), made.controls.end());
                for (QWidget* control : made.controls) {
                    if (auto* text = qobject_cast<QLabel*>(label))
                        control->setAccessibleName(NameOfLabel(*text));
                    else if (auto* choice = qobject_cast<QAbstractButton*>(named.front());
                             choice && !qobject_cast<QAbstractButton*>(control) && control->accessibleName().isEmpty())
                        control->setAccessibleName(WithoutAccessKey(choice->text())); // "Live time" names its field
                    control->setAccessibleDescription(headings[column]);
                }
            }
        }
        Name(label, named);
        ++row;
    }
    layout->addItem(new CSpareItem(Qt::Horizontal, EGrowth::Spare, *layout), 0, layout->columnCount());
    layout->addItem(new CSpareItem(Qt::Vertical, EGrowth::Spare, *layout), row, 0);
}

void CBuilder::MakeField(QWidget& holder, const TDialogPart& field) {
    QBoxLayout& layout = MakeBoxLayout(holder, Qt::Horizontal);
    layout.setSpacing(0);
    TFormColumn forms;
    TDialogPart part = field;
    part.unit = "";
    part.arrows = 0;
    QWidget* control = Add(layout, part, forms).widget;
    if (field.arrows) {
        part = {};
        part.control = {.kind = UpDown, .id = field.arrows, .text = ""};
        auto* arrows = static_cast<CUpDown*>(Add(layout, part, forms).widget);
        arrows->SetField(*control);
        new CCompanion(*arrows, {control});
    }
    if (*field.unit) {
        part = {};
        part.control = {.kind = Label, .id = NO_CONTROL_ID, .text = field.unit};
        auto* unit = static_cast<QLabel*>(Add(layout, part, forms).widget);
        unit->setIndent(holder.fontMetrics().height() / 3);
        new CCompanion(*unit, {control});
    }
    AddSpare(layout);
}

void CBuilder::MakeButtons(QDialogButtonBox& box, const TDialogPart& row) {
    struct TUsualButton {
        int id;
        QDialogButtonBox::StandardButton button;
        QDialogButtonBox::ButtonRole role;
    };
    static constexpr TUsualButton USUAL[] = {
        {IDOK, QDialogButtonBox::Ok, QDialogButtonBox::AcceptRole},
        {IDCANCEL, QDialogButtonBox::Cancel, QDialogButtonBox::RejectRole},
        {IDHELP, QDialogButtonBox::Help, QDialogButtonBox::HelpRole},
    };
    std::vector<QPushButton*> buttons;
    for (const TDialogPart& part : row.parts) {
        const auto usual = std::find_if(std::begin(USUAL), std::end(USUAL),
                                        [&](const TUsualButton& known) { return known.id == part.control.id; });
        const auto ownRole =
            part.control.kind == DefaultButton ? QDialogButtonBox::AcceptRole : QDialogButtonBox::ActionRole;
        if (usual != std::end(USUAL) && !*part.control.text) {
            buttons.push_back(box.addButton(usual->button));
            buttons.back()->setIcon({}); // some desktops give it one, which the buttons beside it lack
        } else {
            buttons.push_back(new CPushButton(part.control.text));
            box.addButton(buttons.back(), usual != std::end(USUAL) ? usual->role : ownRole);
        }
    }
    for (size_t i = 0; i < buttons.size(); ++i) // only now: each new button makes the box show all
        Register(row.parts[i], *buttons[i]);
}

std::vector<TDialogControl> MakeParts(const TDialogPart& content, int dialogId, QWidget& holder) {
    CBuilder builder(dialogId, holder);
    TFormColumn forms;
    if (content.control.kind != Column || content.parts.size() < 2 || !IsButtonRow(content.parts.back())) {
        builder.Fill(holder, content, forms);
        return builder.TakeControls();
    }
    // What stands above the buttons becomes one column, which can scroll.
    TDialogPart whole = content;
    TDialogPart above = content;
    above.parts.pop_back();
    whole.parts = {above, content.parts.back()};
    builder.Fill(holder, whole, forms);
    holder.layout()->itemAt(0)->widget()->setObjectName(ABOVE_BUTTONS);
    return builder.TakeControls();
}
