#include "Bench.h"

#include "support/TestApplication.h"

#include "platform/DialogParts.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/SafeFileDialog.h"

#include <QApplication>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QTimer>

#include <fstream>
#include <vector>

// As many controls as the largest dialogs of the program have.
static constexpr int CONTROLS = 80;

enum { IDD_WITH_COORDINATES = 1, IDD_BY_STRUCTURE };

// Two columns of four groups, with five fields each.
static TDialogPart Structure() {
    using namespace DialogParts;
    Row sides{Column{}, Column{}};
    Form form{};
    for (int id = 1; id < CONTROLS; id += 2) {
        form.parts.push_back(Row{"Value:", Edit{id + IDCANCEL}.Chars(6).Unit("kV")});
        if (form.parts.size() == 5)
            sides.parts[id * 2 / CONTROLS].parts.push_back(Group{"Group", std::exchange(form, Form{})});
    }
    return Column{sides, Buttons{IDOK, IDCANCEL}};
}

static void UseResources() {
    static std::vector<TControlResource> controls;
    static std::vector<TDialogResource> dialogs;
    static const CResourceLibrary library = [] {
        for (int i = 0; i < CONTROLS; i++)
            controls.push_back({i % 2 ? EControl::Edit : EControl::Label, i, "Value:", i % 8 * 45 + 5, i / 8 * 15 + 5,
                                40, i % 2 ? 12 : 8});
        dialogs = {{IDD_WITH_COORDINATES, "Dialog", 370, 160, controls}, {IDD_BY_STRUCTURE, "Dialog", Structure()}};
        CResourceLibrary result;
        result.AddDialogs(dialogs);
        return result;
    }();
    Shared<CTestApplication>(library);
}

static const CBenchRow showDialog("platform: dialog of 80 controls made and drawn", UseResources, [] {
    CDialog dialog(IDD_WITH_COORDINATES);
    Need(dialog.Control(CONTROLS - 1) && !dialog.grab().isNull());
});

static const CBenchRow showStructure("platform: dialog of 40 fields by structure made, shown and drawn", UseResources,
                                     [] {
                                         CDialog dialog(IDD_BY_STRUCTURE);
                                         dialog.show();
                                         Need(dialog.Control(CONTROLS + 1) && !dialog.grab().isNull());
                                     });

static const std::filesystem::path& ManyFiles() {
    static constexpr int FILES = 100'000;
    struct TFolder {
        TFolder() {
            for (int i = 0; i < FILES; i++)
                Need(std::ofstream(folder / (std::to_string(i) + ".wyv")).good());
        }
        const CTemporaryFolder folder;
    };
    return Shared<TFolder>().folder.Path();
}

static const CBenchRow openFile(
    "platform: file dialog opened in a folder of 100,000 files",
    [] {
        UseResources();
        ManyFiles();
    },
    [] {
        CSafeFileDialog dialog(EFileDialog::Open, "wyv", ManyFiles() / "", "Spectra|*.wyv||", nullptr);
        QTimer::singleShot(0, [] {
            auto* shown = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            Need(shown != nullptr);
            QObject::connect(shown->findChild<QFileSystemModel*>(), &QFileSystemModel::directoryLoaded, shown,
                             &QDialog::reject, Qt::QueuedConnection);
        });
        Need(dialog.DoModal() == IDCANCEL);
    });
