#pragma once

// The icons of the main window's commands, on a grid of 24 by 24. Their colours can be seen on a light and on a dark
// window. What concerns the plot stands on a small screen; a sign in a corner says what is done.

#define ICON(CONTENT)                                                                                                  \
    "<svg xmlns='http://www.w3.org/2000/svg' width='24' height='24' viewBox='0 0 24 24'>"                              \
    "<g stroke-linejoin='round' stroke-linecap='round'>" CONTENT "</g></svg>"

#define SLATE "#6585a6"
#define BLUE "#4a7fb5"
#define PALE "#e3f0fb"
#define NAVY "#1d3b53"
#define GOLD "#f0b429"
#define YELLOW "#ffd86b"
#define GREEN "#2f9e44"
#define MINT "#69db7c"
#define RED "#e03131"
#define PINK "#f783ac"
#define WHITE "#fff"

#define FILL(PATH, COLOR) "<path d='" PATH "' fill='" COLOR "'/>"
#define LINE(PATH, COLOR, WIDTH) "<path d='" PATH "' fill='none' stroke='" COLOR "' stroke-width='" #WIDTH "'/>"
#define SHAPE(PATH, COLOR) "<path d='" PATH "' fill='" COLOR "' stroke='" SLATE "' stroke-width='1.4'/>"
#define DISC(X, Y, R, COLOR) "<circle cx='" #X "' cy='" #Y "' r='" #R "' fill='" COLOR "'/>"
#define RING(X, Y, R, COLOR, WIDTH)                                                                                    \
    "<circle cx='" #X "' cy='" #Y "' r='" #R "' fill='none' stroke='" COLOR "' stroke-width='" #WIDTH "'/>"
#define MOVED(X, Y, SCALE, CONTENT) "<g transform='translate(" #X " " #Y ") scale(" #SCALE ")'>" CONTENT "</g>"

// Things
#define SCREEN "<rect x='1.5' y='2.5' width='21' height='19' rx='2.5' fill='" NAVY "' stroke='" SLATE "'/>"
#define PEAKS "M4 19 6 18 8.5 6 11 18 13 17.5 15.5 11 18 18 20 19"
#define PLOT SCREEN FILL(PEAKS, GOLD)
#define PAGE SHAPE("M5 2.5h9l5 5v14H5z", WHITE)
#define PAGE_PEAKS PAGE FILL("M7 19 8.5 18 10.5 9 12.5 18 14.5 14 16 18 17 19", GOLD)
#define PAGE_TEXT PAGE LINE("M8 10h8M8 13.5h8M8 17h5", BLUE, 1.4)
#define FOLDER                                                                                                         \
    FILL("M2.5 19V5h6l2 2h8v3", GOLD) "<path d='M2.5 19 6 10h16l-3.5 9z' fill='" YELLOW "' stroke='#c98a12'/>"
#define DISK                                                                                                           \
    FILL("M4 4h13l3 3v13H4z", BLUE) FILL("M8 4h8v5H8z", PALE) FILL("M7 12h10v8H7z", WHITE) FILL("M13 5h2v3h-2z", BLUE)
#define PRINTER SHAPE("M7 3.5h10V9H7z", WHITE) FILL("M2.5 9h19v9h-19z", SLATE) SHAPE("M7 14h10v7H7z", WHITE)
#define LENS DISC(10, 10, 7, PALE) RING(10, 10, 7, SLATE, 1.8) LINE("m15.5 15.5 5.5 5.5", SLATE, 3)
#define SMALL_LENS DISC(9, 9, 6.5, PALE) RING(9, 9, 6.5, SLATE, 1.8)
#define GEAR                                                                                                           \
    RING(12, 12, 5.2, SLATE, 4)                                                                                        \
    LINE("M12 3.5v2M12 18.5v2M3.5 12h2M18.5 12h2M6 6l1.4 1.4M16.6 16.6 18 18M6 18l1.4-1.4M16.6 7.4 18 6", SLATE, 3.4)
#define INGOT FILL("M5 8h12l1.5 4h-15z", "#cfdae6") FILL("M3.5 12h15l2.5 8H1z", "#8ea3b8")
#define DATABASE                                                                                                       \
    FILL("M4 5v14c0 4 16 4 16 0V5z", BLUE)                                                                             \
    LINE("M4 10c0 4 16 4 16 0M4 14.5c0 4 16 4 16 0", PALE, 1) "<ellipse cx='12' cy='5' rx='8' ry='3' fill='#a9cbe8'/>"
#define INSTRUMENT FILL("M2 21v-9h20v9z", SLATE) SHAPE("M5 12V9q0-5 5-5h4q5 0 5 5v3z", PALE) DISC(18, 16.5, 1.6, YELLOW)
#define CAMERA FILL("M2 7h5l2-3h6l2 3h5v13H2z", SLATE) DISC(12, 13, 5, WHITE) DISC(12, 13, 3.3, NAVY)
#define CELLS(PATH, COLOR)                                                                                             \
    "<path d='" PATH "' stroke='" COLOR "' stroke-width='3' stroke-dasharray='3 1' stroke-linecap='butt'/>"
#define TABLE                                                                                                          \
    CELLS("M2.5 17V2M6.5 17V6", "#f08c5a")                                                                             \
    CELLS("M10.5 17v-7M14.5 17v-7", GOLD) CELLS("M18.5 17V6M22.5 17V2", BLUE) CELLS("M5 20.5h15", GREEN)
#define RULER FILL("M1.5 16h21v6h-21z", PALE) LINE("M1.5 16h21v6h-21zM6 16v3M10 16v2M14 16v3M18 16v2", SLATE, 1.2)
#define ON_RULER FILL("M2 15 4.5 14 7 2.5 9.5 14H14l2.5-8 2.5 8 3 1z", GOLD) RULER
#define FIT_LINE                                                                                                       \
    LINE("M3 3v18h18", SLATE, 1.6)                                                                                     \
    LINE("M6 18 20 5", BLUE, 1.8) DISC(8, 13.5, 2, GOLD) DISC(14, 13, 2, GOLD) DISC(16.5, 5.5, 2, GOLD)
#define CLOCK DISC(12, 12, 9, WHITE) RING(12, 12, 9, SLATE, 2) LINE("M12 7v5l4 2", BLUE, 2)
#define CURSOR SCREEN LINE("M6 5v14", MINT, 1.5)
#define CLIPBOARD FILL("M4 4h16v18H4z", "#b08455") FILL("M6 6.5h12V20H6z", WHITE) FILL("M8.5 2h7v4h-7z", SLATE)
#define RADIATION                                                                                                      \
    DISC(12, 12, 10, YELLOW)                                                                                           \
    DISC(12, 12, 1.6, NAVY) FILL("M10.5 14.6 8 19h8l-2.5-4.4zM9 12H4l4-7 2.5 4.4zM15 12h5l-4-7-2.5 4.4z", NAVY)

// Signs in the lower right corner
#define SIGN(COLOR, PATH) DISC(18, 18, 5.7, COLOR) LINE(PATH, WHITE, 1.7)
#define ADD SIGN(GREEN, "M18 15v6M15 18h6")
#define REMOVE SIGN(RED, "m15.8 15.8 4.4 4.4m0-4.4-4.4 4.4")
#define CHECK SIGN(GREEN, "m15 18.2 2.2 2.2 3.8-4.4")
#define OUT SIGN(BLUE, "M15 18h6m-2.5-2.5L21 18l-2.5 2.5")
#define DOWN SIGN(BLUE, "M18 15v6m-2.5-2.5L18 21l2.5-2.5")
#define INFO SIGN(BLUE, "M18 17.7V21M18 15v.1")
#define AGAIN SIGN(GREEN, "M20.7 19.3a3 3 0 1 1-.5-3.4M21 14.5v2h-2")
#define SETTINGS SIGN(BLUE, "M15 16.3h6M15 19.7h6M17 15.3v2M19.3 18.7v2")
#define PERCENT SIGN(GREEN, "m20 15.3-4 5.4M15.7 16v.1M20.3 20v.1")
#define SPARK FILL("M18 1l1.4 3.6L23 6l-3.6 1.4L18 11l-1.4-3.6L13 6l3.6-1.4z", "#4dabf7")

#define ACROSS LINE("M9 20.5h13M11.5 18 9 20.5l2.5 2.5M19.5 18l2.5 2.5-2.5 2.5", GOLD, 1.8)
#define UP_AND_DOWN LINE("M20.5 9v13M18 11.5 20.5 9l2.5 2.5M18 19.5l2.5 2.5 2.5-2.5", GOLD, 1.8)
#define PLUS LINE("M9 6v6M6 9h6", NAVY, 1.8)
#define MINUS LINE("M6 9h6", NAVY, 1.8)
#define WINDOW(X, Y, W, H)                                                                                             \
    SHAPE("M" #X " " #Y "h" #W "v" #H "h-" #W "z", WHITE) FILL("M" #X " " #Y "h" #W "v3h-" #W "z", BLUE)
