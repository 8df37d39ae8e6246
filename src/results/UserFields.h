#pragma once

#include "common/PropertyStore.h"
#include "platform/Result.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The fields that a product adds to the name and the comment of a sample, and the values that an operator gave them.

enum class EUserFieldType { Text = 1, Integer, Real };
const char* UserFieldTypeName(EUserFieldType type);
std::optional<EUserFieldType> ParseUserFieldType(std::string_view text);
bool IsNumericUserFieldType(EUserFieldType type);

// Characters in a field's name; input takes no more. Longer names would not fit into a line of other readers.
constexpr size_t USER_FIELD_NAME_LIMIT = 122;

struct TUserField {
    std::string name; // unique in its set with regard to case; without ":"
    EUserFieldType type = EUserFieldType::Text;
    bool mandatory = false;
    std::vector<std::string> fixedValues; // for choice; without "|"
    bool fixedValuesOnly = false;
    bool keepRecentValues = true;
    std::vector<std::string> recentValues; // the latest first
    bool operator==(const TUserField&) const = default;
};

struct TUserFields {
    bool hideSampleName = false;
    bool hideComment = false;
    std::vector<TUserField> fields; // as they are shown
    bool operator==(const TUserFields&) const = default;
};

// Null when there is none.
const TUserField* FindUserField(const TUserFields& fields, std::string_view name);
// Whether no other field than the one at this index bears the name.
bool IsUserFieldNameUnique(const TUserFields& fields, std::string_view name, size_t exceptIndex);
// The base with the first number from `firstNumber` on that makes a new name.
std::string MakeUniqueUserFieldName(const TUserFields& fields, std::string_view base, int firstNumber);

// Stored lists of values or names have "|" between their items, older ones a pilcrow.
std::vector<std::string> SplitUserFieldList(std::string text);

// All stored forms hold the same values under the same keys, in sections named "UserFields" and "UserFields\\Field1" to
// the last. What has its default is not stored.
struct TStoredUserFieldValue {
    std::string section;
    const char* key;
    std::string value;
};
std::vector<TStoredUserFieldValue> StoredUserFields(const TUserFields& fields);
// `get` gives the text under a key of the field's section, or an empty one.
TUserField ReadUserField(const std::function<std::string(const char* key)>& get);

// In the settings of a product. Reading never fails: what is missing or makes no sense takes its default.
void SaveUserFieldsToProfile(const TUserFields& fields, CPropertyStore& store);
TUserFields LoadUserFieldsFromProfile(const CPropertyStore& store);

// In a text file of their own. A file without the section "[UserFields]" is refused.
TStatus ExportUserFieldsFile(const TUserFields& fields, const std::filesystem::path& path);
TResult<TUserFields> ImportUserFieldsFile(const std::filesystem::path& path);

struct TUserFieldValue {
    std::string name;
    std::string value;
    bool operator==(const TUserFieldValue&) const = default;
};

// In any order; of several values of one name the first counts.
using TUserFieldValues = std::vector<TUserFieldValue>;

// Empty when there is none.
std::string GetUserFieldValue(const TUserFieldValues& values, std::string_view name);
void SetUserFieldValue(TUserFieldValues& values, std::string_view name, std::string_view value);

// The number of the text that says why a field does not take the value; none when it does.
std::optional<int> ValidateUserFieldValue(const TUserField& field, std::string_view value);

// "name: value, name: value" with separators of the caller's choice.
std::string FormatUserFieldsText(const TUserFieldValues& values, bool includeEmpty, std::string_view nameSeparator,
                                 std::string_view itemTerminator, bool terminateLast);

struct TTextRange {
    size_t start = 0;
    size_t end = 0;
    bool operator==(const TTextRange&) const = default;
};
// Reads such a text; `trim` takes blanks off names and values. Gives the first piece without a separator, in bytes of
// the text, and leaves the values alone; none when all could be read.
std::optional<TTextRange> ParseUserFieldsText(std::string_view text, std::string_view nameSeparator,
                                              std::string_view itemTerminator, bool trim, TUserFieldValues& values);
