#include "editor-resources/KezRes.h"
#include "editor/ui/KezApp.h"
#include "platform/ui/Application.h"
#include "platform/ui/EndRequests.h"
#include "platform/ui/QtText.h"

#include <QApplication>
#include <QDir>

#include <clocale>

// Some callers put quotes around it.
static std::filesystem::path PathOf(std::string_view argument) {
    if (argument.size() > 2 && argument.starts_with('"') && argument.ends_with('"'))
        argument = argument.substr(1, argument.size() - 2);
    return QDir::current().absoluteFilePath(QtText(argument)).toStdString();
}

// Kez [DATABASE]
int main(int argc, char** argv) {
    PreferX11();
    const QApplication qt(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // Qt has taken the user's
    CApplication application(KezGetResourceInstance(), CSettings(Kez::SettingsRoot()));
    const CEndRequests endRequests;
    Kez::CKezApp kez(argc > 1 ? PathOf(argv[1]) : std::filesystem::path());
    QObject::connect(&endRequests, &CEndRequests::EndRequested, &kez.MainFrame(), [&kez] {
        QApplication::exit(); // first: from now on no message or dialog waits for an answer
        kez.KeepUnsavedChanges();
    });
    kez.MainFrame().show();
    return QApplication::exec();
}
