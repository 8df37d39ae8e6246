#include "AlloysFixture.h"

#include "alloys/CompositionLimits.h"
#include "alloys/CompositionText.h"
#include "alloys/Ids.h"
#include "platform/Files.h"
#include "resources/WyvRes.h"

using namespace AlloysDBSpace;

TEST(CompositionLimits, AreReadAndWrittenAsUsersWriteThem) {
    const CTemporaryFolder folder;
    AlloysDB db;
    MakeDatabase(db, folder / "elements.db");
    const struct {
        const char* text;
        const char* shown; // none: refused
        ELimitFault fault = ELimitFault::None;
    } cases[] = {
        {"Cr: 16 - 18", "Cr: 16 - 18"},
        {"cr16-18", "Cr: 16 - 18"},
        {"Cr\u00A016-18 %", "Cr: 16 - 18"},
        {"C<0.08", "C: < 0.08"},
        {"C < 0,08", "C: < 0.08"},
        {"Cr,5-1,5", "Cr: 0.5 - 1.5"},
        {"Cr 16.0\u201318.0", "Cr: 16 - 18"},
        {"Cr 16,0 % \u2212 18,0 %", "Cr: 16 - 18"},
        {"C \u2264 0.08", "C: < 0.08"},
        {"Fe\u226560", "Fe: > 60"},
        {"Fe>60", "Fe: > 60"},
        {"Ni: 8", "Ni: 8"},
        {"Cu: 0-100", "Cu: < 100"},
        {"Si: 1e-1-2e-1", "Si: 0.1 - 0.2"},
        {"Fe: 120", "Fe: 120"},
        {"Xx: 5", nullptr, ELimitFault::UnknownElement},
        {"16-18", nullptr, ELimitFault::UnknownElement},
        {"Cr: 18 - 16", nullptr, ELimitFault::Maximum},
        {"C: < abc", nullptr, ELimitFault::Maximum},
        {"C: < inf", nullptr, ELimitFault::Maximum},
        {"Cr: - 16", nullptr, ELimitFault::Minimum},
        {"Fe: > -1", nullptr, ELimitFault::Minimum},
        {"Fe: > 460", nullptr, ELimitFault::Minimum},
        // Copied from the columns of a spreadsheet.
        {"Mo\t2\t3", nullptr, ELimitFault::Value},
        {"C 0 0,08", nullptr, ELimitFault::Value},
        {"C 0% 0.08%", nullptr, ELimitFault::Value},
        {"Mo: 2 - 3 4", nullptr, ELimitFault::Maximum},
        {"Ni: abc", nullptr, ELimitFault::Value},
        {"Ni: nan", nullptr, ELimitFault::Value},
        {"Ni:", nullptr, ELimitFault::Value},
        {"Ni", nullptr, ELimitFault::Value},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.text);
        AlloyElement limit;
        EXPECT_EQ(ParseCompositionLimit(db.elements, entry.text, limit), entry.fault);
        if (!entry.shown) {
            EXPECT_EQ(limit.element, nullptr);
            continue;
        }
        EXPECT_EQ(FormatCompositionLimit(limit), entry.shown);
        // The file keeps the form.
        Alloy& alloy = *db.alloys.AddNew();
        alloy.elements = {limit};
        ASSERT_TRUE(db.StoreAlloys());
        AlloysDB again;
        ASSERT_TRUE(again.OpenAndLoad(folder / "elements.db"));
        EXPECT_EQ(FormatCompositionLimit((*std::prev(again.alloys.end()))->elements.at(0)), entry.shown);
    }
}

TEST(CompositionText, RefusesWhatIsNoComposition) {
    SetCurrentResources(WyvRes());
    const struct {
        const char* text;
        std::string result; // the composition written again, or the message
    } cases[] = {
        {"Fe: 70.5 %\r\n\r\ncr : 18", "Fe: 70.5\r\nCr: 18\r\n"},
        {"Fe: 70.5\nCr: 18\n", "Fe: 70.5\r\nCr: 18\r\n"},
        {"Fe:100\r\nCr:0", "Fe: 100\r\nCr: 0\r\n"},
        {"Fe: 70.55555", "Fe: 70.556\r\n"},
        {"", ""},
        {"Fe 70.5", LoadText(IDS_COMPOSITION_BAD_LINE)},
        {"Xx: 5", "There is no element \"Xx\"."},
        {"Fe: 101", "\"101\" is no concentration. Please enter a number from 0 to 100, like 70.5."},
        {"Fe: -1", "\"-1\" is no concentration. Please enter a number from 0 to 100, like 70.5."},
        {"Fe: nan", "\"nan\" is no concentration. Please enter a number from 0 to 100, like 70.5."},
        {"Fe: 1\r\nCr: 2\r\nfe: 3", "Fe is given twice."},
    };
    for (const auto& entry : cases) {
        const auto composition = ParseCompositionText(entry.text);
        EXPECT_EQ(composition ? FormatCompositionText(*composition) : composition.Error().text, entry.result)
            << entry.text;
    }
    EXPECT_EQ(FormatCompositionText({{0, 0.5, 0}}), "??: 50\r\n");
}

TEST(CompositionText, TravelsInFiles) {
    const CTemporaryFolder folder;
    const auto path = folder / "steel.txt";
    ASSERT_TRUE(SaveCompositionFile(path, {{26, 0.7, 0}, {24, 0.18, 0}}));
    const auto loaded = LoadCompositionFile(path);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(*loaded, (std::vector<TElementValuePair>{{26, 0.7, 0}, {24, 0.18, 0}}));

    std::filesystem::create_directory(folder / "folder");
    EXPECT_FALSE(SaveCompositionFile(folder / "folder", {{26, 1, 0}}));
    EXPECT_FALSE(SaveCompositionFile(folder / "missing/steel.txt", {{26, 1, 0}}));
    EXPECT_FALSE(LoadCompositionFile(folder / "missing.txt"));
}
