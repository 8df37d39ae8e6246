#include "editor-resources/KezRes.h"
#include "platform/ui/Application.h"
#include "platform/ui/Dialog.h"
#include "resources/WyvRes.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QDir>
#include <QLabel>

#include <cstdio>
#include <cstring>

static constexpr struct {
    const char* name;
    const CResourceLibrary& (*library)();
} LIBRARIES[] = {
    {"WyvRes", WyvRes},
    {"KezRes", KezGetResourceInstance},
};

static const CResourceLibrary* FindLibrary(const QString& name) {
    for (const auto& row : LIBRARIES)
        if (name.compare(QLatin1String(row.name), Qt::CaseInsensitive) == 0)
            return &row.library();
    return nullptr;
}

static void List(const CResourceLibrary& library) {
    for (const auto& [id, dialog] : library.Dialogs())
        std::printf("%6d  %s\n", id, dialog->caption);
}

// Controls that only the program has are shown by their number.
static void ShowPlace(CDialog& dialog, const TControlResource& control) {
    if (control.kind != EControl::Place)
        return;
    auto* place = dialog.Place(control.id, new QLabel(QString::number(control.id)));
    place->setFrameShape(QFrame::Box);
    place->setAlignment(Qt::AlignCenter);
}

static void ShowPlaces(CDialog& dialog, const TDialogPart& part) {
    ShowPlace(dialog, part.control);
    for (const TDialogPart& inner : part.parts)
        ShowPlaces(dialog, inner);
}

static bool Save(CDialog& dialog, const QDir& folder) {
    const QString path = folder.filePath(QString::number(dialog.Id()) + QStringLiteral(".png"));
    dialog.setAttribute(Qt::WA_DontShowOnScreen);
    dialog.show();
    const bool saved = dialog.grab().save(path);
    std::printf("%s%s\n", saved ? "" : "cannot write ", qPrintable(path));
    return saved;
}

static bool HasScreen() {
    return qEnvironmentVariableIsSet("DISPLAY") || qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
}

// Qt reads both from the environment when the application object is made.
static void PrepareScreen(int argc, char** argv) {
    if (!HasScreen())
        qputenv("QT_QPA_PLATFORM", "offscreen");
    for (int i = 1; i < argc; ++i)
        if (std::strncmp(argv[i], "--scale=", 8) == 0)
            qputenv("QT_SCALE_FACTOR", argv[i] + 8);
}

int main(int argc, char** argv) {
    PrepareScreen(argc, argv);
    const QApplication qt(argc, argv);
    QCommandLineParser line;
    line.setApplicationDescription(QStringLiteral(
        "Shows dialogs of a resource library by number, or writes their pictures. Without numbers it lists them."));
    const QCommandLineOption library(QStringLiteral("library"), QStringLiteral("The resource library."),
                                     QStringLiteral("name"), QLatin1String(LIBRARIES[0].name));
    const QCommandLineOption scale(QStringLiteral("scale"), QStringLiteral("--scale=2 shows them at 200 %."),
                                   QStringLiteral("factor"));
    const QCommandLineOption png(QStringLiteral("png"), QStringLiteral("Writes NUMBER.png there; no screen is needed."),
                                 QStringLiteral("folder"));
    line.addOptions({library, scale, png});
    line.addPositionalArgument(QStringLiteral("numbers"), QStringLiteral("The dialogs, or \"all\"."),
                               QStringLiteral("[numbers...]"));
    line.addHelpOption();
    line.process(qt);

    const CResourceLibrary* resources = FindLibrary(line.value(library));
    if (!resources) {
        std::fprintf(stderr, "There is no library %s.\n", qPrintable(line.value(library)));
        return 1;
    }
    if (line.positionalArguments().isEmpty()) {
        List(*resources);
        return 0;
    }
    if (!line.isSet(png) && !HasScreen()) {
        std::fprintf(stderr, "There is no screen: --png=FOLDER writes pictures.\n");
        return 1;
    }

    CApplication application(*resources, CSettings());
    QList<int> numbers;
    for (const QString& argument : line.positionalArguments())
        numbers.append(argument.toInt());
    if (line.positionalArguments().first() == QStringLiteral("all")) {
        numbers.clear();
        for (const auto& [id, dialog] : resources->Dialogs())
            numbers.append(id);
    }
    bool good = true;
    for (const int number : numbers) {
        if (!resources->Dialog(number)) {
            std::fprintf(stderr, "There is no dialog %d.\n", number);
            good = false;
            continue;
        }
        CDialog dialog(number);
        ShowPlaces(dialog, resources->Dialog(number)->content);
        for (const TControlResource& control : resources->Dialog(number)->controls)
            ShowPlace(dialog, control);
        if (line.isSet(png))
            good &= Save(dialog, QDir(line.value(png)));
        else
            dialog.DoModal();
    }
    return good ? 0 : 1;
}
