#include "Bench.h"

#include "support/TestApplication.h"

#include "platform/ui/Dialog.h"

#include <vector>

// As many controls as the largest dialogs of the program have.
static constexpr int CONTROLS = 80;

static void UseResources() {
    static std::vector<TControlResource> controls;
    static std::vector<TDialogResource> dialogs;
    static const CResourceLibrary library = [] {
        for (int i = 0; i < CONTROLS; i++)
            controls.push_back({i % 2 ? EControl::Edit : EControl::Label, i, "Value:", i % 8 * 45 + 5, i / 8 * 15 + 5,
                                40, i % 2 ? 12 : 8});
        dialogs = {{1, "Dialog", 370, 160, controls}};
        CResourceLibrary result;
        result.AddDialogs(dialogs);
        return result;
    }();
    Shared<CTestApplication>(library);
}

static const CBenchRow showDialog("platform: dialog of 80 controls made and drawn", UseResources, [] {
    CDialog dialog(1);
    Need(dialog.Control(CONTROLS - 1) && !dialog.grab().isNull());
});
