#include "editor-resources/KezRes.h"

const CResourceLibrary& KezGetResourceInstance() {
    static const CResourceLibrary library = [] {
        CResourceLibrary result;
        result.AddTexts(Kez::Texts);
        result.AddDialogs(Kez::Dialogs);
        result.AddCommands(Kez::Commands);
        result.AddMenus(Kez::Menus);
        result.AddAccelerators(Kez::Accelerators);
        result.AddToolbars(Kez::Toolbars);
        result.AddPictures(Kez::Pictures);
        result.AddHelpTopics(Kez::HelpTopics);
        result.AddPopups(Kez::Popups);
        return result;
    }();
    return library;
}
