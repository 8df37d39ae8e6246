#include "editor-resources/KezRes.h"

namespace Kez {

enum { IDH_DATABASES = 1, IDH_ALLOY_LIST = 2, IDH_COPYING = 3, IDH_EXPORT = 4 };

static constexpr THelpTopicResource TOPICS[] = {
    {IDH_DATABASES, "databases"},
    {IDH_ALLOY_LIST, "alloy-list"},
    {IDH_COPYING, "copying"},
    {IDH_EXPORT, "export"},
    {DialogTopic(142), "database-properties"},
    {DialogTopic(143), "alloy"},
    {DialogTopic(147), "elements"},
    {DialogTopic(148), "standards"},
    {DialogTopic(151), "standard-properties"},
    {DialogTopic(153), "find-alloy"},
    {DialogTopic(157), "handheld-databases"},
};

static constexpr TPopupResource POPUPS[] = {
    {IDH_POPUP_ALLOY_LIST, "Усі сплави бази. Виділіть один, щоб змінити його внизу."},
    {IDH_POPUP_ALLOY_PANE, "Сплав, виділений у списку."},
    {ControlPopup(143, 1004), "Назва сплаву. Двох сплавів з однаковою назвою бути не може."},
    {ControlPopup(143, 1006), "Будь-який опис сплаву."},
    {ControlPopup(143, 1008), "Елементи сплаву, по одному в рядку, та їхній вміст у відсотках: «Cr: 16 - 18», «C: < "
                              "0.08», «Fe: > 60», «Ni: 8»."},
    {ControlPopup(143, 1012), "Стандарти, до яких належить сплав, по одному в рядку."},
    {ControlPopup(143, 1010), "Додати елементи до складу зі списку."},
    {ControlPopup(143, 1014), "Додати стандарти зі списку, створити чи змінити їх."},
    {ControlPopup(143, 1001), "Внести зміни до бази (Ctrl+Enter)."},
    {ControlPopup(143, 1002), "Повернути попередні тексти (Esc)."},
    {ControlPopup(147, 1028), "Елементи, які можна вказати у складі сплавів цієї бази."},
    {ControlPopup(147, 1019), "Вигляд рядка, який буде додано до складу."},
    {ControlPopup(147, 1018), "Додати виділені елементи до складу сплаву."},
    {ControlPopup(148, 1027), "Усі стандарти бази та кількість сплавів у кожному."},
    {ControlPopup(148, 1023), "Додати виділені стандарти до сплаву."},
    {ControlPopup(148, 1024), "Створити новий стандарт."},
    {ControlPopup(148, 1025), "Змінити назву, країну чи опис виділеного стандарту."},
    {ControlPopup(148, 1026), "Видалити виділені стандарти. Сплави залишаться."},
    {ControlPopup(151, 1031), "Назва стандарту, наприклад «ASTM A240»."},
    {ControlPopup(151, 1033), "Країна стандарту. Можна ввести нову."},
    {ControlPopup(151, 1035), "Будь-який опис стандарту."},
    {ControlPopup(153, 1048), "Шукати за текстом."},
    {ControlPopup(153, 1049), "Шукати за вмістом елементів."},
    {ControlPopup(153, 1037), "Текст, який треба знайти."},
    {ControlPopup(153, 1044), "Елементи та їхній вміст, як у складі сплаву. Мають збігатися всі."},
    {ControlPopup(153, 1042), "Знаходити лише тексти, які збігаються повністю."},
    {IDH_POPUP_OK, "Виконати й закрити вікно."},
    {IDH_POPUP_CANCEL, "Закрити вікно."},
    {IDH_POPUP_SELECT_ALL, "Виділити всі сплави, які відповідають умовам."},
    {ControlPopup(157, 1056), "Бази сплавів, знайдені на КПК, та програми, яким вони належать."},
};

const std::span<const THelpTopicResource> HelpTopics = TOPICS;
const std::span<const TPopupResource> Popups = POPUPS;

} // namespace Kez
