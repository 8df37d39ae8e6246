#include "editor-resources/Icons.h"
#include "editor-resources/KezRes.h"

#include "platform/Commands.h"

namespace Kez {

// The commands of the editor. Each is one row, in the place where its menu shows it.

// In both modes
static constexpr TMenuItem SAVE = {
    ID_FILE_SAVE, "&Зберегти БД\tCtrl+S", "Зберегти базу",
    SVG(24, "<path d='M4 4h13l3 3v13H4z' fill='#4a7fb5'/><path d='M8 4h8v5H8z' fill='#e3f0fb'/>"
            "<path d='M7 12h10v8H7z' fill='#fff'/><path d='M13 5h2v3h-2z' fill='#4a7fb5'/>")};
static constexpr TMenuItem PROPERTIES = {ID_DB_PROPERTIES, "Властивості &БД...", "Показати властивості бази"};
static constexpr TMenuItem EXIT = {ID_APP_EXIT, "В&ихід", "Завершити програму"};

static constexpr TMenuItem FILE_ITEMS[] = {SAVE, {}, PROPERTIES, {}, EXIT};

static constexpr TMenuItem EXTENDED_FILE_ITEMS[] = {
    {ID_NEW_DB, "&Нова БД...", "Створити нову базу"},
    {ID_FILE_OPEN, "&Відкрити БД...\tCtrl+O", "Відкрити існуючу базу",
     SVG(24, "<path d='M3 19V5h6l2 2h8v3' fill='#f0b429'/>"
             "<path d='M3 19 6 10h16l-3 9z' fill='#ffd86b' stroke='#c98a12' stroke-linejoin='round'/>")},
    SAVE,
    {ID_CLOSE_DB, "За&крити БД", "Закрити базу"},
    {},
    {ID_OPEN_FROM_HANDHELD,
     "Відкрити БД з &КПК спектрометра...",
     "Відкрити базу з КПК спектрометра, підключеного до цього ПК",
     {},
     "Відкрити БД з КПК"},
    {},
    {ID_EXPORT, "&Експортувати БД...", "Експортувати БД у CSV-файл"},
    {},
    PROPERTIES,
    {ID_MARK_SYSTEM, "С&истемна DB", "Позначити базу як системну", {}, "Позначити БД даних як системну"},
    {ID_MARK_CUSTOM, "&Особиста DB", "Позначити базу як особисту", {}, "Позначити БД даних як особисту"},
    {},
    {ID_FILE_RECENT_FIRST, "Недавні бази", "Відкрити цю базу"},
    {},
    EXIT,
};

static constexpr TMenuItem ALLOY_ITEMS[] = {
    {ID_NEW_ALLOY, "&Новий\tIns", "Додати новий сплав до бази",
     SVG(24, STEEL(2, 11) "<path d='M18 2v10M13 7h10' stroke='#2f9e44' stroke-width='3'/>"), "Новий сплав"},
    {},
    {ID_CUT, "&Вирізати\tCtrl+X", "Вирізати виділені сплави та помістити їх у буфер обміну",
     SVG(24, "<path d='M7 3 15.5 16M17 3 8.5 16' stroke='#47637f' stroke-width='2' stroke-linecap='round'/>"
             "<g fill='none' stroke='#d9480f' stroke-width='2'><circle cx='7' cy='18.5' r='2.8'/>"
             "<circle cx='17' cy='18.5' r='2.8'/></g>"),
     "Вирізати сплави"},
    {ID_COPY, "&Копіювати\tCtrl+C", "Копіювати виділені сплави в буфер обміну", SVG(24, PAGE(4, 3) PAGE(9, 7)),
     "Копіювати сплави"},
    {ID_PASTE, "Вст&авити\tCtrl+V", "Вставити в базу сплави з буфера обміну",
     SVG(24, "<path d='M4 4h14v17H4z' fill='#b08455'/><path d='M8 2h6v4H8z' fill='#47637f'/>" PAGE(9, 8)),
     "Вставити сплави"},
    {ID_DELETE, "В&идалити\tDel", "Видалити виділені сплави",
     SVG(24, "<path d='m6 6 12 12M18 6 6 18' stroke='#d6336c' stroke-width='3.5' stroke-linecap='round'/>"),
     "Видалити сплави"},
    {},
    {ID_FIND, "&Знайти...\tCtrl+F", "Знайти сплав", SVG(24, MAGNIFIER), "Знайти сплав"},
    {ID_FIND_NEXT, "Знайти наст&упний\tCtrl+PgDn", "Знайти наступний сплав, який відповідає заданим умовам",
     SVG(24, MAGNIFIER "<path d='M19 1v8m-3.5-3 3.5 4 3.5-4' fill='none' stroke='#2f9e44' stroke-width='2'/>"),
     "Знайти наступний сплав"},
    {ID_FIND_PREVIOUS, "Знайти &попередній\tCtrl+PgUp", "Знайти попередній сплав, який відповідає заданим умовам",
     SVG(24, MAGNIFIER "<path d='M19 10V2m-3.5 3L19 1l3.5 4' fill='none' stroke='#2f9e44' stroke-width='2'/>"),
     "Знайти попередній сплав"},
    {},
    {ID_SELECT_ALL, "Виділити в&сі\tCtrl+A", "Виділити всі сплави в базі", {}, "Виділити всі сплави"},
    {ID_INVERT_SELECTION, "&Інвертувати виділення", "Зробити виділені сплави невиділеними, а невиділені - виділеними"},
};

static constexpr TMenuItem VIEW_ITEMS[] = {
    {ID_VIEW_TOOLBAR, "Панель &інструментів", "Показати або сховати панель інструментів"},
    {ID_VIEW_STATUS_BAR, "Рядок &стану", "Показати або сховати рядок стану"},
    {ID_DEFAULT_COLUMNS, "&Колонки за замовчуванням", "Встановити початковий порядок та ширини колонок списку сплавів"},
};

static constexpr TMenuItem HELP_ITEMS[] = {
    {ID_HELP_CONTENTS, "&Зміст\tF1", "Список розділів довідки", {}, "Зміст довідки"},
    {ID_HELP_INDEX, "&Індекс\tCtrl+F1", "Предметний покажчик довідки", {}, "Індекс довідки"},
    {ID_HELP_WHAT_IS_THIS, "&Що це?\tShift+F1",
     "Клацніть на кнопці, пункті меню, вікні або елементі керування, щоб отримати підказку щодо нього",
     SVG(24, "<path d='M4 3v14l3.5-3 2 5 2.5-1-2-5h4.5z' fill='#fff' stroke='#47637f' stroke-width='1.5' "
             "stroke-linejoin='round'/><path d='M15 6.5c0-4 6.5-4 6.5 0 0 2.5-3.2 2.5-3.2 5M18.3 "
             "14v2.5' fill='none' stroke='#1c7ed6' stroke-width='2.2'/>")},
    {},
    {ID_WEB_SITE, "&Торнгейл веб-сайт", "Відкрити сайт компанії \"Торнгейл\""},
    {},
    {ID_APP_ABOUT, "&Про програму...\tAlt+F1", "Показати інформацію про програму"},
};

static constexpr TMenuItem NORMAL_MENU[] = {
    {"&Файл", FILE_ITEMS}, {"&Сплав", ALLOY_ITEMS}, {"&Вигляд", VIEW_ITEMS}, {"&Допомога", HELP_ITEMS}};
static constexpr TMenuItem EXTENDED_MENU[] = {
    {"&Файл", EXTENDED_FILE_ITEMS}, {"&Сплав", ALLOY_ITEMS}, {"&Вигляд", VIEW_ITEMS}, {"&Допомога", HELP_ITEMS}};

static constexpr TMenuResource MENU_TABLE[] = {{NORMAL_MODE, NORMAL_MENU}, {EXTENDED_MODE, EXTENDED_MENU}};

const std::span<const TMenuResource> Menus = MENU_TABLE;

static constexpr TMenuItem IN_NO_MENU[] = {
    {ID_APPLY_EDITS, "Застосувати зміни", "Внести зміни до властивостей виділеного сплаву"},
    {ID_DISCARD_EDITS, "Скасувати зміни", "Скасувати зміни у властивостях виділеного сплаву"},
    {ID_OPTIMIZE, "Оптимізувати БД", "Видалити непотрібні стандарти та запакувати базу"},
    {ID_NEXT_PANE, "Наступна панель", "Переключитися до наступної панелі вікна"},
    {ID_PREVIOUS_PANE, "Попередня панель", "Переключитися до попередньої панелі вікна"},
};

static constexpr TMenuItem COMMAND_TABLE[] = {{"", EXTENDED_MENU}, {"", IN_NO_MENU}};

const std::span<const TMenuItem> Commands = COMMAND_TABLE;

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
