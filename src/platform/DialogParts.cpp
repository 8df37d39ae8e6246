#include "platform/DialogParts.h"

namespace DialogParts {

CPart::CPart(EControl kind, int id, const char* text, TParts children) noexcept {
    control = {.kind = kind, .id = id, .text = text};
    parts.assign(children.begin(), children.end());
}

CPart::CPart(const char* text) noexcept : CPart(EControl::Label, NO_CONTROL_ID, text) {}

CPart&& CPart::With(EStyle style) noexcept {
    control.style = control.style | style;
    return std::move(*this);
}

CPart&& CPart::Id(int id) noexcept {
    control.id = id;
    return std::move(*this);
}

CPart&& CPart::Tip(const char* text) noexcept {
    tip = text;
    return std::move(*this);
}

CPart&& CPart::Help(const char* text) noexcept {
    help = text;
    return std::move(*this);
}

CPart&& CPart::Chars(int count) noexcept {
    characters = count;
    return std::move(*this);
}

CPart&& CPart::Span(int count) noexcept {
    columns = count;
    return std::move(*this);
}

CPart&& CPart::Unit(const char* text) noexcept {
    unit = text;
    return std::move(*this);
}

CPart&& CPart::Arrows(int id) noexcept {
    arrows = id;
    return std::move(*this);
}

CPart&& CPart::Icon(int picture) noexcept {
    control.picture = picture;
    return std::move(*this);
}

CPart&& CPart::Default() noexcept {
    control.kind = EControl::DefaultButton;
    return std::move(*this);
}

CPart&& CPart::Lines(int count) noexcept {
    lines = count;
    return With(EStyle::MultiLine);
}

// clang-format off
CPart&& CPart::Hidden() noexcept { return With(EStyle::Hidden); }
CPart&& CPart::Disabled() noexcept { return With(EStyle::Disabled); }
CPart&& CPart::NoTab() noexcept { return With(EStyle::NoTab); }
CPart&& CPart::Grow() noexcept { return With(EStyle::Grow); }
CPart&& CPart::Fixed() noexcept { return With(EStyle::Fixed); }
CPart&& CPart::FixedWidth() noexcept { return With(EStyle::FixedWidth); }
CPart&& CPart::FixedHeight() noexcept { return With(EStyle::FixedHeight); }
CPart&& CPart::ReadOnly() noexcept { return With(EStyle::ReadOnly); }
CPart&& CPart::Password() noexcept { return With(EStyle::Password); }
CPart&& CPart::Right() noexcept { return With(EStyle::Right); }
CPart&& CPart::Center() noexcept { return With(EStyle::Center); }
CPart&& CPart::Bold() noexcept { return With(EStyle::Bold); }
CPart&& CPart::Editable() noexcept { return With(EStyle::Editable); }
CPart&& CPart::PushLike() noexcept { return With(EStyle::PushLike); }
CPart&& CPart::NewGroup() noexcept { return With(EStyle::Group); }
// clang-format on

Label::Label(const char* text) noexcept : CPart(EControl::Label, NO_CONTROL_ID, text) {}
Label::Label(int id, const char* text) noexcept : CPart(EControl::Label, id, text) {}
Note::Note(const char* text) noexcept : CPart(EControl::Note, NO_CONTROL_ID, text) {}
Note::Note(int id, const char* text) noexcept : CPart(EControl::Note, id, text) {}
Button::Button(int id, const char* text) noexcept : CPart(EControl::Button, id, text) {}
CheckBox::CheckBox(int id, const char* text) noexcept : CPart(EControl::CheckBox, id, text) {}
Radio::Radio(int id, const char* text) noexcept : CPart(EControl::RadioButton, id, text) {}
Edit::Edit(int id) noexcept : CPart(EControl::Edit, id) {}
ListBox::ListBox(int id) noexcept : CPart(EControl::ListBox, id) {}
TreeView::TreeView(int id) noexcept : CPart(EControl::TreeView, id) {}
Date::Date(int id) noexcept : CPart(EControl::Date, id) {}
Place::Place(int id) noexcept : CPart(EControl::Place, id) {}
ComboBox::ComboBox(int id, TParts items) noexcept : CPart(EControl::ComboBox, id, "", items) {}
ListView::ListView(int id, TParts columns) noexcept : CPart(EControl::ListView, id, "", columns) {}
Stack::Stack(int id, TParts pages) noexcept : CPart(EControl::Stack, id, "", pages) {}
Column::Column(TParts children) noexcept : CPart(EControl::Column, NO_CONTROL_ID, "", children) {}
Row::Row(TParts children) noexcept : CPart(EControl::Row, NO_CONTROL_ID, "", children) {}
Indent::Indent(TParts children) noexcept : CPart(EControl::Indent, NO_CONTROL_ID, "", children) {}
Group::Group(const char* title, const CPart& content) noexcept
    : CPart(EControl::GroupBox, NO_CONTROL_ID, title, {content}) {}
Group::Group(int id, const char* title, const CPart& content) noexcept
    : CPart(EControl::GroupBox, id, title, {content}) {}
CheckGroup::CheckGroup(int id, const char* title, const CPart& content) noexcept
    : CPart(EControl::CheckGroup, id, title, {content}) {}
Scroll::Scroll(const CPart& content) noexcept : CPart(EControl::Scroll, NO_CONTROL_ID, "", {content}) {}
Stretch::Stretch() noexcept : CPart(EControl::Stretch, NO_CONTROL_ID) {}
Gap::Gap() noexcept : CPart(EControl::Gap, NO_CONTROL_ID) {}
Separator::Separator() noexcept : CPart(EControl::Separator, NO_CONTROL_ID) {}
TRowButton::TRowButton(EButtonId id) noexcept : CPart(EControl::Button, id) {}
TRowButton::TRowButton(const CPart& button) noexcept : CPart(button) {}

Picture::Picture(int id, int picture) noexcept : CPart(EControl::Picture, id) {
    control.picture = picture;
}

Sign::Sign(EIcon icon) noexcept : CPart(EControl::Sign, NO_CONTROL_ID) {
    control.picture = static_cast<int>(icon);
}

Form::Form(std::initializer_list<TParts> rows) noexcept : CPart(EControl::Form, NO_CONTROL_ID) {
    for (const TParts& row : rows)
        parts.push_back(Row(row));
}

Grid::Grid(std::initializer_list<TParts> rows) noexcept : CPart(EControl::Grid, NO_CONTROL_ID) {
    for (const TParts& row : rows)
        parts.push_back(Row(row));
}

Buttons::Buttons(std::initializer_list<TRowButton> buttons) noexcept : CPart(EControl::Buttons, NO_CONTROL_ID) {
    parts.assign(buttons.begin(), buttons.end());
}

} // namespace DialogParts
