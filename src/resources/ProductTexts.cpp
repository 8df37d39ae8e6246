#include "resources/WyvRes.h"

#include "products/Ids.h"

#define PUT_ASIDE "Put it aside, so that you are not asked again? It stays in its folder as \"%s\"."

// Products and specification standards.
static constexpr TTextResource TEXTS[] = {
    // Product files when the program starts.
    {IDS_PRODUCTS_CONVERTED,
     "These products come from an older version of the program and have been converted:\n%s\n"
     "Their methods need a new calibration. The former product files will be kept in the folder\n%s"},
    {IDS_PRODUCT_FILE_TOO_OLD, "The product file \"%s\" is too old to be read.\n\n" PUT_ASIDE},
    {IDS_PRODUCT_FILE_DAMAGED, "The product file \"%s\" is damaged.\n\n" PUT_ASIDE},
    {IDS_PRODUCT_FILE_READ_ONLY, "The product file \"%s\" is read-only and was not loaded. Let its owner allow "
                                 "changes, and start the program again."},
    {IDS_LAST_PRODUCT_MISSING,
     "The product \"%s\", which was used last, is missing. Until you choose another one, samples "
     "are measured with \"Default\"."},
    {IDS_LAST_PRODUCT_LACKS_DATABASE,
     "The product \"%s\", which was used last, cannot be used. This is the reason given for its reference database "
     "\"%s\":\n%s\n\nUntil you choose another product, samples are measured with \"Default\"."},
    {IDS_DEFAULT_DATABASE_UNUSABLE,
     "The X-ray reference database \"%s\" cannot be used.\n%s\n\nThe program needs it to work, and the right to change "
     "this file and its folder."},
    {IDS_DEFAULT_DATABASE_REPLACED,
     "The X-ray reference database \"%s\" cannot be used.\n%s\n\n"
     "The one that came with the program takes its place. The former file is kept as \"%s\"."},
    {IDS_OTHER_DEFAULT_DATABASE,
     "Another X-ray reference database has been copied into the folder, under the same name in other letters. It takes "
     "the place of \"%s\", which is kept as \"%s\".\n\nResults may differ from now on."},
    {IDS_ASK_DISCARD_FORMER_CALIBRATIONS,
     "These products are calibrated, and use the reference database that has changed:\n%s\n"
     "If they were calibrated on this computer, they need a new calibration: discard the present one with OK. If they "
     "were copied together with the database, choose Cancel."},
    {IDS_DATABASE_CONVERTED,
     "The X-ray reference database \"%s\" was made by a former version of the program. It has been converted, and the "
     "original is kept beside it as \"%s\".\n\n"
     "A former version can no longer work in this folder. If you still use one, give it a copy of its own."},
    {IDS_PRODUCT_FILE_TOO_NEW, "The product file \"%s\" was made by a newer version of the program. To use it, install "
                               "that version here too.\n\n" PUT_ASIDE " Those who have that version then miss it too."},
    {IDS_ASK_REPLACE_NEWER_PRODUCT,
     "The product file \"%s\" was made by a newer version of the program, which others may use.\n\nReplace it by the "
     "product as it is here? The file stays in its folder as \"%s\". With No, the product is not saved."},
    {IDS_ASK_REPLACE_CHANGED_PRODUCT,
     "The product file \"%s\" was changed outside of this program.\n\nReplace it by the product as it is here? The "
     "file stays in its folder as \"%s\". With No, the product is not saved."},
    {IDS_PRODUCT_FILE_NOT_OPENED, "The product file \"%s\" could not be opened.\n%s"},
    {IDS_PRODUCT_FILE_CHANGED, "Another program has changed it since this one was started. Start this program again to "
                               "use the product as it is now."},

    {IDS_PRODUCT_NOT_SAVED, "The product \"%s\" could not be saved.\n%s\n\nMend this and try again, or its changes are "
                            "lost when the program ends."},
    {IDS_PRODUCT_NAME_NO_FILE_NAME,
     "Its name is too long for a file, or holds a character that file names cannot have."},
    {IDS_PRODUCT_INCOMPLETE, "The product \"%s\" cannot be saved. It is incomplete: %s"},

    // The reference database of a product.
    {IDS_REFERENCE_DATABASE_FILTER, "X-ray reference databases (*.mdb)|*.mdb||"},
    {IDS_DATABASE_UNUSABLE_RETRY,
     "The X-ray reference database \"%s\" cannot be used.\n%s\n\nPlease mend this and try again."},
    {IDS_CHOSEN_DATABASE_UNUSABLE, "\"%s\" cannot be used as X-ray reference database.\n%s"},
    {IDS_ASK_DISCARD_CALIBRATIONS,
     "These products are calibrated with the present reference data:\n%s\nAll their methods "
     "that use the data lose their calibration and must be solved again. After that, repeat the accuracy control if "
     "you use it. Change the data?"},
    {IDS_IMPORTED_CALIBRATION_STAYS, "%s (imported calibration: it stays, but gives other results)"},
    {IDS_ASK_REPLACE_DEFAULT_DATABASE,
     "The X-ray reference database \"%s\" cannot be used.\n%s\n\nThese products are calibrated with it:\n%s\n"
     "When the one that came with the program takes its place, they lose their calibration and must be solved again. "
     "To keep it, choose Cancel, put the file back from a back-up, and start the program again."},

    {IDS_ASK_DISCARD_FITS,
     "Spectra will be processed differently, so the product's calibrations are discarded. Its standard samples stay: "
     "solve its methods again in \"Products and calibrations\".\n\nChange the product nevertheless?"},
    {IDS_ASK_CHANGE_UNDER_IMPORT,
     "Spectra will be processed differently. The product's calibration was imported: it stays, but gives other "
     "results.\n\nChange the product nevertheless?"},

    // The usual markings of elements and samples, and what they are called where they are edited.
    {IDS_NOT_MEASURED, "not measured"},
    {IDS_MARKING_ELEMENT_PASSED, "passed"},
    {IDS_MARKING_ELEMENT_FAILED, "failed"},
    {IDS_MARKING_ELEMENT_INCONCLUSIVE, "inconclusive"},
    {IDS_MARKING_SAMPLE_PASSED, "The sample meets the standard."},
    {IDS_MARKING_SAMPLE_FAILED, "The sample does not meet the standard."},
    {IDS_MARKING_SAMPLE_INCONCLUSIVE, "It cannot be decided whether the sample meets the standard."},
    {IDS_LABEL_ELEMENT_PASSED, "Element passed"},
    {IDS_LABEL_ELEMENT_FAILED, "Element failed"},
    {IDS_LABEL_ELEMENT_INCONCLUSIVE, "Element inconclusive"},
    {IDS_LABEL_SAMPLE_PASSED, "Sample passed"},
    {IDS_LABEL_SAMPLE_FAILED, "Sample failed"},
    {IDS_LABEL_SAMPLE_INCONCLUSIVE, "Sample inconclusive"},

    {IDS_SPEC_STANDARD_NOT_STORED, "The change of the standard \"%s\" could not be stored.\n%s"},
    {IDS_SPEC_STANDARD_NOT_READ, "The standard in the file \"%s\" could not be read.\n%s"},
    {IDS_SPEC_STANDARD_DAMAGED, "The file is damaged or holds no specification standard."},
    {IDS_SPEC_STANDARD_FOLDER_NOT_CREATED,
     "The folder of the specification standards \"%s\" could not be created.\n%s"},
    {IDS_SPEC_STANDARD_NEW_TITLE, "Standard %d"},
    {IDS_SPEC_STANDARD_TITLE_EMPTY, "The title needs a letter or a digit."},
    {IDS_SPEC_STANDARD_TITLE_TAKEN, "Another standard has this title already."},
    {IDS_SPEC_STANDARD_NOT_CHANGEABLE, "This standard is read-only and cannot be changed."},
    {IDS_SPEC_STANDARD_NOT_DELETABLE, "This standard is read-only and cannot be deleted."},

    {IDS_PLUS_MINUS, " ± "}, // between a value and its uncertainty
};

const std::span<const TTextResource> ProductTexts = TEXTS;
