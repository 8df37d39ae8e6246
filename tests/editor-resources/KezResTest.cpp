#include "editor-resources/KezRes.h"

#include "support/DialogChecks.h"
#include "support/HelpChecks.h"

#include "platform/Commands.h"

static constexpr const char* HELP = WYV_SOURCE_DIR "/src/editor-resources/help";

TEST(KezRes, DialogsAreSound) {
    ExpectSoundDialogs(KezGetResourceInstance());
}

TEST(KezRes, ThePaneTakesNoAccessKeyOfTheMenuBar) {
    ExpectOwnAccessKeys(KezGetResourceInstance(), {Kez::NORMAL_MODE, Kez::EXTENDED_MODE}, {Kez::IDD_ALLOY});
}

TEST(KezRes, HasTheTextsThatWindowsAskFor) {
    for (const TTextResource& text : PlatformTexts)
        EXPECT_FALSE(KezGetResourceInstance().Text(text.id).empty()) << text.id;
}

TEST(KezRes, HelpHasItsPages) {
    ExpectSoundHelp(KezGetResourceInstance(), HELP);
}

TEST(KezRes, HelpKnowsTheMenus) {
    ExpectHelpKnowsMenus(KezGetResourceInstance(), HELP, {Kez::NORMAL_MODE, Kez::EXTENDED_MODE},
                         {ID_FILE_RECENT_FIRST});
}

TEST(KezRes, ControlsHaveTheirPopups) {
    const CResourceLibrary& library = KezGetResourceInstance();
    for (const auto& [id, dialog] : library.Dialogs())
        for (const TControlResource& control : dialog->controls) {
            const bool needsNone = control.kind == EControl::Label || control.kind == EControl::GroupBox ||
                                   control.id == IDHELP || (id == Kez::IDD_DB_PROPERTIES && control.id == IDOK);
            const uint32_t popup = control.help ? control.help : ControlPopup(id, control.id);
            EXPECT_TRUE(needsNone || !library.Popup(popup).empty()) << "dialog " << id << ", control " << control.id;
        }
}
