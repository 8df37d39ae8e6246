#include "resources/WyvRes.h"

#include "common/Ids.h"

// A spectrum in grey, for every colour of dialog.
static constexpr std::string_view LOGO =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="160" height="24">)"
    R"(<path fill="none" stroke="#7f7f7f" stroke-opacity="0.7" stroke-width="1.2" stroke-linejoin="round" d=")"
    "M0 22.9 L7 22.5 L9 21.6 L13 18 L14 17.7 L15 18 L16 18.7 L19 21.4 L21 22.3 L29 22.3 L30 21.6 L31 19.1 "
    "L32 13.7 L33 6.7 L34 3.2 L35 6.3 L36 12.3 L37 15.9 L38 16.3 L39 16 L40 17.1 L42 20.8 L43 21.7 L45 22 "
    "L56 21.6 L57 21.3 L58 20.4 L59 18.4 L61 12 L62 10.5 L63 11.8 L64 14.6 L65 17 L66 17.8 L68 17.4 L69 "
    "17.9 L71 20.1 L72 20.9 L74 21.4 L89 21.4 L90 21.1 L91 20 L92 17.6 L93 13.3 L94 7.8 L95 2.7 L96 0.7 "
    "L97 2.7 L98 7.6 L99 12.8 L100 16 L101 16.9 L102 15.9 L103 14.5 L104 13.9 L105 14.7 L107 18.6 L108 "
    "20.3 L109 21.3 L110 21.9 L119 22.3 L121 21.6 L122 20.8 L125 17 L126 16.6 L127 17 L128 18.2 L129 19.7 "
    "L131 21.8 L133 22.1 L134 21.8 L137 20 L138 19.8 L139 20 L143 22.4 L160 23"
    R"("/></svg>)";

// The program: a spectrum on a screen.
static constexpr std::string_view PROGRAM =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32">)"
    R"(<rect x="1" y="3" width="30" height="26" rx="4" fill="#1d3b53"/>)"
    R"(<path d="M5 25 L9 24 L11 13 L13 24 L16 23 L18.5 7 L21 23 L23 24 L24.5 18 L26 24 L27 25 Z" fill="#ffc857"/></svg>)";

static constexpr TPictureResource PICTURES[] = {
    {IDB_PROGRAM, PROGRAM},
    {IDB_DIALOG_LOGO, LOGO},
    {IDB_REGRESSION_LOGO, LOGO},
};

const std::span<const TPictureResource> CommonPictures = PICTURES;
