#include "Bench.h"

#include "platform/Files.h"
#include "platform/Settings.h"
#include "platform/Text.h"

#include <memory>

static const CBenchFile settingsFile("wyv-bench-settings.db");
static std::unique_ptr<CSettings> settings;

static void StoreSettings(int first) {
    const CSettings::CGroup group(*settings);
    for (int i = 0; i < 500; i++)
        Need(settings->SetInt("Window", "Value " + std::to_string(i), first + i).IsOk());
}

static void PrepareSettings() {
    settings = std::make_unique<CSettings>(settingsFile.path, CSettings::MAIN_ROOT);
    StoreSettings(0);
}

static const CBenchRow readSettings("platform: 500 settings read", PrepareSettings, [] {
    for (int i = 0; i < 500; i++)
        Need(settings->GetInt("Window", "Value " + std::to_string(i), -1) == i);
});

static const CBenchRow storeSettings("platform: 500 settings changed in a group", PrepareSettings, [] {
    static int round = 0;
    StoreSettings(++round);
});

static const CBenchFile document("wyv-bench-document.wyv");

static const CBenchRow replaceFile("platform: file of 64 KB replaced and flushed", {},
                                   [] { Need(ReplaceWholeFile(document.path, std::string(65536, 'x')).IsOk()); });

static std::string MakeText() {
    std::string text;
    while (text.size() < 1 << 20)
        text += "Проба золота 585 ";
    return text;
}

static const CBenchRow convertText("platform: Cyrillic text of 1 MB to its code page and back", {}, [] {
    static const std::string text = MakeText();
    Need(Utf8FromAnsi(AnsiFromUtf8(text, 1251), 1251) == text);
});
