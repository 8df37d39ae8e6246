#include "common/PropertyStore.h"
#include "support/CodePage.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

static std::string Item(const std::string& name, const std::string& value) {
    CByteWriter stream;
    stream.Value(static_cast<uint32_t>(name.size()));
    stream.Value(static_cast<uint32_t>(value.size()));
    stream.Bytes(name + value);
    return stream.Written();
}

TEST(PropertyStore, HasTheStoredFormByteForByte) {
    CPropertyStore store;
    EXPECT_EQ(store.Serialize(), "\0\0\0\0"s);

    store.SetInt("Properties", "Task", 3);
    EXPECT_EQ(store.Serialize(), "\x01\0\0\0\x11\0\0\0\x02\0\0\0\\properties\\task\0\x33\0"s);

    const CCodePage cyrillic(1251);
    store.SetString("UserFields\\Проба", "Unit", "‰");
    store.SetBinary("Properties", "temp.det", "\x01\0\x02"s);
    store.SetWideTextItem("geo\\Name", "Ж1");
    store.SetInt("PROPERTIES", "TASK", -7); // keeps its place
    const std::string bytes = store.Serialize();
    EXPECT_EQ(bytes, "\x04\0\0\0"s + Item("\\properties\\task\0"s, "-7\0"s) +
                         Item("\\userfields\\\xEF\xF0\xEE\xE1\xE0\\unit\0"s, "\x89\0"s) +
                         Item("\\properties\\temp.det\0"s, "\x01\0\x02"s) +
                         Item("geo\\Name\0"s, "\x16\x04\x31\0\0\0"s));
    EXPECT_EQ(store.SerializedSize(), bytes.size());

    CPropertyStore read;
    EXPECT_EQ(read.Deserialize(bytes + "what follows"), bytes.size());
    EXPECT_EQ(read, store);
    EXPECT_EQ(read.GetString("userfields\\пРОБА", "UNIT"), "‰");
    EXPECT_EQ(read.GetWideTextItem("geo\\Name"), "Ж1");
    EXPECT_EQ(read.GetWideTextItem("GEO\\Name"), std::nullopt);
}

TEST(PropertyStore, ReadsOnlyWhatAValueHolds) {
    CPropertyStore store;
    struct TCase {
        const char* text;
        int32_t value;
    };
    for (const auto& [text, value] :
         {TCase{"-7", -7}, {" +8", 8}, {"7 ", 5}, {"", 5}, {"0x10", 5}, {"3000000000", INT32_MAX}}) {
        store.SetString("s", "k", text);
        EXPECT_EQ(store.GetInt("s", "k", 5), value) << text;
    }
    store.SetRecord("s", "k", 1.5);
    EXPECT_EQ(store.GetRecord<double>("s", "k"), 1.5);
    EXPECT_EQ(store.GetRecord<float>("s", "k"), std::nullopt);
    EXPECT_EQ(store.GetString("s", "missing", "otherwise"), "otherwise");
    store.SetBinary("s", "k", "no NUL");
    EXPECT_EQ(store.GetString("s", "k"), "no NUL");

    const std::string longName(300, 'n');
    store.SetString(longName, longName, "kept");
    EXPECT_EQ(store.GetString(longName, longName), "kept");
}

TEST(PropertyStore, DeletesASectionWithThoseBelowIt) {
    CPropertyStore store;
    store.SetInt("Properties", "Task", 1);
    store.SetInt("Properties\\Sub", "x", 2);
    store.SetInt("PropertiesX", "y", 3);
    store.DeleteSection("properties");
    EXPECT_FALSE(store.HasValue("Properties", "Task"));
    EXPECT_FALSE(store.HasValue("Properties\\Sub", "x"));
    EXPECT_TRUE(store.DeleteValue("PropertiesX", "y"));
    EXPECT_FALSE(store.DeleteValue("PropertiesX", "y"));
}

TEST(PropertyStore, MergesInPlace) {
    CPropertyStore store, other, expected;
    store.SetInt("", "a", 1);
    store.SetInt("", "b", 2);
    other.SetInt("", "b", 9);
    other.SetInt("", "c", 3);
    EXPECT_TRUE(store.MergeSerialized(other.Serialize()));
    expected.SetInt("", "a", 1);
    expected.SetInt("", "b", 9);
    expected.SetInt("", "c", 3);
    EXPECT_EQ(store, expected);
}

TEST(PropertyStore, RefusesDamagedBlocksWithoutAReadPastTheEnd) {
    CPropertyStore store;
    store.SetString("Section", "Key", "value");
    store.SetInt("Section", "Other", 42);
    const std::string bytes = store.Serialize();
    std::vector<std::string> blocks;
    for (size_t size = 0; size < bytes.size(); size++)
        blocks.push_back(bytes.substr(0, size));
    for (const size_t length : {0, 4, 8}) {
        for (const char* damage : {"\xFF\xFF\xFF\xFF", "\xF8\xFF\xFF\xFF", "\xFF\xFF\xFF\x7F"})
            blocks.push_back(std::string(bytes).replace(length, 4, damage));
    }
    const CPropertyStore before = store;
    for (const std::string& block : blocks) {
        const std::vector<char> exact(block.begin(), block.end()); // the sanitizer sees a step beyond it
        EXPECT_EQ(store.MergeSerialized({exact.data(), exact.size()}), std::nullopt);
        EXPECT_EQ(store, before);
        CPropertyStore replaced = store;
        EXPECT_EQ(replaced.Deserialize({exact.data(), exact.size()}), std::nullopt);
        EXPECT_TRUE(replaced.IsEmpty());
    }
}

TEST(PropertyStore, IsABlockOfAFile) {
    CPropertyStore store;
    store.SetInt("s", "k", 1);
    CByteWriter file;
    ExchangePropertyBlock(file, "[METHOD-REGISTRY]", store);
    const std::string bytes = file.Written();
    EXPECT_EQ(bytes, "[METHOD-REGISTRY]\0\x13\0\0\0"s + store.Serialize());

    for (const bool isWhole : {true, false}) {
        const std::string content = isWhole ? bytes + "next" : bytes.substr(0, bytes.size() - 1);
        CByteReader reader(content);
        CPropertyStore read;
        ExchangePropertyBlock(reader, "[METHOD-REGISTRY]", read);
        EXPECT_EQ(reader.IsGood(), isWhole);
        EXPECT_EQ(reader.Left(), isWhole ? 4u : 0u);
        EXPECT_EQ(read.IsEmpty(), !isWhole);
    }
}
