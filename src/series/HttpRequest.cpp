#include "series/HttpRequest.h"

#include "platform/Resources.h"
#include "series/Ids.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

#include <algorithm>

std::string_view HttpStatusText(int status) {
    using TPhrase = std::pair<int, std::string_view>;
    // clang-format off
    static constexpr TPhrase PHRASES[] = {
        {100, "Continue"}, {101, "Switching Protocols"}, {102, "Processing"}, {103, "Early Hints"},

        {200, "OK"}, {201, "Created"}, {202, "Accepted"}, {203, "Non-Authoritative Information"}, {204, "No Content"},
        {205, "Reset Content"}, {206, "Partial Content"}, {207, "Multi-Status"}, {208, "Already Reported"},
        {226, "IM Used"},

        {300, "Multiple Choices"}, {301, "Moved Permanently"}, {302, "Found"}, {303, "See Other"},
        {304, "Not Modified"}, {305, "Use Proxy"}, {307, "Temporary Redirect"}, {308, "Permanent Redirect"},

        {400, "Bad Request"}, {401, "Unauthorized"}, {402, "Payment Required"}, {403, "Forbidden"}, {404, "Not Found"},
        {405, "Method Not Allowed"}, {406, "Not Acceptable"}, {407, "Proxy Authentication Required"},
        {408, "Request Timeout"}, {409, "Conflict"}, {410, "Gone"}, {411, "Length Required"},
        {412, "Precondition Failed"}, {413, "Content Too Large"}, {414, "URI Too Long"},
        {415, "Unsupported Media Type"}, {416, "Range Not Satisfiable"}, {417, "Expectation Failed"},
        {418, "I'm a teapot"}, {421, "Misdirected Request"}, {422, "Unprocessable Content"}, {423, "Locked"},
        {424, "Failed Dependency"}, {425, "Too Early"}, {426, "Upgrade Required"}, {428, "Precondition Required"},
        {429, "Too Many Requests"}, {431, "Request Header Fields Too Large"}, {451, "Unavailable For Legal Reasons"},

        {500, "Internal Server Error"}, {501, "Not Implemented"}, {502, "Bad Gateway"}, {503, "Service Unavailable"},
        {504, "Gateway Timeout"}, {505, "HTTP Version Not Supported"}, {506, "Variant Also Negotiates"},
        {507, "Insufficient Storage"}, {508, "Loop Detected"}, {510, "Not Extended"},
        {511, "Network Authentication Required"},
    };
    // clang-format on
    const auto phrase = std::ranges::find(PHRASES, status, &TPhrase::first);
    return phrase != std::end(PHRASES) ? phrase->second : "?";
}

namespace {

// When a connection closes without an answer, Qt silently sends the request again, unless it cannot read the body
// again.
class COneTimeBody final : public QIODevice {
  public:
    explicit COneTimeBody(std::string_view bytes) : m_left(bytes) { open(ReadOnly | Unbuffered); }

    bool WasRead() const { return m_wasRead; }

    bool isSequential() const override { return true; }
    qint64 bytesAvailable() const override { return std::ssize(m_left); }
    bool reset() override { return !m_wasRead; }

  private:
    qint64 readData(char* data, qint64 room) override {
        if (m_left.empty())
            return -1;
        const size_t count = m_left.copy(data, room);
        m_left.remove_prefix(count);
        m_wasRead = m_wasRead || count > 0;
        return static_cast<qint64>(count);
    }
    qint64 writeData(const char*, qint64) override { return -1; }

    std::string_view m_left;
    bool m_wasRead = false;
};

// An event loop that only excludes input would keep it, and an impatient second click would then send a second request.
class CInputDropper final : public QObject {
  public:
    CInputDropper() { QCoreApplication::instance()->installEventFilter(this); }

  private:
    bool eventFilter(QObject*, QEvent* event) override {
        const bool isClose = event->type() == QEvent::Close && event->spontaneous();
        if (isClose)
            event->ignore();
        return isClose || event->isInputEvent() || event->type() == QEvent::Shortcut;
    }
};

} // namespace

static QNetworkRequest MakeRequest(const QUrl& url, size_t length) {
    QNetworkRequest request(url);
    request.setHeader(QNetworkRequest::ContentTypeHeader, QByteArray("application/json"));
    request.setHeader(QNetworkRequest::ContentLengthHeader, static_cast<qlonglong>(length));
    request.setAttribute(QNetworkRequest::DoNotBufferUploadDataAttribute, true);
    // A redirection would hand the body to another host, or turn a POST into a GET.
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    request.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
    return request;
}

// Only these say that nothing was done. After a gateway's 504, for one, the server behind it may well have finished.
static bool IsRefusal(int status) {
    return status / 100 == 4 || status == 307 || status == 308;
}

THttpOutcome SendRequest(const char* verb, const QUrl& url, const std::string& body, QTimer& deadline) {
    constexpr int STATUS_OK = 200;
    constexpr size_t LARGEST_ANSWER = 16 << 20;

    COneTimeBody upload(body);
    QNetworkAccessManager network; // a new one, because a kept connection may have been closed meanwhile
    const std::unique_ptr<QNetworkReply> reply(network.sendCustomRequest(MakeRequest(url, body.size()), verb, &upload));

    std::string answer;
    {
        QEventLoop loop;
        QObject::connect(reply.get(), &QNetworkReply::readyRead, &loop, [&] {
            if (answer.size() <= LARGEST_ANSWER)
                answer += reply->readAll().toStdString();
            if (answer.size() > LARGEST_ANSWER)
                loop.quit();
        });
        QObject::connect(reply.get(), &QNetworkReply::finished, &loop, &QEventLoop::quit);
        QObject::connect(&deadline, &QTimer::timeout, &loop, &QEventLoop::quit);
        const CInputDropper dropper;
        deadline.start();
        if (!reply->isFinished())
            loop.exec();
        deadline.stop();
    }

    const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status != 0 && status != STATUS_OK)
        return {MakeError(IDS_SERVICE_STATUS, status, HttpStatusText(status)), !IsRefusal(status)};
    if (answer.size() > LARGEST_ANSWER)
        return {MakeError(IDS_SERVICE_ANSWER_TOO_LARGE), true};
    if (!reply->isFinished())
        return {MakeError(IDS_SERVICE_SILENT), upload.WasRead()};
    if (reply->error() == QNetworkReply::NoError)
        return {std::move(answer)};
    if (upload.WasRead()) // Qt has no words for that
        return {MakeError(IDS_SERVICE_CONNECTION_LOST), true};
    return {TError{ERROR_OWN_TEXT, reply->errorString().toStdString()}};
}
