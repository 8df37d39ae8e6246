#pragma once

// While it lives, the program does the same every time, so that the random choices of a seed lead to the same steps:
// its threads run one at a time, and nothing depends on how fast. It must be made before the program's threads, and
// outlive them. Programs that are started meanwhile run in real time, and so does all on a real display, which answers
// when it likes.
//
// - Time stands still while the event loop has something to do. When it would sleep until the next timer, that time has
//   passed at once.
// - The program's other threads are stepped with the event loop: before it sleeps, each of them runs until it waits.
class CSteppedThreads {
  public:
    CSteppedThreads();
    ~CSteppedThreads();
};
