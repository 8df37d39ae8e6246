#include "DeviceRig.h"

#include "common/IniFile.h"
#include "device/Ids.h"
#include "platform/Files.h"

using enum EDppParameter;

class CDppSettingsTest : public CDeviceTest {
  protected:
    // No two bytes alike, so that a field in the wrong place shows.
    static TDppSettingsBlock MakeBlock(int version, int first = 1) {
        TDppSettingsBlock block{2, version, std::string(version == 0 ? 40 : 101, '\0')};
        for (size_t i = 0; i < block.data.size(); ++i)
            block.data[i] = static_cast<char>(first + i);
        return block;
    }
    TResult<TDppSettingsBlock> Import(int version, std::string_view text) {
        EXPECT_TRUE(ReplaceWholeFile(m_path, text));
        return ImportDppSettings(MakeBlock(version), m_path);
    }

    const std::filesystem::path m_path = m_application.Folder() / "slot.ini";
};

TEST_F(CDppSettingsTest, EachKindSurvivesExportAndImportAndUncoveredBytesStay) {
    for (const auto& [version, covered] : {std::pair{0, 40}, {1, 42}, {2, 50}, {3, 51}, {4, 52}}) {
        SCOPED_TRACE(version);
        std::filesystem::remove(m_path);
        const TDppSettingsBlock exported = MakeBlock(version, 120);
        ASSERT_TRUE(ExportDppSettings(exported, m_path));
        const TResult<TDppSettingsBlock> imported = ImportDppSettings(MakeBlock(version), m_path);
        ASSERT_TRUE(imported) << imported.Error().text;

        TDppSettingsBlock expected = MakeBlock(version);
        expected.data.replace(0, covered, exported.data, 0, covered);
        if (version > 0)
            expected.data[0] = 0;
        if (version == 2 || version == 4)
            expected.data[32] = expected.data[14];
        if (version == 4)
            expected.data[28] = 0;
        EXPECT_EQ(*imported, expected);
        EXPECT_EQ(EncodeDppSettings(DecodeDppSettings(exported), MakeBlock(version)), expected);
    }
}

TEST_F(CDppSettingsTest, FilesHoldTheKeysThatOtherInstallationsRead) {
    const char* usual = "Pulse processor settings";
    const struct {
        int version;
        const char* section;
        const char* key;
        int value;
    } cases[] = {
        {0, "FastADC", "tauCoef", 0x04030201},
        {0, "FastADC", "maxFastTime", 0x28272625},
        {1, usual, "Tau coeficient", 0x080706},
        {1, usual, "Death time count", 0x1211},
        {1, "Plse processor settings", "Gain", 0x22},
        {2, usual, "Fixed base line", 0x0A09},
        {2, usual, "ADC frequency", 0x0F},
        {3, usual, "Fast filter nuber of points", 0x0C},
        {3, usual, "Work mode register", 0x2E},
        {4, usual, "Base line offset", 0x0A09 - 0x3433},
    };
    for (const auto& row : cases) {
        ASSERT_TRUE(ReplaceWholeFile(m_path, "[Notes]\r\nBy=me\r\n"));
        ASSERT_TRUE(ExportDppSettings(MakeBlock(row.version), m_path));
        EXPECT_EQ(CIniFile::Load(m_path)->Find(row.section, row.key), std::to_string(row.value)) << row.key;
        EXPECT_TRUE(ReadWholeFile(m_path)->starts_with("[Notes]\r\nBy=me\r\n["));
    }
    EXPECT_FALSE(ExportDppSettings(MakeBlock(5), m_path));
    EXPECT_FALSE(ExportDppSettings(MakeBlock(1), m_application.Folder() / "missing/slot.ini"));
}

TEST_F(CDppSettingsTest, AFileThatWouldSpoilTheSettingsIsRefused) {
    const std::string section = "[pulse processor settings]\n";
    const std::pair<int, std::string> cases[] = {
        {2, ""},
        {2, "[FastADC]\ntauCoef=640"},
        {0, section + "Reset level=5"},
        {5, section + "Reset level=5"},
        {2, section + "Reset level=70000"},
        {2, section + "Reset level=-1"},
        {2, section + "Reset level="},
        {2, section + "Reset level=1.5"},
        {2, section + "Gain=256"},
        {2, section + "Tau coeficient=16777216"},
        {3, section + "Work mode register=256"},
        {4, section + "Energy scale=100\nBase line offset=101"},
        {0, "[FastADC]\ndeadTime=2147483648"},
    };
    for (const auto& [version, text] : cases) {
        const TResult<TDppSettingsBlock> result = Import(version, text);
        ASSERT_FALSE(result) << text;
        EXPECT_TRUE(result.Error().text.starts_with(MakeError(IDS_DPP_IMPORT_FAILED, m_path.string()).text));
    }

    // A missing key, or one in the wrong section, reads as 0.
    const TDppSettings settings = DecodeDppSettings(*Import(1, section + "Reset level=65535\nGain=1"));
    EXPECT_EQ(settings.at(ResetLevel), 65535);
    EXPECT_EQ(settings.at(Gain), 0);
}

TEST_F(CDppSettingsTest, Version3KeepsItsSwitchesInOneByte) {
    TDppSettingsBlock block = *Import(3, "[Pulse processor settings]\nWork mode register=165"); // 1 010 0 1 0 1
    const TDppSettings switches{{BaseLineMode, 1}, {Feedback, 0}, {K1Stepping, 1},
                                {EdgeMode, 0},     {Channels, 2}, {Gain, 1}};
    EXPECT_TRUE(std::ranges::includes(DecodeDppSettings(block), switches));
    block = *EncodeDppSettings({{Channels, 4}, {Gain, 0}}, block);
    EXPECT_EQ(block.data[45], 0b0'100'0101);
    EXPECT_FALSE(EncodeDppSettings({{Feedback, 2}}, block));
}

TEST(TimeConstant, IsStoredInTheBoardsFixedPoint) {
    EXPECT_EQ(EncodeTimeConstant(EDppKind::FastAdc, 2.5), 640);
    EXPECT_NEAR(DecodeTimeConstant(EDppKind::FastAdc, 640), 2.50196, 1e-5);
    EXPECT_EQ(EncodeTimeConstant(EDppKind::Adc2, 1), 128);
    EXPECT_EQ(DecodeTimeConstant(EDppKind::Adc2_3, 6402), 50.015625);
    for (const double misfit : {131072.0, -1.0, double{NAN}})
        EXPECT_FALSE(EncodeTimeConstant(EDppKind::Adc2_4, misfit));
}
