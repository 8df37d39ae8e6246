#include "profile/ui/HardwareProfileDialog.h"

#include "profile/DefaultInstrument.h"
#include "profile/Ids.h"
#include "resources/WyvRes.h"
#include "support/TestApplication.h"
#include "support/Windows.h"

TEST(HardwareProfileDialog, ShowsTheMakerMoreThanTheUser) {
    const CTestApplication application(WyvRes());
    const THardwareProfile profile = MakeDefaultInstrument();
    CHardwareProfileDialog user(nullptr, profile, false);
    CHardwareProfileDialog maker(nullptr, profile, true);
    for (CHardwareProfileDialog* dialog : {&user, &maker}) {
        SavePicture(*dialog, dialog == &user ? "instrument-summary" : "instrument-description");
        EXPECT_NE(dialog->GetText(IDC_INSTRUMENT_TEXT).find(profile.serial), std::string::npos);
    }
    EXPECT_EQ(user.GetText(IDC_INSTRUMENT_TEXT).find("Collimators"), std::string::npos);
    EXPECT_NE(maker.GetText(IDC_INSTRUMENT_TEXT).find("Collimators"), std::string::npos);
}
