#include "regression/Ids.h"
#include "resources/WyvRes.h"

// A check box, which can be seen on a light and on a dark ground.
#define BOX(colour, fill, tick)                                                                                        \
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="18" height="18">)"                                               \
    R"(<rect x="2.5" y="2.5" width="13" height="13" rx="1.5" fill=")" fill R"(" stroke=")" colour R"("/>)"             \
    R"(<path fill="none" stroke-width="2" stroke=")" colour R"(" d=")" tick R"("/></svg>)"
#define TICK "M5 9L8 12L13 5.5"

static constexpr TPictureResource PICTURES[] = {
    {IDB_TERM_OFF, BOX("#202020", "#ffffff", "")},
    {IDB_TERM_ON, BOX("#202020", "#ffffff", TICK)},
    {IDB_AUTOMATIC_TERM_OFF, BOX("#909090", "none", "")},
    {IDB_AUTOMATIC_TERM_ON, BOX("#909090", "none", TICK)},
    {IDB_SORT_TERMS, R"(<svg xmlns="http://www.w3.org/2000/svg" width="16" height="16">)"
                     R"(<path fill="#3d8fd1" d="M1 2H15V5H1Z M1 7H11V10H1Z M1 12H6V15H1Z"/></svg>)"},
};

const std::span<const TPictureResource> RegressionPictures = PICTURES;
