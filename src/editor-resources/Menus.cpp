#include "editor-resources/KezRes.h"

#include "platform/Commands.h"

namespace Kez {

static constexpr TMenuItem FILE_ITEMS[] = {
    {ID_FILE_SAVE, "&Зберегти БД\tCtrl+S"}, {}, {ID_DB_PROPERTIES, "Властивості &БД..."}, {}, {ID_APP_EXIT, "В&ихід"},
};

static constexpr TMenuItem EXTENDED_FILE_ITEMS[] = {
    {ID_NEW_DB, "&Нова БД..."},
    {ID_FILE_OPEN, "&Відкрити БД...\tCtrl+O"},
    {ID_FILE_SAVE, "&Зберегти БД\tCtrl+S"},
    {ID_CLOSE_DB, "За&крити БД"},
    {},
    {ID_OPEN_FROM_HANDHELD, "Відкрити БД з &КПК спектрометра..."},
    {},
    {ID_EXPORT, "&Експортувати БД..."},
    {},
    {ID_DB_PROPERTIES, "Властивості &БД..."},
    {ID_MARK_SYSTEM, "С&истемна DB"},
    {ID_MARK_CUSTOM, "&Особиста DB"},
    {},
    {ID_FILE_RECENT_FIRST, "Недавні бази"},
    {},
    {ID_APP_EXIT, "В&ихід"},
};

static constexpr TMenuItem ALLOY_ITEMS[] = {
    {ID_NEW_ALLOY, "&Новий\tIns"},
    {},
    {ID_CUT, "&Вирізати\tCtrl+X"},
    {ID_COPY, "&Копіювати\tCtrl+C"},
    {ID_PASTE, "Вст&авити\tCtrl+V"},
    {ID_DELETE, "В&идалити\tDel"},
    {},
    {ID_FIND, "&Знайти...\tCtrl+F"},
    {ID_FIND_NEXT, "Знайти наст&упний\tCtrl+PgDn"},
    {ID_FIND_PREVIOUS, "Знайти &попередній\tCtrl+PgUp"},
    {},
    {ID_SELECT_ALL, "Виділити в&сі\tCtrl+A"},
    {ID_INVERT_SELECTION, "&Інвертувати виділення"},
};

static constexpr TMenuItem VIEW_ITEMS[] = {
    {ID_VIEW_TOOLBAR, "Панель &інструментів"},
    {ID_VIEW_STATUS_BAR, "Рядок &стану"},
    {ID_DEFAULT_COLUMNS, "&Колонки за замовчуванням"},
};

static constexpr TMenuItem HELP_ITEMS[] = {
    {ID_HELP_CONTENTS, "&Зміст\tF1"},
    {ID_HELP_INDEX, "&Індекс\tCtrl+F1"},
    {ID_HELP_WHAT_IS_THIS, "&Що це?\tShift+F1"},
    {},
    {ID_WEB_SITE, "&Торнгейл веб-сайт"},
    {},
    {ID_APP_ABOUT, "&Про програму...\tAlt+F1"},
};

static constexpr TMenuItem NORMAL_MENU[] = {
    {"&Файл", FILE_ITEMS}, {"&Сплав", ALLOY_ITEMS}, {"&Вигляд", VIEW_ITEMS}, {"&Допомога", HELP_ITEMS}};
static constexpr TMenuItem EXTENDED_MENU[] = {
    {"&Файл", EXTENDED_FILE_ITEMS}, {"&Сплав", ALLOY_ITEMS}, {"&Вигляд", VIEW_ITEMS}, {"&Допомога", HELP_ITEMS}};

static constexpr TMenuResource MENU_TABLE[] = {{NORMAL_MODE, NORMAL_MENU}, {EXTENDED_MODE, EXTENDED_MENU}};

const std::span<const TMenuResource> Menus = MENU_TABLE;

// Beside those that the menus name.
static constexpr TAccelerator KEYS[] = {
    {"Shift+Del", ID_CUT}, {"Ctrl+Ins", ID_COPY},     {"Shift+Ins", ID_PASTE},
    {"F3", ID_FIND_NEXT},  {"Esc", ID_DISCARD_EDITS},
};

static constexpr TAcceleratorResource ACCELERATOR_TABLE[] = {
    {NORMAL_MODE, KEYS},
    {EXTENDED_MODE, KEYS},
};

const std::span<const TAcceleratorResource> Accelerators = ACCELERATOR_TABLE;

// Those of the normal mode begin with the second one.
static constexpr int BUTTONS[] = {
    ID_FILE_OPEN, ID_FILE_SAVE,     0, ID_NEW_ALLOY,         ID_CUT, ID_COPY, ID_PASTE, ID_DELETE, 0, ID_FIND,
    ID_FIND_NEXT, ID_FIND_PREVIOUS, 0, ID_HELP_WHAT_IS_THIS,
};

static constexpr TToolbarResource TOOLBAR_TABLE[] = {
    {NORMAL_MODE, std::span(BUTTONS).subspan(1)},
    {EXTENDED_MODE, BUTTONS},
};

const std::span<const TToolbarResource> Toolbars = TOOLBAR_TABLE;

} // namespace Kez
