#pragma once

// What the editor's pictures are made of.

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
