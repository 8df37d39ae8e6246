#include "results/UserFields.h"

#include "platform/Files.h"
#include "platform/Text.h"
#include "resources/WyvRes.h"
#include "results/Ids.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

static TUserFields ThreeFields() {
    return {.hideComment = true,
            .fields = {{.name = "A"},
                       {.name = "Masse µ",
                        .type = EUserFieldType::Real,
                        .mandatory = true,
                        .fixedValues = {"a", "", "b"},
                        .fixedValuesOnly = true,
                        .keepRecentValues = false},
                       {.name = "Batch", .type = EUserFieldType::Integer, .recentValues = {"7", "=8"}}}};
}

TEST(UserFields, StoredWithTheProduct) {
    const TUserFields fields = ThreeFields();
    CPropertyStore store;
    SaveUserFieldsToProfile(fields, store);
    EXPECT_EQ(LoadUserFieldsFromProfile(store), fields);

    // A smaller set leaves nothing of the larger one.
    SaveUserFieldsToProfile({}, store);
    EXPECT_TRUE(store.IsEmpty());
    EXPECT_EQ(LoadUserFieldsFromProfile(store), TUserFields());
}

TEST(UserFields, ReadsWhatOthersStored) {
    CPropertyStore store;
    const auto set = [&](const char* section, const char* key, const char* text) {
        store.SetString(section, key, text);
    };
    set("UserFields", "HideSampleName", "TRUE");
    set("UserFields\\Field1", "Name", "One");
    set("UserFields\\Field1", "Type", "real");
    set("UserFields\\Field1", "FixedValues", "a¶b");
    set("UserFields\\Field2", "Type", "Real");
    set("UserFields\\Field3", "Name", "Three");
    set("UserFields\\Field3", "Type", "Colour");
    const TUserFields three = {
        .hideSampleName = true,
        .fields = {{.name = "One", .type = EUserFieldType::Real, .fixedValues = {"a", "b"}}, {.name = "Three"}}};
    const std::pair<const char*, TUserFields> cases[] = {
        {"3", three}, {"2000000000", three}, {"0", {true}}, {"-1", {true}}, {"three", {true}}};
    for (const auto& [count, expected] : cases) {
        set("UserFields", "NumberOfFields", count);
        EXPECT_EQ(LoadUserFieldsFromProfile(store), expected) << count;
    }
}

TEST(UserFields, File) {
    const CTemporaryFolder folder;
    const auto path = folder / "fields";
    ASSERT_TRUE(ExportUserFieldsFile(ThreeFields(), path));
    EXPECT_EQ(*ReadWholeFile(path), "\xFF\xFE" + Utf16LeBytes("[UserFields]\r\n"
                                                              "HideComment=true\r\n"
                                                              "NumberOfFields=3\r\n"
                                                              "\r\n"
                                                              "[UserFields\\Field1]\r\n"
                                                              "Name=A\r\n"
                                                              "\r\n"
                                                              "[UserFields\\Field2]\r\n"
                                                              "Name=Masse µ\r\n"
                                                              "Type=Real\r\n"
                                                              "Mandatory=true\r\n"
                                                              "FixedValues=a||b\r\n"
                                                              "FixedValuesOnly=true\r\n"
                                                              "KeepRecentValues=false\r\n"
                                                              "\r\n"
                                                              "[UserFields\\Field3]\r\n"
                                                              "Name=Batch\r\n"
                                                              "Type=Integer\r\n"
                                                              "Temp.RecentValues=7|=8\r\n"));
    TResult<TUserFields> read = ImportUserFieldsFile(path);
    ASSERT_TRUE(read);
    EXPECT_EQ(*read, ThreeFields());

    ASSERT_TRUE(ExportUserFieldsFile({}, path));
    EXPECT_EQ(*ReadWholeFile(path), "\xFF\xFE" + Utf16LeBytes("[UserFields]\r\n"));

    ASSERT_TRUE(ExportUserFieldsFile({.fields = {{.name = std::string(130, 'n')}}}, path));
    EXPECT_EQ(ImportUserFieldsFile(path)->fields[0].name, std::string(USER_FIELD_NAME_LIMIT, 'n'));
}

TEST(UserFields, FileErrorsNameTheFileAndTheReason) {
    SetCurrentResources(WyvRes());
    const CTemporaryFolder folder;
    const std::string missing = folder / "missing" / "fields";
    const TError error = ImportUserFieldsFile(missing).Error();
    EXPECT_NE(error.text.find(missing), std::string::npos);
    EXPECT_NE(error.text.find(FormatSystemError(error.code)), std::string::npos);
    EXPECT_NE(ExportUserFieldsFile({}, missing).Error().text.find(missing), std::string::npos);
}

TEST(UserFields, OnlyAFileWithTheirSectionIsImported) {
    SetCurrentResources(WyvRes());
    const CTemporaryFolder folder;
    const std::string path = folder / "fields";
    ASSERT_TRUE(ReplaceWholeFile(path, "[UserFields]\nNumberOfFields=1\n\n[UserFields\\Field1]\nName=Prüfer\n"));
    const TResult<TUserFields> fields = ImportUserFieldsFile(path);
    ASSERT_TRUE(fields);
    EXPECT_EQ(*fields, (TUserFields{.fields = {{.name = "Prüfer"}}}));

    for (const char* content : {"", "[Other]\nNote=[UserFields]\n", "\x89PNG\r\n"}) {
        ASSERT_TRUE(ReplaceWholeFile(path, content));
        const TResult<TUserFields> refused = ImportUserFieldsFile(path);
        ASSERT_FALSE(refused) << content;
        EXPECT_EQ(refused.Error().text,
                  SafeFormat(LoadText(IDS_USER_FIELDS_NOT_READ), path, FormatSystemError(ERROR_DAMAGED)));
    }
}

TEST(UserFields, Names) {
    const TUserFields fields = {.fields = {{.name = "Field 1"}, {.name = "Field 2"}, {.name = "Field 1"}}};
    EXPECT_EQ(MakeUniqueUserFieldName(fields, "Field ", 1), "Field 3");
    EXPECT_FALSE(IsUserFieldNameUnique(fields, "Field 1", 0));
    EXPECT_TRUE(IsUserFieldNameUnique(fields, "Field 2", 1));
    EXPECT_TRUE(IsUserFieldNameUnique(fields, "field 1", 0));
}

TEST(UserFieldValues, Validation) {
    const struct {
        EUserFieldType type;
        bool mandatory;
        const char* value;
        std::optional<int> message;
    } cases[] = {
        {EUserFieldType::Text, false, "12.5 x", {}},
        {EUserFieldType::Text, true, "", IDS_USER_FIELD_NEEDS_VALUE},
        {EUserFieldType::Integer, false, "12.5", IDS_USER_FIELD_NEEDS_INTEGER},
        {EUserFieldType::Integer, false, "-12", {}},
        {EUserFieldType::Real, false, "", {}},
        {EUserFieldType::Real, false, "12.5", {}},
        {EUserFieldType::Real, false, "12,5", IDS_USER_FIELD_NEEDS_NUMBER},
        {EUserFieldType::Real, false, "nan", IDS_USER_FIELD_NEEDS_NUMBER},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ValidateUserFieldValue({.type = c.type, .mandatory = c.mandatory}, c.value), c.message) << c.value;
}

TEST(UserFieldValues, AsText) {
    const TUserFieldValues values = {{"a", "1"}, {"b", ""}};
    EXPECT_EQ(FormatUserFieldsText(values, true, ": ", ", ", false), "a: 1, b: ");
    EXPECT_EQ(FormatUserFieldsText(values, true, ": ", ", ", true), "a: 1, b: , ");
    EXPECT_EQ(FormatUserFieldsText(values, false, ": ", ", ", false), "a: 1, ");

    TUserFieldValues parsed;
    EXPECT_EQ(ParseUserFieldsText("a:1\r\n\r\nb : 2:3", ":", "\r\n", true, parsed), std::nullopt);
    EXPECT_EQ(parsed, (TUserFieldValues{{"a", "1"}, {"b", "2:3"}}));
    EXPECT_EQ(ParseUserFieldsText("a:1\r\nxyz\r\nb:2", ":", "\r\n", true, parsed), (TTextRange{5, 8}));
    EXPECT_EQ(parsed.size(), 2u);
    EXPECT_EQ(ParseUserFieldsText(" a : 1 ", ":", "\r\n", false, parsed), std::nullopt);
    EXPECT_EQ(parsed, (TUserFieldValues{{" a ", " 1 "}}));
    EXPECT_EQ(ParseUserFieldsText("", ":", "\r\n", true, parsed), std::nullopt);
    EXPECT_TRUE(parsed.empty());

    SetUserFieldValue(parsed, "x", "1");
    SetUserFieldValue(parsed, "x", "2");
    EXPECT_EQ(parsed, (TUserFieldValues{{"x", "2"}}));
    EXPECT_EQ(GetUserFieldValue(parsed, "X"), "");
}
