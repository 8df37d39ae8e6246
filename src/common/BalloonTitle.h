#pragma once

// What TMessageText::title may be in a balloon, beside 0 for none and the number of a text.
enum EBalloonTitle {
    BALLOON_TITLE_BY_ICON = -1,    // "Error" and the like
    BALLOON_TITLE_FIRST_LINE = -2, // of the text itself
};
