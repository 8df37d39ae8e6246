#include "profile/ui/HardwareProfileDialog.h"

#include "profile/DefaultInstrument.h"
#include "resources/WyvRes.h"
#include "support/TestApplication.h"

TEST(HardwareProfileDialog, ShowsTheMakerMoreThanTheUser) {
    const CTestApplication application(WyvRes());
    const THardwareProfile profile = MakeDefaultInstrument();
    CHardwareProfileDialog user(nullptr, profile, false);
    CHardwareProfileDialog maker(nullptr, profile, true);
    for (CHardwareProfileDialog* dialog : {&user, &maker}) {
        dialog->show();
        EXPECT_NE(dialog->GetText(1304).find(profile.serial), std::string::npos);
    }
    EXPECT_EQ(user.GetText(1304).find("Collimators"), std::string::npos);
    EXPECT_NE(maker.GetText(1304).find("Collimators"), std::string::npos);
}
