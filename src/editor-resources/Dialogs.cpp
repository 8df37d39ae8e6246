#include "editor-resources/KezRes.h"

namespace Kez {

using enum EControl;
using enum EStyle;

// Properties of a database.
static constexpr TControlResource PROPERTIES_CONTROLS[] = {
    {Edit, IDC_DB_PROPERTIES_TEXT, "", 5, 5, 201, 163, MultiLine | ReadOnly},
    {DefaultButton, IDOK, "OK", 156, 174, 50, 14},
};

// The pane below the list: one alloy's name, description, composition and standards.
static constexpr TControlResource ALLOY_CONTROLS[] = {
    {Label, IDC_ALLOY_NAME_LABEL, "&Назва:", 5, 5, 28, 8},
    {Edit, IDC_ALLOY_NAME, "", 5, 15, 149, 12},
    {Label, IDC_ALLOY_DESCRIPTION_LABEL, "&Опис:", 5, 32, 24, 8},
    {Edit, IDC_ALLOY_DESCRIPTION, "", 5, 42, 149, 37, MultiLine},
    {Label, IDC_ALLOY_COMPOSITION_LABEL, "Ск&лад:", 161, 5, 29, 8},
    {Edit, IDC_ALLOY_COMPOSITION, "", 161, 15, 129, 46, MultiLine},
    {Label, IDC_ALLOY_STANDARDS_LABEL, "С&тандарти:", 297, 5, 45, 8},
    {Edit, IDC_ALLOY_STANDARDS, "", 297, 15, 129, 46, MultiLine},
    {Label, IDC_ALLOY_WARNING, "", 161, 69, 74, 8}, // a warning
    {Button, IDC_ALLOY_CHOOSE_ELEMENTS, "&Елементи...", 236, 65, 55, 14},
    {Button, IDC_ALLOY_CHOOSE_STANDARDS, "Ст&андарти...", 368, 65, 59, 14},
    {DefaultButton, IDC_ALLOY_APPLY, "Ввест&и", 433, 15, 50, 14},
    {Button, IDC_ALLOY_DISCARD, "Скасувати", 433, 33, 50, 14},
    {Picture, IDC_ALLOY_PADLOCK, "", 448, 51, 20, 20}, // a padlock, when nothing may be changed
};

static constexpr TControlResource ELEMENTS_CONTROLS[] = {
    {Label, IDC_ELEMENTS_LIST_LABEL, "На&явні елементи:", 5, 5, 64, 8},
    {Place, IDC_ELEMENTS_LIST, "", 5, 15, 219, 128},
    {Label, IDC_ELEMENTS_TEMPLATE_LABEL, "Шаблон:", 5, 152, 34, 8},
    {ComboBox, IDC_ELEMENTS_TEMPLATE, "", 42, 150, 101, 55},
    {DefaultButton, IDC_ELEMENTS_ADD, "&Додати", 231, 14, 50, 14},
    {Button, IDCANCEL, "Закрити", 231, 32, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 231, 50, 50, 14},
};

static constexpr TControlResource STANDARDS_CONTROLS[] = {
    {Label, IDC_STANDARDS_LIST_LABEL, "На&явні стандарти:", 5, 5, 68, 8},
    {Place, IDC_STANDARDS_LIST, "", 5, 15, 297, 127},
    {DefaultButton, IDC_STANDARDS_ADD, "&Додати", 309, 14, 50, 14},
    {Button, IDCANCEL, "Закрити", 309, 32, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 309, 50, 50, 14},
    {Button, IDC_STANDARDS_NEW, "&Новий...", 309, 91, 50, 14},
    {Button, IDC_STANDARDS_CHANGE, "Змінити..", 309, 109, 50, 14},
    {Button, IDC_STANDARDS_DELETE, "Ви&далити", 309, 127, 50, 14},
};

static constexpr TControlResource STANDARD_CONTROLS[] = {
    {Label, IDC_STANDARD_NAME_LABEL, "&Назва:", 5, 5, 28, 8},
    {Edit, IDC_STANDARD_NAME, "", 5, 15, 177, 12},
    {Label, IDC_STANDARD_COUNTRY_LABEL, "&Країна:", 5, 32, 30, 8},
    {ComboBox, IDC_STANDARD_COUNTRY, "", 5, 42, 178, 82, Editable},
    {Label, IDC_STANDARD_DESCRIPTION_LABEL, "&Опис:", 5, 59, 24, 8},
    {Edit, IDC_STANDARD_DESCRIPTION, "", 5, 70, 178, 52, MultiLine},
    {DefaultButton, IDOK, "OK", 191, 13, 50, 14, None, 0, IDH_POPUP_OK},
    {Button, IDCANCEL, "Скасувати", 191, 31, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 191, 49, 50, 14},
};

// Finding alloys by text or by composition: the fields of the one take the place of the other's.
static constexpr TControlResource FIND_CONTROLS[] = {
    {RadioButton, IDC_FIND_BY_TEXT, "За &текстом", 5, 5, 72, 14, PushLike},
    {RadioButton, IDC_FIND_BY_COMPOSITION, "За &складом", 83, 5, 72, 14, PushLike},
    {Label, -1, "&Шукати:", 5, 26, 34, 8},
    {Edit, IDC_FIND_TEXT, "", 5, 36, 149, 12},
    {Edit, IDC_FIND_COMPOSITION, "", 5, 36, 149, 107, MultiLine | Hidden},
    {GroupBox, IDC_FIND_COLUMNS_GROUP, " Шукати в ", 5, 53, 150, 75},
    {CheckBox, IDC_FIND_IN_NAMES, "&Назвах", 13, 63, 53, 10},
    {CheckBox, IDC_FIND_IN_DESCRIPTIONS, "&Описах", 13, 75, 53, 10},
    {CheckBox, IDC_FIND_IN_COMPOSITIONS, "Ск&ладах", 13, 88, 47, 10},
    {CheckBox, IDC_FIND_IN_STANDARDS, "Стан&дартах", 13, 101, 55, 10},
    {CheckBox, IDC_FIND_IN_COUNTRIES, "&Країнах", 13, 114, 43, 10},
    {CheckBox, IDC_FIND_WHOLE_TEXT, "Повний збіг р&ядків", 5, 133, 105, 10},
    {DefaultButton, IDOK, "&Знайти", 162, 35, 56, 14},
    {Button, IDC_FIND_SELECT_ALL, "&Виділити все", 162, 53, 56, 14, None, 0, IDH_POPUP_SELECT_ALL},
    {Button, IDCANCEL, "Скасувати", 162, 71, 56, 14},
    {Button, IDHELP, "Допомога", 162, 89, 56, 14},
};

// The alloys databases found on the handheld.
static constexpr TControlResource HANDHELD_CONTROLS[] = {
    {Label, IDC_HANDHELD_DBS_LABEL, "Наявні на КПК бази:", 5, 5, 73, 8},
    {ListView, IDC_HANDHELD_DBS_LIST, "", 5, 15, 160, 95, Icons},
    {DefaultButton, IDOK, "OK", 5, 115, 50, 14, None, 0, IDH_POPUP_OK},
    {Button, IDCANCEL, "Скасувати", 61, 115, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 115, 115, 50, 14, Disabled},
};

static const TDialogResource TABLE[] = {
    {IDD_DB_PROPERTIES, "Властивості", 211, 193, PROPERTIES_CONTROLS, HelpButton},
    {IDD_ALLOY, "", 488, 84, ALLOY_CONTROLS, Child},
    {IDD_ELEMENTS, "Елементи", 286, 167, ELEMENTS_CONTROLS, Resizable | HelpButton, IDB_LIST},
    {IDD_STANDARDS, "Стандарти", 364, 146, STANDARDS_CONTROLS, Resizable | HelpButton, IDB_LIST},
    {IDD_STANDARD, "Новий стандарт / Властивості стандарту", 246, 127, STANDARD_CONTROLS, HelpButton},
    {IDD_FIND, "Знайти сплав", 223, 149, FIND_CONTROLS, HelpButton},
    {IDD_HANDHELD_DBS, "Виберіть базу", 170, 134, HANDHELD_CONTROLS, Resizable, IDB_DATABASE},
};

const std::span<const TDialogResource> Dialogs = TABLE;

} // namespace Kez
