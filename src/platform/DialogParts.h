#pragma once

#include "platform/Questions.h"
#include "platform/Resources.h"

#include <initializer_list>

// The words in which a resource table describes a dialog by its structure; docs/architecture.md has an example. No
// widget is made here. The order of the parts is the tab order, and "&" stands before an access key.
//
// Nothing here is inline or may throw: that keeps tables of hundreds of parts quick to compile.
namespace DialogParts {

// Styles of the whole dialog, joined with "|".
constexpr EStyle Child = EStyle::Child;           // a page or pane within another window, without margins
constexpr EStyle Padded = EStyle::Padded;         // a child with margins: a page, or docked in the main window
constexpr EStyle Resizable = EStyle::Resizable;   // others always have the size that their visible parts need
constexpr EStyle Tool = EStyle::Tool;             // a small window that floats over its owner
constexpr EStyle HelpButton = EStyle::HelpButton; // "?" in the title

// Any part. Its options are chained: Edit{IDC_VOLTAGE}.Chars(6).Unit("kV").
class CPart : public TDialogPart {
  public:
    // A text alone is a label; "" leaves a cell empty.
    CPart(const char* text) noexcept;

    // Containers get a number so that CDialog::Show and Enable reach all that they hold.
    CPart&& Id(int id) noexcept;
    CPart&& Hidden() noexcept;
    CPart&& Disabled() noexcept;
    CPart&& NoTab() noexcept;
    CPart&& Tip(const char* text) noexcept;  // the tool tip
    CPart&& Help(const char* text) noexcept; // the pop-up text of "What is this?"

    // The width in characters. A field of one line keeps it, and fills its row without it. Lists, places with Lines and
    // fields of several lines start so wide. A note wraps there.
    CPart&& Chars(int characters) noexcept;
    // The height of a list or place, which then takes the spare room; makes an Edit one of several lines.
    CPart&& Lines(int lines) noexcept;
    CPart&& Grow() noexcept;            // takes spare room although its kind does not
    CPart&& Fixed() noexcept;           // takes none although its kind does
    CPart&& FixedWidth() noexcept;      // none across
    CPart&& FixedHeight() noexcept;     // none downwards
    CPart&& Span(int columns) noexcept; // in a grid

    // Fields and labels. The unit and the arrows stand behind the field, and are hidden and disabled with it.
    CPart&& Unit(const char* text) noexcept;
    CPart&& Arrows(int id) noexcept; // a CUpDown with this number
    CPart&& ReadOnly() noexcept;
    CPart&& Password() noexcept;
    CPart&& Right() noexcept;
    CPart&& Center() noexcept;
    CPart&& Bold() noexcept;

    // Lists.
    CPart&& Editable() noexcept; // a combo box whose text can be typed

    // Buttons.
    CPart&& Default() noexcept; // Enter presses it; without such a button, IDOK
    CPart&& Icon(int picture) noexcept;
    CPart&& PushLike() noexcept; // a check box or radio button that looks like a button
    CPart&& NewGroup() noexcept; // the first radio button of a further set

  protected:
    CPart(EControl kind, int id, const char* text = "", std::initializer_list<CPart> children = {}) noexcept;

  private:
    CPart&& With(EStyle style) noexcept;
};

using TParts = std::initializer_list<CPart>;

// Texts.

// One line. A label that ends with ":" or has an access key names the part after it: it gives it its key and its
// accessible name, and is hidden and disabled with it. A text set at run time that is too long gets "…" and a tool tip.
struct Label : CPart {
    Label(const char* text) noexcept;
    explicit Label(int id, const char* text = "") noexcept;
};
// Sentences, wrapped.
struct Note : CPart {
    Note(const char* text) noexcept;
    explicit Note(int id, const char* text = "") noexcept;
};

// Controls, with the class that CDialog::Control gives.

struct Edit : CPart { // QLineEdit; with Lines, QPlainTextEdit
    explicit Edit(int id) noexcept;
};
struct Button : CPart { // QPushButton
    Button(int id, const char* text) noexcept;
};
struct CheckBox : CPart { // QCheckBox
    CheckBox(int id, const char* text) noexcept;
};
// QRadioButton. Those of one Group, and those outside any, exclude each other; see NewGroup.
struct Radio : CPart {
    Radio(int id, const char* text) noexcept;
};
struct ComboBox : CPart { // QComboBox
    explicit ComboBox(int id, TParts items = {}) noexcept;
};
struct ListBox : CPart { // QListWidget
    explicit ListBox(int id) noexcept;
};
// QTreeWidget. A column is its title, with Chars and Right if it needs them: {"Name", Label{"Content"}.Right()}.
struct ListView : CPart {
    explicit ListView(int id, TParts columns = {}) noexcept;
};
struct TreeView : CPart { // QTreeWidget
    explicit TreeView(int id) noexcept;
};
struct Date : CPart { // QDateEdit
    explicit Date(int id) noexcept;
};
struct Picture : CPart { // QLabel; see CDialog::SetPicture
    explicit Picture(int id, int picture = 0) noexcept;
};
struct Sign : CPart { // the desktop's picture for a kind of message; see CDialog::SetSign
    explicit Sign(EIcon icon) noexcept;
};
// For a widget of the dialog's own (CDialog::Place), or for the pages of a CPagedDialog. Without Chars and Lines the
// widget's size hint and size policy count.
struct Place : CPart {
    explicit Place(int id) noexcept;
};

// Containers.

struct Column : CPart {
    Column(TParts children) noexcept;
};
struct Row : CPart {
    Row(TParts children) noexcept;
};
// A column under a check box or radio button, in line with its text.
struct Indent : CPart {
    Indent(TParts children) noexcept;
};
// Rows of {label, field}; a row of one part takes the whole width. A field may be a Row of several controls. The fields
// of forms that stand one above the other are in line.
struct Form : CPart {
    Form(std::initializer_list<TParts> rows) noexcept;
};
// Rows of cells. A label in the first cell names its row; labels above fields are their headings.
struct Grid : CPart {
    Grid(std::initializer_list<TParts> rows) noexcept;
};
struct Group : CPart { // QGroupBox
    Group(const char* title, const CPart& content) noexcept;
    Group(int id, const char* title, const CPart& content) noexcept;
};
// A group whose title is a check box, which enables its content. CDialog treats it as any check box.
struct CheckGroup : CPart {
    CheckGroup(int id, const char* title, const CPart& content) noexcept;
};
struct Stack : CPart { // QStackedWidget: shows one of its parts and has room for the largest
    explicit Stack(int id, TParts pages = {}) noexcept;
};
struct Scroll : CPart { // QScrollArea: as high as its content, up to Lines
    explicit Scroll(const CPart& content) noexcept;
};

// IDOK, IDCANCEL or IDHELP with the desktop's own word, or any Button.
struct TRowButton : CPart {
    TRowButton(EButtonId id) noexcept;
    TRowButton(const CPart& button) noexcept;
};
// The last row of a dialog, in the desktop's order: Buttons{IDOK, Button{IDCANCEL, "Close"}, IDHELP}.
struct Buttons : CPart {
    Buttons(std::initializer_list<TRowButton> buttons) noexcept;
};

// Room between the parts of a row or column.

struct Stretch : CPart { // all that is spare
    Stretch() noexcept;
};
struct Gap : CPart { // about half a line
    Gap() noexcept;
};
struct Separator : CPart { // a thin line across
    Separator() noexcept;
};

} // namespace DialogParts
