#pragma once

#include "platform/Questions.h"

// How code without windows tells the user what needs no answer. The main window implements it, and tests. The first
// pane of the status line is CQuestions::ShowStatus.
class CNotices {
  public:
    virtual ~CNotices() = default;

    // A balloon at the button or control of a command in the main window's bars. An empty message takes back what was
    // said there: it no longer holds.
    virtual void ShowBalloon(int command, const TMessageText& message) = 0;
    // What the instrument or the program is doing, in the status line; empty: nothing.
    virtual void ShowActivity(std::string_view text) = 0;
    // Which instrument is connected, in the status line.
    virtual void ShowInstrument(std::string_view caption) = 0;
};
