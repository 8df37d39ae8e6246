#include "editor-resources/KezRes.h"
#include "editor/ui/KezApp.h"
#include "platform/ui/Application.h"

#include <QApplication>

#include <clocale>

// Kez [DATABASE]
int main(int argc, char** argv) {
    const QApplication qt(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // Qt has taken the user's
    CApplication application(KezGetResourceInstance(), CSettings(Kez::SettingsRoot()));
    Kez::CKezApp kez;
    kez.MainFrame().show();

    std::string path = argc > 1 ? argv[1] : "";
    std::erase(path, '"'); // some callers quote it
    if (!path.empty())
        QMetaObject::invokeMethod(
            &kez.MainFrame(), [&] { kez.Documents().OpenDocument(std::filesystem::absolute(path)); },
            Qt::QueuedConnection);
    return QApplication::exec();
}
