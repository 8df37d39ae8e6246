#include "TestResources.h"

using enum EControl;
using enum EStyle;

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
    {Button, 1051, "&Виділити все", 162, 53, 56, 14},
    {Button, IDCANCEL, "Скасувати", 162, 71, 56, 14},
    {Button, IDHELP, "Допомога", 162, 89, 56, 14},
};
static constexpr TControlResource PaneControls[] = {
    {Label, 1003, "&Назва:", 5, 5, 28, 8},
    {Edit, 1004, "", 5, 15, 149, 12},
    {Label, 1005, "&Опис:", 5, 32, 24, 8},
    {Edit, 1006, "", 5, 42, 149, 37, MultiLine},
    {Label, 1007, "&Склад:", 161, 5, 29, 8},
    {Edit, 1008, "", 161, 15, 129, 46, MultiLine},
    {Label, 1011, "С&тандарти:", 297, 5, 45, 8},
    {Edit, 1012, "", 297, 15, 129, 46, MultiLine},
    {Label, 1061, "<text>", 161, 69, 74, 8},
    {Button, 1010, "&Елементи...", 236, 65, 55, 14},
    {Button, 1014, "Стан&дарти...", 368, 65, 59, 14},
    {DefaultButton, 1001, "&Ввести", 433, 15, 50, 14},
    {Button, 1002, "Скасувати", 433, 33, 50, 14},
    {Picture, 1015, "", 448, 51, 20, 20, None, 156},
    {Edit, 1047, "", 161, 64, 0, 0, ReadOnly},
};
static constexpr TControlResource StandardControls[] = {
    {Label, 1030, "&Назва:", 5, 5, 28, 8},         {Edit, 1031, "", 5, 15, 177, 12},
    {Label, 1032, "&Країна:", 5, 32, 30, 8},       {ComboBox, 1033, "", 5, 42, 178, 82, Editable},
    {Label, 1034, "&Опис:", 5, 59, 24, 8},         {Edit, 1035, "", 5, 70, 178, 52, MultiLine},
    {DefaultButton, IDOK, "OK", 191, 13, 50, 14},  {Button, IDCANCEL, "Скасувати", 191, 31, 50, 14},
    {Button, IDHELP, "Допомога", 191, 49, 50, 14},
};

static constexpr TDialogResource Dialogs[] = {
    {153, "Знайти сплав", 223, 149, FindControls},
    {143, "", 488, 84, PaneControls},
    {151, "Новий стандарт", 246, 127, StandardControls},
};

const CResourceLibrary& TestResources() {
    static const CResourceLibrary library = [] {
        CResourceLibrary result;
        result.AddTexts(PlatformTexts);
        result.AddDialogs(Dialogs);
        return result;
    }();
    return library;
}
