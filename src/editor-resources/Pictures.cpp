#include "editor-resources/KezRes.h"

#include "platform/Commands.h"

namespace Kez {

#define SVG(SIZE, CONTENT)                                                                                             \
    "<svg xmlns='http://www.w3.org/2000/svg' width='" #SIZE "' height='" #SIZE "' viewBox='0 0 " #SIZE " " #SIZE       \
    "'>" CONTENT "</svg>"

// A bar of metal, seen from above.
#define INGOT(X, Y, TOP, FRONT, SIDE)                                                                                  \
    "<g transform='translate(" #X " " #Y ")'><path d='M0 6 3 0H11L14 6V10H0Z' fill='" SIDE                             \
    "'/><path d='M3 0H11L12 4H2Z' fill='" TOP "'/><path d='M2 4H12L14 10H0Z' fill='" FRONT "'/></g>"
#define STEEL(X, Y) INGOT(X, Y, "#cfdae6", "#8ea3b8", "#6d8196")
#define GOLD(X, Y) INGOT(X, Y, "#ffe08a", "#f0b429", "#c98a12")

#define MAGNIFIER                                                                                                      \
    "<circle cx='10' cy='10' r='6' fill='#e3f0fb' stroke='#47637f' stroke-width='2'/>"                                 \
    "<path d='m14.5 14.5 6 6' stroke='#47637f' stroke-width='3' stroke-linecap='round'/>"
#define PAGE(X, Y)                                                                                                     \
    "<path d='M" #X " " #Y "h7l4 4v10h-11z' fill='#fff' stroke='#47637f' stroke-width='1.5' stroke-linejoin='round'/>"

static constexpr TPictureResource TABLE[] = {
    // Commands.
    {ID_FILE_OPEN, SVG(24, "<path d='M3 19V5h6l2 2h8v3' fill='#f0b429'/><path d='M3 19 6 10h16l-3 9z' fill='#ffd86b' "
                           "stroke='#c98a12' stroke-linejoin='round'/>")},
    {ID_FILE_SAVE, SVG(24, "<path d='M4 4h13l3 3v13H4z' fill='#4a7fb5'/><path d='M8 4h8v5H8z' fill='#e3f0fb'/>"
                           "<path d='M7 12h10v8H7z' fill='#fff'/><path d='M13 5h2v3h-2z' fill='#4a7fb5'/>")},
    {ID_NEW_ALLOY, SVG(24, STEEL(2, 11) "<path d='M18 2v10M13 7h10' stroke='#2f9e44' stroke-width='3'/>")},
    {ID_CUT, SVG(24, "<path d='M7 3 15.5 16M17 3 8.5 16' stroke='#47637f' stroke-width='2' stroke-linecap='round'/>"
                     "<g fill='none' stroke='#d9480f' stroke-width='2'><circle cx='7' cy='18.5' r='2.8'/>"
                     "<circle cx='17' cy='18.5' r='2.8'/></g>")},
    {ID_COPY, SVG(24, PAGE(4, 3) PAGE(9, 7))},
    {ID_PASTE, SVG(24, "<path d='M4 4h14v17H4z' fill='#b08455'/><path d='M8 2h6v4H8z' fill='#47637f'/>" PAGE(9, 8))},
    {ID_DELETE, SVG(24, "<path d='m6 6 12 12M18 6 6 18' stroke='#d6336c' stroke-width='3.5' stroke-linecap='round'/>")},
    {ID_FIND, SVG(24, MAGNIFIER)},
    {ID_FIND_NEXT, SVG(24, MAGNIFIER "<path d='M19 1v8m-3.5-3 3.5 4 3.5-4' fill='none' stroke='#2f9e44' "
                                     "stroke-width='2'/>")},
    {ID_FIND_PREVIOUS, SVG(24, MAGNIFIER "<path d='M19 10V2m-3.5 3L19 1l3.5 4' fill='none' stroke='#2f9e44' "
                                         "stroke-width='2'/>")},
    {ID_HELP_WHAT_IS_THIS,
     SVG(24, "<path d='M4 3v14l3.5-3 2 5 2.5-1-2-5h4.5z' fill='#fff' stroke='#47637f' stroke-width='1.5' "
             "stroke-linejoin='round'/><path d='M15 6.5c0-4 6.5-4 6.5 0 0 2.5-3.2 2.5-3.2 5M18.3 "
             "14v2.5' fill='none' stroke='#1c7ed6' stroke-width='2.2'/>")},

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
