#include "resources/WyvRes.h"

#include "common/Ids.h"
#include "platform/Ids.h"

static constexpr TTextResource TEXTS[] = {
    {IDS_FILE_NOT_SAVED, "The file \"%s\" could not be saved.\n%s"},
    {IDS_FILE_NOT_READ, "The file \"%s\" could not be read.\n%s"},
    {IDS_FILE_NOT_WRITTEN, "The file \"%s\" could not be written.\n%s"},
    {IDS_VALUE_NOT_VALID, "This value is not valid here."},
    {IDS_CONDITION_LIGHT, "light elements"},
    {IDS_CONDITION_MAIN, "main conditions"},
    {IDS_DATABASE_COPY_CREATED,
     "The new product has its own copy of the reference database. Changes to its data do not affect other "
     "products."},
    {IDS_LANGUAGE_NAME, "English"}, // the language of these texts
    {IDS_TITLE_ERROR, "Error"},
    {IDS_TITLE_WARNING, "Please note"},
    {IDS_TITLE_INFORMATION, "Information"},
    {IDS_CONFIRM_AC_ADJUSTMENT, "The correction coefficients of the accuracy control will be computed anew from this "
                                "measurement of the reference sample.\n\nContinue?"},
    {IDS_APP_TITLE, "Wyv"},
    {IDS_IDLE_MESSAGE, "Ready"},
};

const std::span<const TTextResource> CommonTexts = TEXTS;
