#pragma once

#include "platform/Result.h"
#include "platform/Text.h"

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// Numbered texts, in tables of plain C++: one for each subsystem.
struct TTextResource {
    int id;
    const char* text; // UTF-8
};

// A picture: the text of an SVG or the bytes of a PNG. The picture of a command has the command's number.
struct TPictureResource {
    int id;
    std::string_view data;
};

enum class EControl {
    Label,
    Edit,
    Button,
    DefaultButton,
    CheckBox,
    RadioButton,
    GroupBox,
    ComboBox, // the height counts for nothing
    ListBox,
    ListView,
    TreeView,
    UpDown, // two small arrows beside a field
    Date,
    Picture,
    Frame,
    Place, // keeps the place of a control that the dialog brings itself: CDialog::Place

    // Only in dialogs that are described by their structure; see DialogParts.h.
    Note,
    Sign,
    CheckGroup,
    Column,
    Row,
    Indent,
    Form,
    Grid,
    Stack,
    Scroll,
    Buttons,
    Stretch,
    Gap,
    Separator,
};

// Styles of a control or a dialog, joined with "|".
enum class EStyle : uint32_t {
    None = 0,
    // Any control
    Hidden = 0x1,
    Disabled = 0x2,
    NoTab = 0x4,
    // Labels, fields
    Right = 0x10,
    Center = 0x20,
    Bold = 0x80,
    // Fields
    ReadOnly = 0x100,
    MultiLine = 0x200, // Enter begins a new line
    Password = 0x400,
    // Lists
    Editable = 0x1000, // a combo box whose text can be typed
    Icons = 0x4000,    // a list view of pictures with names
    // Check boxes and radio buttons
    Group = 0x10000, // the first radio button of a group
    PushLike = 0x20000,
    // Dialogs
    Child = 0x100000, // a page or pane within another window
    Resizable = 0x200000,
    HelpButton = 0x400000, // "?" in the title
    Tool = 0x800000,
    Padded = 0x1000000,
    // Parts of a structure
    Grow = 0x10000000,
    FixedWidth = 0x20000000,
    FixedHeight = 0x40000000,
    Fixed = FixedWidth | FixedHeight,
};

constexpr EStyle operator|(EStyle a, EStyle b) {
    return static_cast<EStyle>(static_cast<uint32_t>(a) | static_cast<uint32_t>(b));
}
constexpr bool HasStyle(EStyle styles, EStyle one) {
    return static_cast<uint32_t>(styles) & static_cast<uint32_t>(one);
}

// Numbers of buttons that every dialog knows; a dialog's answer is the number of the button that ended it.
enum EButtonId { IDOK = 1, IDCANCEL = 2, IDHELP = 57670 };

constexpr int NO_CONTROL_ID = -1; // of a control that nobody asks for

// A control of a dialog, in dialog units: a quarter of a character's mean width, an eighth of its height. "&" stands
// before the access key. The table's order is the tab order; a label stands before what it names.
struct TControlResource {
    EControl kind;
    int id;
    const char* text; // "" for none
    int x;
    int y;
    int width;
    int height;
    EStyle style = EStyle::None;
    int picture = 0;
    uint32_t help = 0; // 0: the number made of the dialog's and the control's
};

// A control or container of a dialog that is described by its structure. Tables write it with DialogParts.h.
struct TDialogPart {
    // Not inline: a table makes and drops hundreds of them.
    TDialogPart() noexcept;
    TDialogPart(const TDialogPart&) noexcept;
    TDialogPart& operator=(const TDialogPart&) noexcept;
    ~TDialogPart();

    TControlResource control = {}; // without coordinates
    int characters = 0;
    int lines = 0;
    int columns = 1; // that it spans in a grid
    int arrows = 0;  // the number of its CUpDown
    const char* unit = "";
    const char* tip = "";
    const char* help = "";
    std::vector<TDialogPart> parts;
};

struct TDialogOptions {
    const char* help = nullptr; // the name of its help page, without ".html"
    EStyle style = EStyle::None;
    int picture = 0; // of the title
};

struct TDialogResource {
    // By its structure: Qt's layouts place the controls.
    TDialogResource(int itsId, const char* itsCaption, const TDialogPart& itsContent,
                    TDialogOptions options = {}) noexcept;
    // By coordinates in dialog units.
    TDialogResource(int itsId, const char* itsCaption, int itsWidth, int itsHeight,
                    std::span<const TControlResource> itsControls, EStyle itsStyle = EStyle::None,
                    int itsPicture = 0) noexcept;

    bool HasCoordinates() const { return width > 0; }

    int id;
    const char* caption;
    EStyle style;
    int picture;
    const char* help = nullptr;
    TDialogPart content;
    int width = 0;
    int height = 0;
    std::span<const TControlResource> controls;
};

// A topic of the help, and the name of its page without ".html".
struct THelpTopicResource {
    int id;
    const char* page;
};

// The short text that "What is this?" shows for a control. For a command it shows the prompt.
struct TPopupResource {
    uint32_t id;
    const char* text;
};

// The numbers under which dialogs and their controls have their help.
constexpr int DialogTopic(int dialog) {
    return 0x20000 + dialog;
}
constexpr uint32_t ControlPopup(int dialog, int control) {
    return 0x80000000u + static_cast<uint32_t>(dialog) * 0x10000u + static_cast<uint32_t>(control);
}

// An item of a menu: a command, a pop-up with items of its own, or, with nothing, a separator. Menus may share the
// items of a pop-up. An item with a prompt is all that the program says of its command; see AddCommands.
struct TMenuItem {
    constexpr TMenuItem() = default;
    constexpr TMenuItem(int itsCommand, const char* itsText, const char* itsPrompt = nullptr,
                        std::string_view itsPicture = {}, const char* itsTip = nullptr)
        : command(itsCommand), text(itsText), prompt(itsPrompt), picture{itsCommand, itsPicture}, tip(itsTip) {}
    template<size_t N>
    constexpr TMenuItem(const char* itsText, const TMenuItem (&itsItems)[N])
        : text(itsText), items(itsItems), itemCount(N) {}

    int command = 0;
    const char* text = nullptr; // "&Save\tCtrl+S"; in a menu bar, the key works wherever the focus is
    const char* prompt = nullptr;
    TPictureResource picture = {};
    const char* tip = nullptr; // on buttons, where the text's own words don't do
    const TMenuItem* items = nullptr;
    size_t itemCount = 0;
};

struct TMenuResource {
    int id;
    std::span<const TMenuItem> items;
};

struct TAccelerator {
    const char* keys; // "Ctrl+PgDown"
    int command;
};

struct TAcceleratorResource {
    int id;
    std::span<const TAccelerator> keys;
};

struct TToolbarResource {
    int id;
    std::span<const int> commands; // 0 is a separator
};

// The texts, pictures and window templates of one program. It keeps views of the tables, which are constants. Numbers
// are unique within their kind.
class CResourceLibrary {
  public:
    // A number that stands in two tables is a defect; the first holds.
    void AddTexts(std::span<const TTextResource> texts);
    void AddPictures(std::span<const TPictureResource> pictures) { AddTable(m_pictures, pictures); }
    void AddDialogs(std::span<const TDialogResource> dialogs); // with the topics of their help pages
    void AddHelpTopics(std::span<const THelpTopicResource> topics);
    void AddPopups(std::span<const TPopupResource> popups);
    void AddMenus(std::span<const TMenuResource> menus) { AddTable(m_menus, menus); }
    // The prompts, tool tips and pictures of commands, from their items, also from those of pop-ups.
    void AddCommands(std::span<const TMenuItem> items);
    void AddAccelerators(std::span<const TAcceleratorResource> tables) { AddTable(m_accelerators, tables); }
    void AddToolbars(std::span<const TToolbarResource> toolbars) { AddTable(m_toolbars, toolbars); }

    // Empty when there is no such text.
    std::string_view Text(int id) const;
    // None when there is no such resource.
    const TPictureResource* Picture(int id) const { return Find(m_pictures, id); }
    const TDialogResource* Dialog(int id) const { return Find(m_dialogs, id); }
    const TMenuResource* Menu(int id) const { return Find(m_menus, id); }
    const TAcceleratorResource* Accelerators(int id) const { return Find(m_accelerators, id); }
    const TToolbarResource* Toolbar(int id) const { return Find(m_toolbars, id); }
    const std::map<int, const TDialogResource*>& Dialogs() const { return m_dialogs; }
    const std::map<int, std::string_view>& HelpPages() const { return m_helpPages; } // by topic
    std::string_view Popup(uint32_t id) const;                                       // empty when there is none

  private:
    template<class T>
    using TTable = std::map<int, const T*>;

    static void CheckNew(uint32_t id, bool isNew);

    template<class T>
    void AddTable(TTable<T>& table, std::span<const T> resources) {
        for (const T& resource : resources)
            CheckNew(resource.id, table.emplace(resource.id, &resource).second);
    }
    template<class T>
    static const T* Find(const TTable<T>& table, int id) {
        const auto found = table.find(id);
        return found == table.end() ? nullptr : found->second;
    }

    TTable<TPictureResource> m_pictures;
    TTable<TDialogResource> m_dialogs;
    TTable<TMenuResource> m_menus;
    TTable<TAcceleratorResource> m_accelerators;
    TTable<TToolbarResource> m_toolbars;
    std::unordered_map<int, std::string_view> m_texts;
    std::vector<std::unique_ptr<const std::string>> m_commandTexts; // that m_texts refers to
    std::map<int, std::string_view> m_helpPages;
    std::unordered_map<uint32_t, std::string_view> m_popups;
};

// English texts with the numbers that src/platform itself asks for. Every library needs them, or a translation.
extern const std::span<const TTextResource> PlatformTexts;

// The library that all numbers mean; start-up names it once. It must live as long as the program. Until then there are
// the texts above.
void SetCurrentResources(const CResourceLibrary& library);
const CResourceLibrary& CurrentResources();

// A text of the current library.
std::string LoadText(int id);

// An error that such a text explains.
template<class... TArguments>
TError MakeError(int text, const TArguments&... arguments) {
    return {ERROR_OWN_TEXT, SafeFormat(LoadText(text), arguments...)};
}
