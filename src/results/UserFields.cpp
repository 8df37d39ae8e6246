#include "results/UserFields.h"

#include "common/FindBy.h"
#include "common/Numbers.h"
#include "common/TextFiles.h"
#include "common/TextLists.h"
#include "common/TextSearch.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "results/DamagedNames.h"
#include "results/Ids.h"

#include <algorithm>

static constexpr const char* TYPE_NAMES[] = {"Text", "Integer", "Real"};

const char* UserFieldTypeName(EUserFieldType type) {
    return TYPE_NAMES[static_cast<int>(type) - 1];
}

std::optional<EUserFieldType> ParseUserFieldType(std::string_view text) {
    for (const EUserFieldType type : {EUserFieldType::Text, EUserFieldType::Integer, EUserFieldType::Real})
        if (EqualNoCase(text, UserFieldTypeName(type)))
            return type;
    return std::nullopt;
}

bool IsNumericUserFieldType(EUserFieldType type) {
    return type != EUserFieldType::Text;
}

const TUserField* FindUserField(const TUserFields& fields, std::string_view name) {
    return FindBy(fields.fields, &TUserField::name, name);
}

bool IsUserFieldNameUnique(const TUserFields& fields, std::string_view name, size_t exceptIndex) {
    for (size_t i = 0; i < fields.fields.size(); i++)
        if (i != exceptIndex && fields.fields[i].name == name)
            return false;
    return true;
}

std::string MakeUniqueUserFieldName(const TUserFields& fields, std::string_view base, int firstNumber) {
    for (int number = firstNumber;; number++) {
        const std::string name = std::string(base) + std::to_string(number);
        if (!FindUserField(fields, name))
            return name;
    }
}

static constexpr const char* SECTION = "UserFields";

static std::string FieldSection(int number) {
    return SafeFormat("%s\\Field%d", SECTION, number);
}

std::vector<TStoredUserFieldValue> StoredUserFields(const TUserFields& fields) {
    std::vector<TStoredUserFieldValue> values;
    std::string section = SECTION;
    const auto add = [&](const char* key, bool isNeeded, const std::string& value) {
        if (isNeeded)
            values.push_back({section, key, value});
    };
    add("HideSampleName", fields.hideSampleName, BoolToText(true));
    add("HideComment", fields.hideComment, BoolToText(true));
    add("NumberOfFields", !fields.fields.empty(), std::to_string(fields.fields.size()));
    int number = 0;
    for (const TUserField& field : fields.fields) {
        section = FieldSection(++number);
        add("Name", true, field.name);
        add("Type", field.type != EUserFieldType::Text, UserFieldTypeName(field.type));
        add("Mandatory", field.mandatory, BoolToText(true));
        add("FixedValues", !field.fixedValues.empty(), JoinStringList(field.fixedValues, '|'));
        add("FixedValuesOnly", !field.fixedValues.empty() && field.fixedValuesOnly, BoolToText(true));
        add("KeepRecentValues", !field.keepRecentValues, BoolToText(false));
        add("Temp.RecentValues", !field.recentValues.empty(), JoinStringList(field.recentValues, '|'));
    }
    return values;
}

std::vector<std::string> SplitUserFieldList(std::string text) {
    static constexpr std::string_view PILCROW = "¶";
    for (size_t position = 0; (position = text.find(PILCROW, position)) != std::string::npos;)
        text.replace(position, PILCROW.size(), "|");
    return SplitStringList(text, "|");
}

TUserField ReadUserField(const std::function<std::string(const char* key)>& get) {
    return {.name = get("Name"),
            .type = ParseUserFieldType(get("Type")).value_or(EUserFieldType::Text),
            .mandatory = ParseBoolText(get("Mandatory")).value_or(false),
            .fixedValues = SplitUserFieldList(get("FixedValues")),
            .fixedValuesOnly = ParseBoolText(get("FixedValuesOnly")).value_or(false),
            .keepRecentValues = ParseBoolText(get("KeepRecentValues")).value_or(true),
            .recentValues = SplitUserFieldList(get("Temp.RecentValues"))};
}

// `get` gives the text under a section and a key, or an empty one.
template<class TGet>
static TUserFields ReadUserFields(TGet get) {
    static constexpr int MOST_FIELDS = 1000; // a damaged count must not keep the program busy
    TUserFields fields;
    fields.hideSampleName = ParseBoolText(get(SECTION, "HideSampleName")).value_or(false);
    fields.hideComment = ParseBoolText(get(SECTION, "HideComment")).value_or(false);
    const int count = std::min(ParseInt(get(SECTION, "NumberOfFields")).value_or(0), MOST_FIELDS);
    for (int number = 1; number <= count; number++) {
        TUserField field = ReadUserField([&](const char* key) { return get(FieldSection(number), key); });
        field.name = MarkDamagedName(field.name, [&](const std::string& name) { return !FindUserField(fields, name); });
        if (!field.name.empty())
            fields.fields.push_back(std::move(field));
    }
    return fields;
}

void SaveUserFieldsToProfile(const TUserFields& fields, CPropertyStore& store) {
    store.DeleteSection(SECTION);
    for (const TStoredUserFieldValue& value : StoredUserFields(fields))
        store.SetString(value.section, value.key, value.value);
}

TUserFields LoadUserFieldsFromProfile(const CPropertyStore& store) {
    return ReadUserFields([&](std::string_view section, const char* key) { return store.GetString(section, key); });
}

static TError FileError(int text, const std::filesystem::path& path, const TError& reason) {
    return {reason.code, SafeFormat(LoadText(text), path.string(), reason.text)};
}

TStatus ExportUserFieldsFile(const TUserFields& fields, const std::filesystem::path& path) {
    std::string text = "[" + std::string(SECTION) + "]\r\n";
    std::string section = SECTION;
    for (const TStoredUserFieldValue& value : StoredUserFields(fields)) {
        if (value.section != section)
            text += "\r\n[" + value.section + "]\r\n";
        section = value.section;
        text += value.key + ("=" + value.value) + "\r\n";
    }
    const TStatus status = WriteUtf16LeFile(path, text);
    return status ? status : FileError(IDS_USER_FIELDS_NOT_WRITTEN, path, status.Error());
}

TResult<TUserFields> ImportUserFieldsFile(const std::filesystem::path& path) {
    CUtf16LeFileIn file;
    if (const TStatus status = file.Open(path); !status)
        return FileError(IDS_USER_FIELDS_NOT_READ, path, status.Error());
    const std::string header = "[" + std::string(SECTION) + "]";
    if (FindNoCase("\n" + file.Text(), "\n" + header) == std::string::npos)
        return FileError(IDS_USER_FIELDS_NOT_READ, path, DamagedError());
    TUserFields fields = ReadUserFields(
        [&](std::string_view section, const char* key) { return GetIniValue(file.Text(), section, key).value_or(""); });
    for (TUserField& field : fields.fields)
        field.name = CutText(field.name, USER_FIELD_NAME_LIMIT);
    return fields;
}
