#include "common/ByteStream.h"
#include "common/ElementValues.h"
#include "common/PropertyStore.h"
#include "support/CodePage.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

struct TSample {
    uint8_t slot = 0;
    bool isMain = false;
    double voltage = 0;
    std::array<int32_t, 3> elements{};
    std::string name;
    std::string path;
    std::string comment;
    bool operator==(const TSample&) const = default;
};

template<class TStream, class TRecord>
void Exchange(TStream& stream, TRecord& record) {
    stream.Tag("TAG");
    stream.Value(record.slot);
    stream.Value(record.isMain);
    stream.Skip(2, ' ');
    stream.Value(record.voltage);
    stream.Values(record.elements);
    stream.Text(record.name);
    stream.TextUnlessEmpty(record.path);
    stream.TextField(record.comment, 6);
}

template<class TRecord>
std::string Written(const TRecord& record) {
    CByteWriter stream;
    Exchange(stream, record);
    return stream.Written();
}

} // namespace

TEST(ByteStream, OneDescriptionWritesAndReads) {
    const CCodePage cyrillic(1251);
    const TSample sample{7, true, 1.5, {1, -2, 3}, "Au ‰", "", "Проба 585"};
    const std::string bytes = Written(sample);
    EXPECT_EQ(bytes, "TAG\x07\x01  "
                     "\0\0\0\0\0\0\xF8\x3F"
                     "\x01\0\0\0\xFE\xFF\xFF\xFF\x03\0\0\0"
                     "\x04\0\0\0Au \x89\0"
                     "\0\0\0\0"
                     "\xCF\xF0\xEE\xE1\xE0\0"s);

    CByteReader stream(bytes);
    TSample read;
    Exchange(stream, read);
    EXPECT_TRUE(stream.IsGood());
    EXPECT_EQ(stream.Left(), 0u);
    TSample cut = sample;
    cut.comment = "Проба";
    EXPECT_EQ(read, cut);
}

TEST(ByteStream, TextsKeepWhatTheCodePageLacks) {
    const CCodePage western(1252);
    static constexpr std::pair<const char*, std::string_view> STORED[] = {
        {"Müller", "M\xFCller"},
        {"Олово", "\xEF\xBB\xBFОлово"},
        {"α-Ti", "\xEF\xBB\xBFα-Ti"},
        {"ï»¿", "\xEF\xBB\xBFï»¿"}, // the letters of the mark itself
    };
    for (const auto& [text, bytes] : STORED) {
        CByteWriter writer;
        writer.Text(text);
        writer.TextUnlessEmpty(text);
        EXPECT_EQ(writer.Written().substr(4, bytes.size()), bytes);
        CByteReader stream(writer.Written());
        std::string first;
        std::string second;
        stream.Text(first);
        stream.TextUnlessEmpty(second);
        EXPECT_EQ(first, text);
        EXPECT_EQ(second, text);
        EXPECT_TRUE(stream.IsGood() && stream.Left() == 0);

        CPropertyStore store;
        store.SetString("Sample", "Name", text);
        CPropertyStore read;
        ASSERT_TRUE(read.Deserialize(store.Serialize()));
        EXPECT_EQ(read.GetString("Sample", "Name"), text);
    }
}

TEST(ByteStream, CutAndDamagedBytesFailWithoutAReadPastTheEnd) {
    const std::string bytes = Written(TSample{7, true, 1.5, {1, 2, 3}, "Gold", "C:\\a.wyv", "585"});
    for (size_t size = 0; size < bytes.size(); size++) {
        // A block of its own, so that the sanitizer sees a step beyond it.
        const std::vector<char> cut(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(size));
        CByteReader stream({cut.data(), cut.size()});
        TSample read;
        Exchange(stream, read);
        EXPECT_FALSE(stream.IsGood()) << size;
        EXPECT_EQ(read.comment, "");
        EXPECT_EQ(stream.Left(), 0u);
    }
    for (const std::string& length : {"\xFF\xFF\xFF\xFF"s, "\x05\0\0\0"s, "\0\0\0\x80"s}) {
        const std::string damaged = length + "Gold\0"s;
        CByteReader stream(damaged);
        std::string text = "before";
        stream.Text(text);
        EXPECT_FALSE(stream.IsGood());
        EXPECT_EQ(text, "");
    }
}

TEST(ByteStream, CountsAreBounded) {
    const std::string bytes = "\x68\0\0\0\x69\0\0\0\xFF\xFF\xFF\xFF"s;
    CByteReader stream(bytes);
    EXPECT_EQ(stream.ReadCount(ELEMENT_COUNT), 104);
    EXPECT_EQ(stream.ReadCount(ELEMENT_COUNT), 0);
    EXPECT_FALSE(stream.IsGood());
    CByteReader negative(bytes);
    negative.MoveTo(8);
    EXPECT_EQ(negative.ReadCount(ELEMENT_COUNT), 0);
    EXPECT_FALSE(negative.IsGood());
}

TEST(ElementValues, HaveTheFormOfProductFiles) {
    TElementValuesRecord record;
    CByteWriter empty;
    ExchangeElementValues(empty, record);
    EXPECT_EQ(empty.Written(), std::string(843, '\0'));

    record = {"Standard 1", "Method", {}, true};
    record.values[TElementIndex::Of(79)] = 0.585;
    CByteWriter stream;
    ExchangeElementValues(stream, record);
    const std::string& bytes = stream.Written();
    EXPECT_EQ(bytes.substr(832), "\x01\x0A\0\0\0Standard 1\0\x06\0\0\0Method\0"s);

    TElementValuesRecord read;
    CByteReader whole(bytes);
    ExchangeElementValues(whole, read);
    EXPECT_TRUE(whole.IsGood());
    EXPECT_TRUE(read.HasNamesOf(record));
    EXPECT_EQ(read.values, record.values);
    EXPECT_TRUE(read.isSet);

    std::string damaged = bytes;
    damaged[833] = '\x7F'; // a first name longer than the rest of the file
    CByteReader refused(damaged);
    ExchangeElementValues(refused, read);
    EXPECT_FALSE(refused.IsGood());
}
