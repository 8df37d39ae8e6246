#include "series/HallmarkingJson.h"

#include "common/Numbers.h"
#include "common/TextFiles.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "series/Ids.h"
#include "xraydata/EnglishNames.h"

#include <QString>

#define JSMN_STATIC
#define JSMN_STRICT
#define JSMN_PARENT_LINKS
#include <jsmn.h>

static std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (c == '"' || c == '\\')
            quoted += '\\';
        if (static_cast<unsigned char>(c) < ' ')
            quoted += SafeFormat("\\u%04x", int{c});
        else
            quoted += c;
    }
    return quoted + '"';
}

static std::string Member(std::string_view key, std::string_view value) {
    return Quoted(key) + ": " + Quoted(value);
}

static std::string Credentials(std::string_view userName, std::string_view key) {
    return Member("username", userName) + ",\r\n" + Member("key", key);
}

std::string BuildJobRequestJson(std::string_view userName, std::string_view key) {
    return "{\r\n" + Credentials(userName, key) + "\r\n}";
}

std::string BuildResultsJson(std::string_view userName, std::string_view key, std::span<const TBisReading> readings) {
    constexpr double PER_MILLE = 1000;
    std::string body = "{\r\n" + Credentials(userName, key) + ",\r\n\"xrfdetail\": \r\n[\r\n";
    for (const TBisReading& reading : readings) {
        body += "{\r\n" + Member("tag_id", reading.tagId);
        body += ",\r\n" + Member("reading", std::to_string(reading.number));
        body += ",\r\n" + Member("declare_purity", SafeFormat("%.0f", reading.declaredPurity));
        for (const auto& [element, fraction] : reading.values)
            body += ",\r\n" + Member(EnglishElementName(element), FormatDoubleRounded(fraction * PER_MILLE, 1));
        body += &reading == &readings.back() ? "\r\n}\r\n" : "\r\n},\r\n";
    }
    return body + "]\r\n}";
}

// The tokeniser has checked the escapes. They stand for UTF-16 units, so that is what is collected.
static std::string Unescaped(std::string_view text) {
    constexpr std::string_view LETTERS = "bfnrt";
    constexpr std::u16string_view CONTROLS = u"\b\f\n\r\t";
    constexpr size_t DIGITS = 4;
    QString plain;
    for (size_t escape; (escape = text.find('\\')) != std::string_view::npos;) {
        plain += QString::fromUtf8(text.data(), escape);
        const char kind = text[escape + 1];
        text.remove_prefix(escape + 2);
        if (kind == 'u') {
            plain += QChar(QByteArray(text.data(), DIGITS).toUShort(nullptr, 16));
            text.remove_prefix(DIGITS);
        } else {
            const size_t letter = LETTERS.find(kind);
            plain += letter != std::string_view::npos ? QChar(CONTROLS[letter]) : QChar::fromLatin1(kind);
        }
    }
    return (plain + QString::fromUtf8(text.data(), text.size())).toStdString();
}

// The tokeniser's time grows with the square of the depth. Messages are arrays of objects.
static bool IsTooDeep(std::string_view json) {
    constexpr int DEEPEST = 2;
    int depth = 0;
    bool isInString = false;
    for (size_t i = 0; i < json.size() && depth <= DEEPEST; ++i) {
        if (json[i] == '"')
            isInString = !isInString;
        else if (isInString)
            i += json[i] == '\\';
        else
            depth += (json[i] == '[' || json[i] == '{') - (json[i] == ']' || json[i] == '}');
    }
    return depth > DEEPEST;
}

namespace {

// Hands out the tokens of a text in their order. A text that is no JSON, or nested more deeply than a message of the
// service, has none.
class CJsonReader {
  public:
    struct TMember {
        std::string key;
        std::string value;
    };

    explicit CJsonReader(std::string_view text) : m_text(text) {
        if (m_text.starts_with(UTF8_MARK))
            m_text.remove_prefix(UTF8_MARK.size());
        if (IsTooDeep(m_text))
            return;
        m_tokens.resize(std::max(Tokenize(), 0)); // without room for tokens, they are only counted
        m_tokens.resize(std::max(Tokenize(), 0));
    }

    bool IsAtEnd() const { return m_next == m_tokens.size(); }

    // The number of elements or members; -1 when something else comes next.
    int Enter(jsmntype_t type) {
        const jsmntok_t* token = Take(type);
        return token ? token->size : -1;
    }

    // None unless its value is a string.
    std::optional<TMember> ReadMember() {
        const jsmntok_t* key = Take(JSMN_STRING);
        const jsmntok_t* value = key && key->size == 1 ? Take(JSMN_STRING) : nullptr;
        return value && value->size == 0 ? std::optional(TMember{TextOf(*key), TextOf(*value)}) : std::nullopt;
    }

  private:
    int Tokenize() {
        jsmn_parser parser;
        jsmn_init(&parser);
        return jsmn_parse(&parser, m_text.data(), m_text.size(), m_tokens.empty() ? nullptr : m_tokens.data(),
                          m_tokens.size());
    }
    const jsmntok_t* Take(jsmntype_t type) {
        return !IsAtEnd() && m_tokens[m_next].type == type ? &m_tokens[m_next++] : nullptr;
    }
    std::string TextOf(const jsmntok_t& token) const {
        return Unescaped(m_text.substr(token.start, token.end - token.start));
    }

    std::string_view m_text;
    std::vector<jsmntok_t> m_tokens;
    size_t m_next = 0;
};

} // namespace

static TError BadAnswer() {
    return {ERROR_DAMAGED, LoadText(IDS_SERVICE_BAD_ANSWER)};
}

static TResult<TBisJobSample> ReadJobSample(CJsonReader& reader) {
    TBisJobSample sample;
    for (int left = reader.Enter(JSMN_OBJECT); left > 0; --left) {
        const std::optional<CJsonReader::TMember> member = reader.ReadMember();
        if (!member)
            return BadAnswer();
        if (EqualNoCase(member->key, "error"))
            return MakeError(IDS_SERVICE_ERROR, member->value);
        if (EqualNoCase(member->key, "tag_id"))
            sample.tagId = member->value;
        else if (EqualNoCase(member->key, "declare_purity"))
            sample.declarePurity = member->value;
        else if (const int32_t element = ElementFromEnglishName(member->key))
            sample.elements.push_back(element);
    }
    if (!sample.IsComplete())
        return BadAnswer();
    return sample;
}

TResult<std::vector<TBisJobSample>> ParseJobSamplesResponse(std::string_view answer) {
    CJsonReader reader(answer);
    const int count = reader.Enter(JSMN_ARRAY);
    std::vector<TBisJobSample> samples;
    while (std::ssize(samples) < count) {
        TResult<TBisJobSample> sample = ReadJobSample(reader);
        if (!sample)
            return sample.Error();
        samples.push_back(std::move(*sample));
    }
    if (count < 0 || !reader.IsAtEnd())
        return BadAnswer();
    return samples;
}

TStatus ParsePostResponse(std::string_view answer) {
    CJsonReader reader(answer);
    const bool hasMember = reader.Enter(JSMN_ARRAY) == 1 && reader.Enter(JSMN_OBJECT) > 0;
    const std::optional<CJsonReader::TMember> first = hasMember ? reader.ReadMember() : std::nullopt;
    if (first && EqualNoCase(first->key, "success"))
        return {};
    return first && EqualNoCase(first->key, "error") ? MakeError(IDS_SERVICE_ERROR, first->value) : BadAnswer();
}
