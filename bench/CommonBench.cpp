#include "Bench.h"

#include "common/PropertyStore.h"
#include "common/TextFiles.h"

// As many values as a product's settings hold.
static CPropertyStore MakeSettings() {
    CPropertyStore store;
    for (int i = 0; i < 400; i++) {
        const std::string section = "Section" + std::to_string(i / 20);
        store.SetString(section, "Setting " + std::to_string(i), "Проба " + std::to_string(i));
    }
    return store;
}

static CPropertyStore settings;
static std::string storedSettings;

static void PrepareSettings() {
    settings = MakeSettings();
    storedSettings = settings.Serialize();
}

static const CBenchRow fill("common: property store, 400 texts set", {}, [] { Need(!MakeSettings().IsEmpty()); });
static const CBenchRow writeStore("common: property store of 400 texts written", PrepareSettings,
                                  [] { Need(settings.Serialize() == storedSettings); });
static const CBenchRow readStore("common: property store of 400 texts read", PrepareSettings, [] {
    CPropertyStore store;
    Need(store.Deserialize(storedSettings) == storedSettings.size());
});

static const CBenchFile textFile("wyv-bench-lines.txt");

static void PrepareText() {
    std::string text;
    for (int i = 0; i < 100000; i++)
        text += "Fe: 12.3456 ± 0.0123, проба " + std::to_string(i) + "\r\n";
    Need(WriteUtf16LeFile(textFile.path, text).IsOk());
}

static const CBenchRow lines("common: text file of 100,000 lines read", PrepareText, [] {
    CUtf16LeFileIn file;
    Need(file.Open(textFile.path).IsOk());
    int count = 0;
    while (file.ReadLine())
        count++;
    Need(count == 100000);
});
