#include "editor-resources/KezRes.h"

#include "platform/Ids.h"

namespace Kez {

static constexpr TTextResource TABLE[] = {
    // The main window: its title, the title without a database, the names of the document and its files.
    {NORMAL_MODE,
     "Редактор БД сплавів Sprax\nНемає бази\nБД сплавів\nБД сплавів (*.db)\n.db\nKEZ.Document\nKEZ Document"},
    {EXTENDED_MODE, "Редактор БД сплавів Sprax (розширений режим)\nНемає бази\nБД сплавів\nБД сплавів "
                    "(*.db)\n.db\nKEZ.Document\nKEZ Document"},
    {IDS_SETTINGS_NAME, "Sprax KEZ 1.0"}, // the name of the settings
    {IDS_COPYRIGHT, "© Tornhale, %d"},    // with the year of the build
    {IDS_ABOUT_BUILD, "Збірка"},
    {IDS_ABOUT_BUILD_DATE, "Створена"},
    {IDS_ABOUT_TITLE, "Про редактор БД сплавів Sprax"},
    {IDS_WEB_SITE_ADDRESS, ""}, // the web site: none yet

    // Opening, creating and saving databases.
    {IDS_OPEN_DB_TITLE, "Відкрити БД сплавів"},
    {IDS_CREATE_DB_TITLE, "Створити БД сплавів"},
    {IDS_DB_FILE_FILTER, "Бази даних сплавів (*.db)|*.db|Всі файли (*.*)|*.*|"},
    {IDS_DB_FILE_EXTENSION, "db"},
    {IDS_FILE_NOT_OPENED, "%s\n\nПрограмі не вдалося відкрити файл.\n%s"},
    {IDS_FILE_NOT_CREATED, "%s\n\nПрограмі не вдалося створити файл.\n%s"},
    {IDS_FILE_IS_NO_DB, "%s\n\nФайл не є базою сплавів Sprax."},
    {IDS_NO_WORKING_COPY,
     "%s\n\nПрограмі не вдалося створити тимчасову копію бази.\n%s\n\nБаза буде відкрита тільки для читання."},
    {IDS_DB_CHANGED_ELSEWHERE,
     "%s\n\nПоки база була відкрита, її змінила інша програма.\n\nЗберегти вашу версію? Іншу буде збережено "
     "поруч, у файлі '%s'."},
    {IDS_DB_NOT_LOADED, "%s\n\nПрограмі не вдалося завантажити базу.\nІмовірно, база некоректна."},
    {IDS_DB_NOT_CREATED, "%s\n\nПрограмі не вдалося створити базу."},
    {IDS_DB_NOT_SAVED, "%s\n\nПрограмі не вдалося зберегти зміни до бази.\n%s"},
    {IDS_UNSAVED_CHANGES_FOUND,
     "%s\n\nМинулого разу програма завершилася раніше, ніж ви зберегли зміни до цієї бази. Ці зміни не втрачено."},
    {IDS_OPEN_UNSAVED_CHANGES, "Відкрити базу з ними"},
    {IDS_DISCARD_UNSAVED_CHANGES, "Видалити зміни"},
    {IDS_UNSAVED_CHANGES_LATER, "Спитати пізніше"},

    // Changes and the clipboard.
    {IDS_DB_NOT_CHANGED, "Програмі не вдалося внести зміни до бази.\n%s"},
    {IDS_ALLOYS_NOT_COPIED, "Програмі не вдалося скопіювати виділені сплави в буфер обміну."},
    {IDS_CLIPBOARD_HAS_NO_ALLOYS, "Буфер обміну не містить коректних сплавів."},
    {IDS_CLIPBOARD_HAS_BAD_ALLOYS,
     "У буфері обміну деякі сплави неправильні.\n\nТакі сплави не будуть вставлені в базу."},
    {IDS_ASK_REPLACE_ALLOYS, "Деякі зі сплавів, що вставляються, вже є в базі.\n\nЗамінити існуючі сплави?"},

    // Mistakes in what is typed.
    {IDS_UNKNOWN_ELEMENT,
     "Властивості виділеного сплаву некоректні.\nУ складі вказано невідомий елемент. Натисніть кнопку "
     "\"Елементи\" під полем введення \"Склад\", щоб вибрати елементи зі списку."},
    {IDS_BAD_MAXIMUM,
     "Властивості виділеного сплаву некоректні.\nМаксимальна концентрація неправильна. Будь ласка, введіть число "
     "від 0 до 100 (і більше мінімальної концентрації, якщо вона вказується)."},
    {IDS_BAD_MINIMUM,
     "Властивості виділеного сплаву некоректні.\nМінімальна концентрація неправильна. Будь ласка, введіть число "
     "від 0 до 100 (і менше максимальної концентрації, якщо вона вказується)."},
    {IDS_BAD_EXACT_VALUE,
     "Властивості виділеного сплаву некоректні.\nТочна концентрація неправильна. Будь ласка, введіть число від 0 "
     "до 100 або межі, наприклад \"16 - 18\"."},
    {IDS_ELEMENT_TWICE, "Властивості виділеного сплаву некоректні.\nЕлемент '%s' вказаний двічі."},
    {IDS_ALLOY_NAME_MISSING, "Властивості виділеного сплаву некоректні.\nНазва сплаву має бути вказана."},
    {IDS_ALLOY_NAME_TAKEN,
     "Сплав із назвою '%s' вже є в базі. Будь ласка, вкажіть іншу назву або видаліть існуючий сплав."},
    {IDS_STANDARD_NAME_MISSING, "Назва стандарту має бути вказана."},
    {IDS_STANDARD_NAME_TAKEN, "Стандарт з назвою '%s' вже є в базі. Будь ласка, вкажіть іншу назву."},
    {IDS_COMPOSITION_EMPTY, "Властивості виділеного сплаву некоректні.\nСклад повинен включати хоча б один елемент."},

    // The handheld.
    {IDS_HANDHELD_NOT_CONNECTED,
     "Не вдалося встановити з'єднання з КПК.\n\nПереконайтеся, що:\n\n* Спектрометр увімкнено та підключено до ПК "
     "за допомогою USB-кабелю, що вставлений у роз'єм SYNC.\n\n* Встановлено програмне забезпечення:\n    - "
     "Windows Mobile Device Center (для Windows 7 і вище).\n    - ActiveSync 4.5 (для Windows XP)."},
    {IDS_HANDHELD_DB_NOT_FETCHED, "%s\n\nПрограмі не вдалося завантажити базу з КПК.\n%s"},
    {IDS_HANDHELD_DB_NOT_SAVED, "%s\n\nПрограмі не вдалося завантажити базу на КПК.\n%s"},
    {IDS_HANDHELD_HAS_NO_DB, "На КПК не знайдено жодної бази."},

    // The properties of a database.
    {IDS_PROPERTIES_TITLE, "Властивості %s"},
    {IDS_PROPERTIES_OF_DB, "ВЛАСТИВОСТІ БД"},
    {IDS_PROPERTIES_PERMISSIONS, "ДОЗВОЛИ"},
    {IDS_PROPERTIES_STATISTICS, "СТАТИСТИКА"},
    {IDS_PROPERTIES_CHANGES, "Зміни"},
    {IDS_PROPERTIES_CHANGES_ALLOWED, "дозволені"},
    {IDS_PROPERTIES_CHANGES_FORBIDDEN, "не дозволені"},
    {IDS_PROPERTIES_ALLOYS, "Сплави"},
    {IDS_PROPERTIES_STANDARDS, "Стандарти"},
    {IDS_PROPERTIES_COUNTRIES, "Країни"},
    {IDS_PROPERTIES_SIZE, "Розмір"},
    {IDS_PROPERTIES_SIZE_UNKNOWN, "не доступний"},
    {IDS_PROPERTIES_OPTIMIZATION, "Оптимізація"},
    {IDS_PROPERTIES_OPTIMIZATION_AUTOMATIC, "автоматична, перед збереженням"},
    {IDS_PROPERTIES_OPTIMIZATION_FORBIDDEN, "не дозволена"},

    // Columns of the alloys.
    {IDS_ALLOY_COLUMN_NAME, "Сплав"},
    {IDS_ALLOY_COLUMN_DESCRIPTION, "Опис"},
    {IDS_ALLOY_COLUMN_COMPOSITION, "Склад"},
    {IDS_ALLOY_COLUMN_STANDARDS, "Стандарт"},
    {IDS_ALLOY_COLUMN_COUNTRIES, "Країна"},
    {IDS_ASK_DELETE_ALLOYS, "Ви впевнені, що хочете видалити виділені сплави?"},

    // What the program is busy with.
    {IDS_BUSY_LOADING, "Завантаження БД..."},
    {IDS_BUSY_CREATING, "Створення БД..."},
    {IDS_BUSY_SAVING, "Збереження БД..."},
    {IDS_BUSY_CLOSING, "Закриття БД..."},
    {IDS_BUSY_LISTING, "Отримання сплавів..."},
    {IDS_BUSY_DELETING, "Видалення сплавів..."},
    {IDS_BUSY_ADDING, "Додавання сплаву..."},
    {IDS_BUSY_COPYING, "Копіювання сплавів..."},
    {IDS_BUSY_PASTING, "Вставка сплавів..."},
    {IDS_BUSY_OPTIMIZING, "Оптимізація БД..."},
    {IDS_BUSY_APPLYING, "Внесення змін..."},
    {IDS_BUSY_DISCARDING, "Скасування змін..."},
    {IDS_BUSY_SEARCHING, "Пошук сплавів..."},
    {IDS_BUSY_EXPORTING, "Експорт сплавів..."},
    {IDS_BUSY_READING_HANDHELD, "Читання КПК..."},

    // Titles and the status line.
    {IDS_TITLE_READ_ONLY, "%s (тільки читання)"},
    {IDS_COUNT_SELECTED, " Виділено сплави: %d"},
    {IDS_COUNT_ALLOYS, " Сплавів: %d"},
    {IDS_TITLE_ON_HANDHELD, "%s (КПК)"},

    // Elements, and templates of composition lines.
    {IDS_ELEMENT_COLUMN_NUMBER, "Ат. ном."},
    {IDS_ELEMENT_COLUMN_SYMBOL, "Позначення"},
    {IDS_ELEMENT_COLUMN_NAME, "Елемент"},
    {IDS_CHOICE_RANGE, "елемент:  мін - макс"},
    {IDS_CHOICE_EXACT, "елемент:  точно"},
    {IDS_CHOICE_UP_TO, "елемент:  < макс"},
    {IDS_CHOICE_FROM, "елемент:  > мін"},
    {IDS_LINE_RANGE, "%s: мін - макс"},
    {IDS_LINE_EXACT, "%s: точно"},
    {IDS_LINE_UP_TO, "%s: < макс"},
    {IDS_LINE_FROM, "%s: > мін"},

    // Standards.
    {IDS_STANDARD_COLUMN_NAME, "Стандарт"},
    {IDS_STANDARD_COLUMN_DESCRIPTION, "Опис"},
    {IDS_STANDARD_COLUMN_COUNTRY, "Країна"},
    {IDS_STANDARD_COLUMN_ALLOYS, "Сплави"},
    {IDS_ASK_DELETE_STANDARDS, "Ви впевнені, що хочете видалити виділені стандарти?\n\nСплавів, які їх втратять: %s."},
    {IDS_NEW_STANDARD_TITLE, "Новий стандарт"},
    {IDS_EDIT_STANDARD_TITLE, "Редагування стандарту"},

    // Finding, limits, export.
    {IDS_NO_ALLOY_FOUND, "Не вдалося знайти сплав, який відповідає умовам пошуку."},
    {IDS_LIMIT_TOO_HIGH, "Увага: значення > %s."},
    {IDS_EXPORT_FILE_FILTER, "CSV (*.csv)|*.csv|"},
    {IDS_EXPORT_FILE_EXTENSION, "csv"},
    {IDS_FIND_NEEDS_TEXT, "Вкажіть текст для пошуку."},
    {IDS_FIND_NEEDS_COLUMN, "Вкажіть колонки, серед яких шукати."},

    // What every program asks for.
    {IDS_APP_TITLE, "Редактор БД сплавів Sprax 1.0"},
    {IDS_IDLE_MESSAGE, "Готово"},
    {IDS_TOOLKIT_LANGUAGE, "uk"}, // the language
    {IDS_ASK_SAVE_CHANGES, "Зберегти зміни в %s?"},
    {IDS_NEED_WHOLE_NUMBER, "%sБудь ласка, введіть ціле число."},
    {IDS_NEED_NUMBER, "%sБудь ласка, введіть число, наприклад 2 або 0.5."},
    {IDS_NEED_WHOLE_NUMBER_IN_RANGE, "%sБудь ласка, введіть ціле число від %d до %d."},
    {IDS_NEED_NUMBER_IN_RANGE, "%sБудь ласка, введіть число від %s до %s."},
    {IDS_SETTINGS_NOT_OPENED,
     "Не вдалося відкрити ваші налаштування. Зміни в них діятимуть, доки працює програма.\n\n%s"},
    {IDS_SETTINGS_DAMAGED, "Файл ваших налаштувань було пошкоджено, тому програма починає зі звичайних.\n\nПошкоджений "
                           "файл збережено як \"%s\"."},
    {IDS_SYSTEM_FILE_MISSING, "Файл не існує."},
    {IDS_SYSTEM_FOLDER_MISSING, "Папка не існує."},
    {IDS_SYSTEM_TOO_MANY_FILES, "Відкрито забагато файлів."},
    {IDS_SYSTEM_ACCESS_REFUSED, "Доступ до файлу або папки заборонено."},
    {IDS_SYSTEM_NO_MEMORY, "Недостатньо пам'яті."},
    {IDS_SYSTEM_READ_ONLY_DISK, "Диск доступний тільки для читання."},
    {IDS_SYSTEM_DEVICE_FAILED, "Пристрій не відповідає належним чином."},
    {IDS_SYSTEM_IN_USE, "Файл використовується іншою програмою."},
    {IDS_SYSTEM_NOT_POSSIBLE, "Ця дія з файлом неможлива."},
    {IDS_SYSTEM_DISK_FULL, "На диску недостатньо місця."},
    {IDS_SYSTEM_FOLDER_NOT_EMPTY, "Папка не порожня."},
    {IDS_SYSTEM_ALREADY_THERE, "Файл або папка з такою назвою вже існує."},
    {IDS_SYSTEM_NAME_TOO_LONG, "Назва файлу або папки задовга."},
    {IDS_SYSTEM_SIZE_LIMIT, "Файл більший, ніж дозволяє диск або обмеження користувача."},
    {IDS_SYSTEM_DISK_FAILED, "Не вдалося прочитати диск або записати на нього."},
    {IDS_SYSTEM_CANCELLED, "Дію скасовано."},
    {IDS_SYSTEM_TIMED_OUT, "Дія тривала задовго."},
    {IDS_SYSTEM_FILE_DAMAGED, "Файл пошкоджений або іншого типу."},
    {IDS_SYSTEM_FILE_TOO_LARGE, "Файл завеликий."},
    {IDS_DATABASE_MOVED, "Файл переміщено, видалено або замінено під час роботи з ним. Запустіть програму знову."},
};

const std::span<const TTextResource> Texts = TABLE;

} // namespace Kez
