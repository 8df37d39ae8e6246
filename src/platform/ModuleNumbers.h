#pragma once

// Numbers of texts, dialogs, controls and pictures that are known outside the program are written out in the Ids.h of
// their module, and never change. The compiler counts all others, from where their module begins: a new one is one more
// name among these.

enum class EModule {
    Platform,
    Common,
    Alloys,
    Profile,
    XRayData,
    Results,
    Products,
    Analysis,
    Editor,
    Services,
    Document,
    Periodic,
    Device,
    Acquisition,
    Camera,
    Evaluation,
    View,
    Reports,
    Series,
    Measurement,
    Options,
    Handheld,
    Regression,
    App,
    Commands, // of the main window, by whatever module
};

// Above all that are written out.
constexpr int FirstText(EModule module) {
    return 100'000 + 1'000 * static_cast<int>(module);
}

// Of dialogs and pictures too. The numbers of the help have 16 bits for a control.
constexpr int FirstControl(EModule module) {
    return 60'000 + 200 * static_cast<int>(module);
}
