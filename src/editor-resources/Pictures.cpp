#include "editor-resources/Icons.h"
#include "editor-resources/KezRes.h"

namespace Kez {

static constexpr TPictureResource TABLE[] = {
    // The program, with and without all rights.
    {NORMAL_MODE, SVG(32, STEEL(9, 5) STEEL(1, 17) STEEL(17, 17))},
    {EXTENDED_MODE, SVG(32, GOLD(9, 5) STEEL(1, 17) STEEL(17, 17))},

    // A padlock: nothing can be changed.
    {IDB_PADLOCK, SVG(32, "<path d='M10 15v-5a6 6 0 0 1 12 0v5' fill='none' stroke='#868e96' stroke-width='3'/>"
                          "<rect x='6' y='14' width='20' height='14' rx='2' fill='#f0b429'/>"
                          "<path d='M16 18v6' stroke='#7a5200' stroke-width='3' stroke-linecap='round'/>")},
    // Lists to choose from.
    {IDB_LIST, SVG(16, "<path d='M2 3h3v2H2zM2 7h3v2H2zM2 11h3v2H2z' fill='#f0b429'/>"
                       "<path d='M7 3h7v2H7zM7 7h7v2H7zM7 11h7v2H7z' fill='#47637f'/>")},
    // Something is about to be deleted.
    {IDB_WASTE_BIN,
     SVG(32, "<path d='M8 10h16l-1.5 19h-13z' fill='#adb5bd'/><path d='M5 6h22v3H5zM12 3h8v3h-8z' "
             "fill='#868e96'/><path d='M12.5 13v12M16 13v12M19.5 13v12' stroke='#fff' stroke-width='1.5'/>")},
    // A database.
    {IDB_DATABASE,
     SVG(32, "<path d='M5 7v18c0 2.2 4.9 4 11 4s11-1.8 11-4V7z' fill='#5b8fc0'/>"
             "<path d='M5 13c0 2.2 4.9 4 11 4s11-1.8 11-4M5 19c0 2.2 4.9 4 11 4s11-1.8 11-4' fill='none' "
             "stroke='#d5e6f5' stroke-width='1.5'/><ellipse cx='16' cy='7' rx='11' ry='4' fill='#a9cbe8'/>")},
};

const std::span<const TPictureResource> Pictures = TABLE;

} // namespace Kez
