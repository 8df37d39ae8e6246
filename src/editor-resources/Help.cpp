#include "editor-resources/KezRes.h"

namespace Kez {

static constexpr THelpTopicResource TOPICS[] = {
    {IDH_DATABASES, "databases"},
    {IDH_ALLOY_LIST, "alloy-list"},
    {IDH_COPYING, "copying"},
    {IDH_EXPORT, "export"},
    {DialogTopic(IDD_DB_PROPERTIES), "database-properties"},
    {DialogTopic(IDD_ALLOY), "alloy"},
    {DialogTopic(IDD_ELEMENTS), "elements"},
    {DialogTopic(IDD_STANDARDS), "standards"},
    {DialogTopic(IDD_STANDARD), "standard-properties"},
    {DialogTopic(IDD_FIND), "find-alloy"},
    {DialogTopic(IDD_HANDHELD_DBS), "handheld-databases"},
};

static constexpr TPopupResource POPUPS[] = {
    {IDH_POPUP_ALLOY_LIST, "Усі сплави бази. Виділіть один, щоб змінити його внизу."},
    {IDH_POPUP_ALLOY_PANE, "Сплав, виділений у списку."},
    {ControlPopup(IDD_DB_PROPERTIES, IDC_DB_PROPERTIES_TEXT), "Відомості про відкриту базу. Їх можна скопіювати."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_PADLOCK), "Замок означає, що цю базу не можна змінювати."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_NAME), "Назва сплаву. Двох сплавів з однаковою назвою бути не може."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_DESCRIPTION), "Будь-який опис сплаву."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_COMPOSITION),
     "Елементи сплаву, по одному в рядку, та їхній вміст у відсотках: «Cr: 16 - 18», «C: < "
     "0.08», «Fe: > 60», «Ni: 8»."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_STANDARDS), "Стандарти, до яких належить сплав, по одному в рядку."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_CHOOSE_ELEMENTS), "Додати елементи до складу зі списку."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_CHOOSE_STANDARDS), "Додати стандарти зі списку, створити чи змінити їх."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_APPLY), "Внести зміни до бази (Ctrl+Enter)."},
    {ControlPopup(IDD_ALLOY, IDC_ALLOY_DISCARD), "Повернути попередні тексти (Esc)."},
    {ControlPopup(IDD_ELEMENTS, IDC_ELEMENTS_LIST), "Елементи, які можна вказати у складі сплавів цієї бази."},
    {ControlPopup(IDD_ELEMENTS, IDC_ELEMENTS_TEMPLATE), "Вигляд рядка, який буде додано до складу."},
    {ControlPopup(IDD_ELEMENTS, IDC_ELEMENTS_ADD), "Додати виділені елементи до складу сплаву."},
    {ControlPopup(IDD_STANDARDS, IDC_STANDARDS_LIST), "Усі стандарти бази та кількість сплавів у кожному."},
    {ControlPopup(IDD_STANDARDS, IDC_STANDARDS_ADD), "Додати виділені стандарти до сплаву."},
    {ControlPopup(IDD_STANDARDS, IDC_STANDARDS_NEW), "Створити новий стандарт."},
    {ControlPopup(IDD_STANDARDS, IDC_STANDARDS_CHANGE), "Змінити назву, країну чи опис виділеного стандарту."},
    {ControlPopup(IDD_STANDARDS, IDC_STANDARDS_DELETE), "Видалити виділені стандарти. Сплави залишаться."},
    {ControlPopup(IDD_STANDARD, IDC_STANDARD_NAME), "Назва стандарту, наприклад «ASTM A240»."},
    {ControlPopup(IDD_STANDARD, IDC_STANDARD_COUNTRY), "Країна стандарту. Можна ввести нову."},
    {ControlPopup(IDD_STANDARD, IDC_STANDARD_DESCRIPTION), "Будь-який опис стандарту."},
    {ControlPopup(IDD_FIND, IDC_FIND_BY_TEXT), "Шукати за текстом."},
    {ControlPopup(IDD_FIND, IDC_FIND_BY_COMPOSITION), "Шукати за вмістом елементів."},
    {ControlPopup(IDD_FIND, IDC_FIND_TEXT), "Текст, який треба знайти."},
    {ControlPopup(IDD_FIND, IDC_FIND_COMPOSITION), "Елементи та їхній вміст, як у складі сплаву. Мають збігатися всі."},
    {ControlPopup(IDD_FIND, IDC_FIND_IN_NAMES), "Шукати текст у назвах сплавів."},
    {ControlPopup(IDD_FIND, IDC_FIND_IN_DESCRIPTIONS), "Шукати текст в описах сплавів."},
    {ControlPopup(IDD_FIND, IDC_FIND_IN_COMPOSITIONS), "Шукати текст у складах сплавів."},
    {ControlPopup(IDD_FIND, IDC_FIND_IN_STANDARDS), "Шукати текст у назвах стандартів."},
    {ControlPopup(IDD_FIND, IDC_FIND_IN_COUNTRIES), "Шукати текст у назвах країн."},
    {ControlPopup(IDD_FIND, IDC_FIND_WHOLE_TEXT), "Знаходити лише тексти, які збігаються повністю."},
    {IDH_POPUP_OK, "Виконати й закрити вікно."},
    {IDH_POPUP_CANCEL, "Закрити вікно."},
    {IDH_POPUP_SELECT_ALL, "Виділити всі сплави, які відповідають умовам."},
    {ControlPopup(IDD_HANDHELD_DBS, IDC_HANDHELD_DBS_LIST),
     "Бази сплавів, знайдені на КПК, та програми, яким вони належать."},
};

const std::span<const THelpTopicResource> HelpTopics = TOPICS;
const std::span<const TPopupResource> Popups = POPUPS;

} // namespace Kez
