#include "editor-resources/KezRes.h"

namespace Kez {

using enum EControl;
using enum EStyle;

// Properties of a database.
static constexpr TControlResource PropertiesControls[] = {
    {Edit, 1000, "", 5, 5, 201, 163, MultiLine | ReadOnly},
    {DefaultButton, IDOK, "OK", 156, 174, 50, 14},
};

// The pane below the list: one alloy's name, description, composition and standards.
static constexpr TControlResource AlloyControls[] = {
    {Label, 1003, "&Назва:", 5, 5, 28, 8},
    {Edit, 1004, "", 5, 15, 149, 12},
    {Label, 1005, "&Опис:", 5, 32, 24, 8},
    {Edit, 1006, "", 5, 42, 149, 37, MultiLine},
    {Label, 1007, "&Склад:", 161, 5, 29, 8},
    {Edit, 1008, "", 161, 15, 129, 46, MultiLine},
    {Label, 1011, "С&тандарти:", 297, 5, 45, 8},
    {Edit, 1012, "", 297, 15, 129, 46, MultiLine},
    {Label, 1061, "", 161, 69, 74, 8}, // a warning
    {Button, 1010, "&Елементи...", 236, 65, 55, 14},
    {Button, 1014, "Стан&дарти...", 368, 65, 59, 14},
    {DefaultButton, 1001, "&Ввести", 433, 15, 50, 14},
    {Button, 1002, "Скасувати", 433, 33, 50, 14},
    {Picture, 1015, "", 448, 51, 20, 20}, // a padlock, when nothing may be changed
};

static constexpr TControlResource ElementsControls[] = {
    {Label, 1016, "На&явні елементи:", 5, 5, 64, 8},
    {Place, 1028, "", 5, 15, 219, 128},
    {Label, 1020, "Шаблон:", 5, 152, 34, 8},
    {ComboBox, 1019, "", 42, 150, 101, 55},
    {DefaultButton, 1018, "&Додати", 231, 14, 50, 14},
    {Button, IDCANCEL, "Закрити", 231, 32, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 231, 50, 50, 14},
};

static constexpr TControlResource StandardsControls[] = {
    {Label, 1021, "На&явні стандарти:", 5, 5, 68, 8},
    {Place, 1027, "", 5, 15, 297, 127},
    {DefaultButton, 1023, "&Додати", 309, 14, 50, 14},
    {Button, IDCANCEL, "Закрити", 309, 32, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 309, 50, 50, 14},
    {Button, 1024, "&Новий...", 309, 91, 50, 14},
    {Button, 1025, "Змінити..", 309, 109, 50, 14},
    {Button, 1026, "Ви&далити", 309, 127, 50, 14},
};

static constexpr TControlResource StandardControls[] = {
    {Label, 1030, "&Назва:", 5, 5, 28, 8},
    {Edit, 1031, "", 5, 15, 177, 12},
    {Label, 1032, "&Країна:", 5, 32, 30, 8},
    {ComboBox, 1033, "", 5, 42, 178, 82, Editable},
    {Label, 1034, "&Опис:", 5, 59, 24, 8},
    {Edit, 1035, "", 5, 70, 178, 52, MultiLine},
    {DefaultButton, IDOK, "OK", 191, 13, 50, 14, None, 0, IDH_POPUP_OK},
    {Button, IDCANCEL, "Скасувати", 191, 31, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 191, 49, 50, 14},
};

// Finding alloys by text or by composition: the fields of the one take the place of the other's.
static constexpr TControlResource FindControls[] = {
    {RadioButton, 1048, "За &текстом", 5, 5, 72, 14, PushLike},
    {RadioButton, 1049, "За &складом", 83, 5, 72, 14, PushLike},
    {Label, -1, "&Шукати:", 5, 26, 34, 8},
    {Edit, 1037, "", 5, 36, 149, 12},
    {Edit, 1044, "", 5, 36, 149, 107, MultiLine | Hidden},
    {GroupBox, 1050, " Шукати в ", 5, 53, 150, 75},
    {CheckBox, 1038, "&Назвах", 13, 63, 53, 10},
    {CheckBox, 1041, "&Описах", 13, 75, 53, 10},
    {CheckBox, 1043, "Ск&ладах", 13, 88, 47, 10},
    {CheckBox, 1039, "Стан&дартах", 13, 101, 55, 10},
    {CheckBox, 1040, "&Країнах", 13, 114, 43, 10},
    {CheckBox, 1042, "Повний збіг р&ядків", 5, 133, 105, 10},
    {DefaultButton, IDOK, "&Знайти", 162, 35, 56, 14},
    {Button, 1051, "&Виділити все", 162, 53, 56, 14, None, 0, IDH_POPUP_SELECT_ALL},
    {Button, IDCANCEL, "Скасувати", 162, 71, 56, 14},
    {Button, IDHELP, "Допомога", 162, 89, 56, 14},
};

// The alloys databases found on the handheld.
static constexpr TControlResource HandheldControls[] = {
    {Label, 1052, "Наявні на КПК бази:", 5, 5, 73, 8},
    {ListView, 1056, "", 5, 15, 160, 95, Icons},
    {DefaultButton, IDOK, "OK", 5, 115, 50, 14, None, 0, IDH_POPUP_OK},
    {Button, IDCANCEL, "Скасувати", 61, 115, 50, 14, None, 0, IDH_POPUP_CANCEL},
    {Button, IDHELP, "Допомога", 115, 115, 50, 14, Disabled},
};

static const TDialogResource Table[] = {
    {142, "Властивості", 211, 193, PropertiesControls, HelpButton},
    {143, "", 488, 84, AlloyControls, Child},
    {147, "Елементи", 286, 167, ElementsControls, Resizable | HelpButton, 149},
    {148, "Стандарти", 364, 146, StandardsControls, Resizable | HelpButton, 149},
    {151, "Новий стандарт / Властивості стандарту", 246, 127, StandardControls, HelpButton},
    {153, "Знайти сплав", 223, 149, FindControls, HelpButton},
    {157, "Виберіть базу", 170, 134, HandheldControls, Resizable, 158},
};

const std::span<const TDialogResource> Dialogs = Table;

} // namespace Kez
