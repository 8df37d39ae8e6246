#include "resources/WyvRes.h"

#include "document/Ids.h"
#include "resources/Icons.h"

// The buttons of the legend.
static constexpr TPictureResource PICTURES[] = {
    {IDB_COMPARE_ADD, ICON(PAGE_PEAKS ADD)},
    {IDB_COMPARE_REMOVE, ICON(PAGE_PEAKS REMOVE)},
    {IDB_COMPARE_COMBINE, ICON(SCREEN LINE("M16 6.5H8l5 5.5-5 5.5h8", GOLD, 2))},
    {IDB_COMPARE_PROPERTIES, ICON(GEAR)},
};

const std::span<const TPictureResource> DocumentPictures = PICTURES;
