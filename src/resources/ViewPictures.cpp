#include "resources/WyvRes.h"

#include "view/Ids.h"

// A window's icon: peaks on a dark ground.
#define SPECTRUM_ICON(colour, peaks)                                                                                   \
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="16" height="16">)"                                               \
    R"(<rect y="1" width="16" height="14" rx="2" fill="#1d3b53"/><path fill=")" colour R"(" d=")" peaks R"("/></svg>)"

// A cursor: white lines with a black rim, to be seen on any ground. Its hot spot is the pixel (11, 11).
#define CURSOR(lines)                                                                                                  \
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32">)"                                               \
    R"(<g fill="none" stroke-linecap="round" stroke-linejoin="round" transform="translate(0.5 0.5) ">)"                \
    R"(<path stroke="#000" stroke-width="3" d=")" lines R"("/>)"                                                       \
    R"(<path stroke="#fff" stroke-width="1.2" d=")" lines R"("/></g></svg>)"
#define CROSS "M11 2V8 M11 14V20 M2 11H8 M14 11H20 "
#define LENS "M4 11A7 7 0 1 0 18 11A7 7 0 1 0 4 11 M16 16L24 24 "

static constexpr TPictureResource PICTURES[] = {
    {IDB_MAIN_SPECTRUM, SPECTRUM_ICON("#ffc857", "M2 13L4 12L5.5 7L7 12L8.5 12L10.5 2.5L12.5 12L14 13Z")},
    {IDB_LIGHT_SPECTRUM, SPECTRUM_ICON("#7fd6ff", "M2 13L4 3L6 12L7.5 7L9 12L14 12V13Z")},
    {IDB_CURSOR_POINTER, CURSOR(CROSS)},
    {IDB_CURSOR_K_LINES, CURSOR(CROSS "M20 18V28 M27 18L20 24 M22.5 22L27 28")},
    {IDB_CURSOR_L_LINES, CURSOR(CROSS "M20 18V28H26")},
    {IDB_CURSOR_FIRST_PEAK, CURSOR(CROSS "M20 21L23 18V28")},
    {IDB_CURSOR_SECOND_PEAK, CURSOR(CROSS "M20 20C21 16.5 27 17.5 25.5 22L20 28H26")},
    {IDB_CURSOR_ZOOM, CURSOR(LENS "M8 11H14 M11 8V14")},
    {IDB_CURSOR_ZOOM_OUT, CURSOR(LENS "M8 11H14")},
    {IDB_CURSOR_ZOOM_BAND, CURSOR("M11 3V19 M2 11H20 M5 8L2 11L5 14 M17 8L20 11L17 14")},
};

const std::span<const TPictureResource> ViewPictures = PICTURES;
