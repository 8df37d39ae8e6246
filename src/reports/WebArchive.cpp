#include "reports/WebArchive.h"

#include "common/TextFiles.h"
#include "common/TextSearch.h"
#include "platform/Text.h"

#include <QByteArray>

#include <charconv>
#include <map>

static constexpr std::string_view QUOTED_PRINTABLE = "quoted-printable";

namespace {

// The file, and each of its parts, is header lines, an empty line and a body.
struct TEntity {
    std::map<std::string, std::string> headers; // by their names in lower case
    std::string_view body;

    bool IsEncodedAs(std::string_view encoding) const {
        const auto header = headers.find("content-transfer-encoding");
        return header != headers.end() && EqualNoCase(header->second, encoding);
    }
};

} // namespace

static TEntity ReadEntity(std::string_view text) {
    TEntity entity{{}, text};
    std::string name;
    for (std::string_view line; !(line = TakeLine(entity.body)).empty();) {
        if (const size_t colon = line.find(':'); line[0] != ' ' && line[0] != '\t' && colon != std::string_view::npos) {
            name = ToLower(line.substr(0, colon));
            line.remove_prefix(colon + 1);
        }
        entity.headers[name] += TrimText(line);
    }
    return entity;
}

// A "=" that begins no code stays: the pictures that were filled in have such.
static std::string DecodeQuotedPrintable(std::string_view text) {
    std::string bytes;
    while (!text.empty()) {
        const char c = text.front();
        text.remove_prefix(1);
        unsigned char code = 0;
        if (c != '=') {
            bytes += c;
        } else if (text.starts_with("\r\n") || text.starts_with('\n')) {
            TakeLine(text);
        } else if (text.size() >= 2 && std::from_chars(text.data(), text.data() + 2, code, 16).ptr == text.data() + 2) {
            bytes += static_cast<char>(code);
            text.remove_prefix(2);
        } else {
            bytes += c;
        }
    }
    return bytes;
}

static void AddPart(TWebArchive& archive, TEntity part) {
    std::string bytes(part.body);
    if (part.IsEncodedAs(QUOTED_PRINTABLE))
        bytes = DecodeQuotedPrintable(bytes);
    else if (part.IsEncodedAs("base64"))
        bytes = QByteArray::fromBase64(QByteArray::fromStdString(bytes)).toStdString();

    if (archive.page.empty() && FindNoCase(part.headers["content-type"], "text/html") == 0) {
        archive.page = std::move(bytes);
        return;
    }
    if (const std::string& id = part.headers["content-id"]; id.size() > 2) // between "<" and ">"
        archive.parts.push_back({"cid:" + id.substr(1, id.size() - 2), bytes});
    if (const std::string& location = part.headers["content-location"]; !location.empty())
        archive.parts.push_back({location, std::move(bytes)});
}

// Empty when the file has only one part.
static std::string_view Boundary(std::string_view contentType) {
    static constexpr std::string_view KEY = "boundary=";
    const size_t key = FindNoCase(contentType, KEY);
    if (key == std::string_view::npos)
        return {};
    const std::string_view value = contentType.substr(key + KEY.size());
    return value.starts_with('"') ? value.substr(1, value.find('"', 1) - 1) : value.substr(0, value.find(';'));
}

// In their order. A file without parts is one by itself.
static std::vector<TEntity> ReadParts(std::string_view file) {
    TEntity whole = ReadEntity(file);
    const std::string_view boundary = Boundary(whole.headers["content-type"]);
    if (boundary.empty())
        return {whole};
    std::vector<TEntity> parts;
    const std::string separator = "--" + std::string(boundary);
    for (size_t start = whole.body.find(separator); start != std::string_view::npos;) {
        const size_t next = whole.body.find(separator, start + separator.size());
        std::string_view part = whole.body.substr(start, next - start);
        if (part.ends_with('\n')) // belongs to the separator
            part.remove_suffix(part.ends_with("\r\n") ? 2 : 1);
        TakeLine(part);
        parts.push_back(ReadEntity(part));
        start = next;
    }
    return parts;
}

TWebArchive ReadWebArchive(std::string_view file) {
    TWebArchive archive;
    for (const TEntity& part : ReadParts(file))
        AddPart(archive, part);
    if (archive.page.empty())
        archive.page = file;
    return archive;
}

std::string JoinCutLines(std::string_view file) {
    std::string joined;
    size_t taken = 0;
    for (const TEntity& part : ReadParts(file)) {
        if (part.body.empty() || !part.IsEncodedAs(QUOTED_PRINTABLE))
            continue;
        std::string_view body = part.body;
        const size_t start = body.data() - file.data();
        joined += file.substr(taken, start - taken);
        taken = start + body.size();
        while (!body.empty()) {
            const size_t cut = std::min(body.find('='), body.size());
            joined += body.substr(0, cut);
            body.remove_prefix(cut);
            if (body.starts_with("=\r\n") || body.starts_with("=\n")) {
                TakeLine(body);
            } else if (!body.empty()) {
                joined += '=';
                body.remove_prefix(1);
            }
        }
    }
    return joined.append(file.substr(taken));
}

const TWebArchive::TPart* TWebArchive::Find(std::string_view address) const {
    const std::string end = "/" + std::string(address);
    for (const TPart& part : parts)
        if (part.address == address || part.address.ends_with(end))
            return &part;
    return nullptr;
}
