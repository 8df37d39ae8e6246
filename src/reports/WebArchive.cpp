#include "reports/WebArchive.h"

#include "common/TextFiles.h"
#include "common/TextSearch.h"
#include "platform/Text.h"

#include <QByteArray>

#include <charconv>
#include <map>

namespace {

// The file, and each of its parts, is header lines, an empty line and a body.
struct TEntity {
    std::map<std::string, std::string> headers; // by their names in lower case
    std::string_view body;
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
    const std::string& encoding = part.headers["content-transfer-encoding"];
    std::string bytes(part.body);
    if (EqualNoCase(encoding, "quoted-printable"))
        bytes = DecodeQuotedPrintable(bytes);
    else if (EqualNoCase(encoding, "base64"))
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

TWebArchive ReadWebArchive(std::string_view file) {
    TWebArchive archive;
    TEntity whole = ReadEntity(file);
    if (const std::string_view boundary = Boundary(whole.headers["content-type"]); boundary.empty()) {
        AddPart(archive, whole);
    } else {
        const std::string separator = "--" + std::string(boundary);
        for (size_t start = whole.body.find(separator); start != std::string_view::npos;) {
            const size_t next = whole.body.find(separator, start + separator.size());
            std::string_view part = whole.body.substr(start, next - start);
            TakeLine(part);
            AddPart(archive, ReadEntity(part));
            start = next;
        }
    }
    if (archive.page.empty())
        archive.page = file;
    return archive;
}

const TWebArchive::TPart* TWebArchive::Find(std::string_view address) const {
    const std::string end = "/" + std::string(address);
    for (const TPart& part : parts)
        if (part.address == address || part.address.ends_with(end))
            return &part;
    return nullptr;
}
