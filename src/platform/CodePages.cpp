#include "platform/Text.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdlib>

static constexpr int FIRST_PAGE = 1250;
static constexpr int DEFAULT_PAGE = 1252;

// The characters of the bytes 0x80 to 0xFF, from the published mappings. Bytes without a character have a control
// character or one of the private area, so that every byte survives the way there and back.
static constexpr std::u16string_view HIGH_HALVES[] = {
    // 1250
    u"€\u0081‚\u0083„…†‡\u0088‰Š‹ŚŤŽŹ\u0090‘’“”•–—\u0098™š›śťžź\u00A0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00AD®Ż°±˛ł´µ¶·¸ąş»Ľ˝ľżŔÁÂĂÄĹĆÇČ"
    u"ÉĘËĚÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢßŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙",
    // 1251
    u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\u0098™љ›њќћџ\u00A0ЎўЈ¤Ґ¦§Ё©Є«¬\u00AD®Ї°±Ііґµ¶·ё№є»јЅѕїАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬ"
    u"ЭЮЯабвгдежзийклмнопрстуфхцчшщъыьэюя",
    // 1252
    u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿ÀÁÂÃÄÅÆÇÈ"
    u"ÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞßàáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ",
    // 1253
    u"€\u0081‚ƒ„…†‡\u0088‰\u008A‹\u008C\u008D\u008E\u008F\u0090‘’“”•–—\u0098™\u009A›\u009C\u009D\u009E\u009F\u00A0"
    u"΅Ά£¤¥¦§¨©\uF8F9«¬\u00AD®―°±²³΄µ¶·ΈΉΊ»Ό½ΎΏΐΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡ\uF8FAΣΤΥΦΧΨΩΪΫάέήίΰαβγδεζηθικλμνξοπρςστυφχψωϊϋόύ"
    u"ώ\uF8FB",
    // 1254
    u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008D\u008E\u008F\u0090‘’“”•–—˜™š›œ\u009D\u009EŸ\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾"
    u"¿ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏĞÑÒÓÔÕÖ×ØÙÚÛÜİŞßàáâãäåæçèéêëìíîïğñòóôõö÷øùúûüışÿ",
    // 1255
    u"€\u0081‚ƒ„…†‡ˆ‰\u008A‹\u008C\u008D\u008E\u008F\u0090‘’“”•–—˜™\u009A›\u009C\u009D\u009E\u009F\u00A0¡¢£₪¥¦§¨©×"
    u"«¬\u00AD®¯°±²³´µ¶·¸¹÷»¼½¾¿\u05B0\u05B1\u05B2\u05B3\u05B4\u05B5\u05B6\u05B7\u05B8\u05B9\u05BA\u05BB\u05BC"
    u"\u05BD\u05BE\u05BF\u05C0\u05C1\u05C2\u05C3\u05F0\u05F1\u05F2\u05F3\u05F4\uF88D\uF88E\uF88F\uF890\uF891\uF892"
    u"\uF893\u05D0\u05D1\u05D2\u05D3\u05D4\u05D5\u05D6\u05D7\u05D8\u05D9\u05DA\u05DB\u05DC\u05DD\u05DE\u05DF\u05E0"
    u"\u05E1\u05E2\u05E3\u05E4\u05E5\u05E6\u05E7\u05E8\u05E9\u05EA\uF894\uF895\u200E\u200F\uF896",
    // 1256
    u"€\u067E‚ƒ„…†‡ˆ‰\u0679‹Œ\u0686\u0698\u0688\u06AF‘’“”•–—\u06A9™\u0691›œ\u200C\u200D\u06BA\u00A0\u060C¢£¤¥¦§¨©"
    u"\u06BE«¬\u00AD®¯°±²³´µ¶·¸¹\u061B»¼½¾\u061F\u06C1\u0621\u0622\u0623\u0624\u0625\u0626\u0627\u0628\u0629\u062A"
    u"\u062B\u062C\u062D\u062E\u062F\u0630\u0631\u0632\u0633\u0634\u0635\u0636×\u0637\u0638\u0639\u063A\u0640"
    u"\u0641\u0642\u0643à\u0644â\u0645\u0646\u0647\u0648çèéêë\u0649\u064Aîï\u064B\u064C\u064D\u064Eô\u064F\u0650÷"
    u"\u0651ù\u0652ûü\u200E\u200F\u06D2",
    // 1257
    u"€\u0081‚\u0083„…†‡\u0088‰\u008A‹\u008C¨ˇ¸\u0090‘’“”•–—\u0098™\u009A›\u009C¯˛\u009F\u00A0\uF8FC¢£¤\uF8FD¦§Ø©Ŗ"
    u"«¬\u00AD®Æ°±²³´µ¶·ø¹ŗ»¼½¾æĄĮĀĆÄÅĘĒČÉŹĖĢĶĪĻŠŃŅÓŌÕÖ×ŲŁŚŪÜŻŽßąįāćäåęēčéźėģķīļšńņóōõö÷ųłśūüżž˙",
    // 1258
    u"€\u0081‚ƒ„…†‡ˆ‰\u008A‹Œ\u008D\u008E\u008F\u0090‘’“”•–—˜™\u009A›œ\u009D\u009EŸ\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´"
    u"µ¶·¸¹º»¼½¾¿ÀÁÂĂÄÅÆÇÈÉÊË\u0300ÍÎÏĐÑ\u0309ÓÔƠÖ×ØÙÚÛÜƯ\u0303ßàáâăäåæçèéêë\u0301íîïđñ\u0323óôơö÷øùúûüư₫ÿ",
};
static constexpr int PAGE_COUNT = std::size(HIGH_HALVES);

struct TPageByte {
    char16_t character;
    unsigned char byte;
};

// The same by character.
static constexpr auto PAGE_BYTES = [] {
    std::array<std::array<TPageByte, 128>, PAGE_COUNT> result{};
    for (int page = 0; page < PAGE_COUNT; page++) {
        for (int i = 0; i < 128; i++)
            result[page][i] = {HIGH_HALVES[page][i], static_cast<unsigned char>(0x80 + i)};
        std::ranges::sort(result[page], {}, &TPageByte::character);
    }
    return result;
}();

static int CodePageOfLanguage(std::string_view locale) {
    struct TRow {
        int codePage;
        std::string_view languages;
    };
    static constexpr TRow ROWS[] = {
        {1250, " bs cs hr hu pl ro sk sl sq "},
        {1251, " be bg kk ky mk mn ru sr tg tt uk "},
        {1253, " el "},
        {1254, " az tr "},
    };
    const std::string language = " " + std::string(locale.substr(0, locale.find_first_of("_.@-"))) + " ";
    for (const TRow& row : ROWS)
        if (row.languages.find(language) != std::string_view::npos)
            return row.codePage;
    return DEFAULT_PAGE;
}

static int CodePageOfEnvironment() {
    for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"})
        if (const char* value = std::getenv(name); value && *value)
            return CodePageOfLanguage(value);
    return DEFAULT_PAGE;
}

static std::atomic<int>& CurrentPage() {
    static std::atomic<int> page = CodePageOfEnvironment();
    return page;
}

int AnsiCodePage() {
    return CurrentPage();
}

void SetAnsiCodePage(int codePage) {
    CurrentPage() = codePage;
}

static int PageIndex(int codePage) {
    const int index = (codePage == 0 ? AnsiCodePage() : codePage) - FIRST_PAGE;
    return index >= 0 && index < PAGE_COUNT ? index : DEFAULT_PAGE - FIRST_PAGE;
}

static bool IsAscii(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

std::string Utf8FromAnsi(std::string_view bytes, int codePage) {
    if (IsAscii(bytes))
        return std::string(bytes);
    const std::u16string_view highHalf = HIGH_HALVES[PageIndex(codePage)];
    std::string result;
    result.reserve(bytes.size() * 2);
    for (const char c : bytes) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte < 0x80)
            result += c;
        else
            AppendCharacter(result, highHalf[byte - 0x80]);
    }
    return result;
}

std::string AnsiFromUtf8(std::string_view text, int codePage) {
    if (IsAscii(text))
        return std::string(text);
    const auto& pageBytes = PAGE_BYTES[PageIndex(codePage)];
    std::string result;
    result.reserve(text.size());
    for (size_t position = 0; position < text.size();) {
        const char32_t character = NextCharacter(text, position);
        if (character < 0x80) {
            result += static_cast<char>(character);
            continue;
        }
        const auto found = std::ranges::lower_bound(pageBytes, character, {}, &TPageByte::character);
        const bool has = found != pageBytes.end() && found->character == character;
        result += has ? static_cast<char>(found->byte) : '?';
    }
    return result;
}

bool FitsCodePage(std::string_view text) {
    return IsAscii(text) || Utf8FromAnsi(AnsiFromUtf8(text)) == text;
}

std::string StoredFromUtf8(std::string_view text) {
    // The second test is for a text that begins with the letters that look like the mark.
    if (std::string bytes = AnsiFromUtf8(text); FitsCodePage(text) && !bytes.starts_with(UTF8_MARK))
        return bytes;
    return std::string(UTF8_MARK).append(text);
}

std::string Utf8FromStored(std::string_view bytes) {
    return bytes.starts_with(UTF8_MARK) ? std::string(bytes.substr(UTF8_MARK.size())) : Utf8FromAnsi(bytes);
}

std::string AnsiFromUtf8Limited(std::string_view text, size_t maxBytes, int codePage) {
    // Every page has one byte for each character.
    return AnsiFromUtf8(CutText(text, maxBytes), codePage);
}
