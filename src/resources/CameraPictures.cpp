#include "resources/WyvRes.h"

#include "camera/Ids.h"

// Line drawings on a grid of 16 by 16, in colours that can be seen on a light and on a dark button.
#define DRAWING(CONTENT)                                                                                               \
    "<svg xmlns='http://www.w3.org/2000/svg' width='16' height='16'><g fill='none' stroke='#3d95e0' "                  \
    "stroke-width='1.5' stroke-linejoin='round' stroke-linecap='round'>" CONTENT "</g></svg>"
#define PATH(DATA) "<path d='" DATA "'/>"
#define SOLID(DATA) "<path fill='#3d95e0' d='" DATA "'/>"
#define CIRCLE(X, Y, R) "<circle cx='" #X "' cy='" #Y "' r='" #R "'/>"

static constexpr TPictureResource PICTURES[] = {
    {IDB_CAMERA_ZOOM_IN, DRAWING(CIRCLE(6.5, 6.5, 5) PATH("M10.5 10.5l4 4M4.5 6.5h4M6.5 4.5v4"))},
    {IDB_CAMERA_ZOOM_OUT, DRAWING(CIRCLE(6.5, 6.5, 5) PATH("M10.5 10.5l4 4M4.5 6.5h4"))},
    {IDB_CAMERA_FIT, DRAWING(PATH("M1 5V2h3M12 2h3v3M15 11v3h-3M4 14H1v-3") SOLID("M5 6h6v4H5z"))},
    {IDB_CAMERA_SNAPSHOT, DRAWING(PATH("M1 4.5h3l1.5-2h5l1.5 2h3v9H1z") CIRCLE(8, 8.7, 2.3))},
    {IDB_CAMERA_AIM,
     DRAWING("<g stroke='#e03131'>" CIRCLE(8, 8, 3.2) PATH("M8 1v3.5M8 11.5V15M1 8h3.5M11.5 8H15") "</g>")},
    {IDB_CAMERA_FLIP_HORIZONTALLY, DRAWING(SOLID("M6 3v10H1z") PATH("M10 3v10h5z"))},
    {IDB_CAMERA_FLIP_VERTICALLY, DRAWING(SOLID("M3 6h10V1z") PATH("M3 10h10v5z"))},
    {IDB_CAMERA_ROTATE, DRAWING(PATH("M2.7 5.5A5.8 5.8 0 1 1 2.7 10.5M2 1.8v4h4"))},
    {IDB_CAMERA_PROPERTIES, DRAWING(CIRCLE(8, 8, 6.3) SOLID("M8 2a6 6 0 0 1 0 12z"))},
    {IDB_CAMERA_MODE, DRAWING(PATH("M1 2.5h14v11H1zM1 7.5h7.5v6"))},
    {IDB_CAMERA_NEXT, DRAWING(PATH("M2 5h12l-3-3M14 11H2l3 3"))},
    {IDB_COLLIMATOR_XRAYS_ON, DRAWING("<g stroke='none'><circle cx='8' cy='8' r='8' fill='#f0b429'/><path fill='#222' "
                                      "d='M8 8L4.6 2.1A6.8 6.8 0 0 0 1.2 8zM8 8h6.8A6.8 6.8 0 0 0 11.4 2.1zM8 8L4.6 "
                                      "13.9A6.8 6.8 0 0 0 11.4 13.9z'/></g>")},
    {IDB_COLLIMATOR_XRAYS_OFF,
     DRAWING("<rect x='2' y='2' width='12' height='12' rx='2' stroke='none' fill='#e03131'/>")},
};

const std::span<const TPictureResource> CameraPictures = PICTURES;
