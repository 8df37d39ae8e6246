#include "series/HallmarkingService.h"

#include "common/Ids.h"
#include "common/IniFile.h"
#include "platform/Questions.h"
#include "platform/Resources.h"
#include "series/HallmarkingJson.h"
#include "series/HttpRequest.h"
#include "series/Ids.h"

#include <QHostAddress>
#include <QStandardPaths>

namespace fs = std::filesystem;
using namespace std::chrono_literals;

fs::path BisServerFile() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
    return fs::path(folder.toStdString()) / "Tornhale" / "Hallmarking.ini";
}

TResult<TBisServerSettings> LoadBisServerSettings(const fs::path& file) {
    constexpr std::string_view SECTION = "VEDERORE";
    constexpr fs::perms OF_OTHERS = fs::perms::group_all | fs::perms::others_all;
    std::error_code error;
    if (!fs::exists(file, error))
        return TBisServerSettings();
    fs::permissions(file, OF_OTHERS, fs::perm_options::remove, error);
    if ((fs::status(file, error).permissions() & OF_OTHERS) != fs::perms::none)
        return MakeError(IDS_SERVICE_FILE_NOT_PRIVATE, file.string());
    const TResult<CIniFile> content = CIniFile::Load(file);
    if (!content)
        return MakeError(IDS_FILE_NOT_READ, file.string(), content.Error().text);
    return TBisServerSettings{content->Find(SECTION, "Server").value_or(""),
                              content->Find(SECTION, "Key").value_or("")};
}

namespace {

struct TServerUrl {
    std::string scheme; // in lower case
    std::string host;   // perhaps with a port
    std::string object;
};

} // namespace

static TServerUrl SplitServerUrl(std::string_view url) {
    constexpr std::string_view AFTER_SCHEME = "://";
    TServerUrl parts{"https"};
    if (const size_t end = url.find(AFTER_SCHEME); end < url.find('/')) {
        parts.scheme = ToLower(url.substr(0, end));
        url.remove_prefix(end + AFTER_SCHEME.size());
    }
    parts.host = url.substr(0, url.find_first_of("/?"));
    url.remove_prefix(parts.host.size());
    parts.object = (url.starts_with('/') ? "" : "/") + std::string(url);
    return parts;
}

TResult<QUrl> MakeJobUrl(std::string_view server, const TBisJobIdentity& job) {
    constexpr std::string_view PLACE = "%s";
    if (server.empty())
        return MakeError(IDS_SERVICE_SERVER_MISSING, BisServerFile().string());
    auto [scheme, host, object] = SplitServerUrl(server);
    for (const std::string& number : {job.requestNo, job.jobNo}) {
        // An encoded number holds no "%s" itself.
        if (const size_t place = object.find(PLACE); place != std::string::npos)
            object.replace(place, PLACE.size(), QByteArray::fromStdString(number).toPercentEncoding().toStdString());
    }
    const QUrl url(QString::fromStdString(scheme + "://" + host + object));
    if (!url.isValid() || url.host().isEmpty() || (scheme != "https" && scheme != "http"))
        return MakeError(IDS_SERVICE_SERVER_INVALID, BisServerFile().string());
    if (scheme == "http" && url.host() != u"localhost" && !QHostAddress(url.host()).isLoopback())
        return MakeError(IDS_SERVICE_NOT_ENCRYPTED, BisServerFile().string());
    return url;
}

// The service's message may be of any length, and may quote the request.
static TError ForUser(const TError& error, const std::string& key) {
    constexpr size_t LONGEST = 500;
    QString text = QString::fromStdString(error.text);
    text.replace(QString::fromStdString(key), QStringLiteral("***"));
    const std::string line = text.simplified().toStdString();
    return {error.code, CountCharacters(line) > LONGEST ? CutText(line, LONGEST) + "…" : line};
}

CBisService::CBisService(TSettingsSource settings) : m_settings(std::move(settings)) {
    m_deadline.setInterval(30s);
}

TResult<CBisService::TAccess> CBisService::FindAccess(const TBisJobIdentity& job) const {
    const TResult<TBisServerSettings> settings = m_settings();
    if (!settings)
        return settings.Error();
    if (settings->key.empty())
        return MakeError(IDS_SERVICE_KEY_MISSING, BisServerFile().string());
    const TResult<QUrl> url = MakeJobUrl(settings->server, job);
    return url ? TResult<TAccess>({*url, settings->key}) : url.Error();
}

TResult<TBisJob> CBisService::FetchJobSamples(const TBisJobIdentity& job) {
    const TResult<TAccess> access = FindAccess(job);
    if (!access)
        return access.Error();
    const std::string body = BuildJobRequestJson(job.userName, access->key);
    const THttpOutcome outcome = SendRequest("GET", access->url, body, m_deadline);
    TResult<std::vector<TBisJobSample>> samples =
        outcome.answer ? ParseJobSamplesResponse(*outcome.answer) : outcome.answer.Error();
    if (!samples)
        return ForUser(samples.Error(), access->key);
    return TBisJob{job, JoinEqualTags(std::move(*samples))};
}

CBisService::TPostOutcome CBisService::PostJobResults(const TBisJobIdentity& job,
                                                      std::span<const TBisReading> readings) {
    const TResult<TAccess> access = FindAccess(job);
    if (!access)
        return {EPosting::Refused, access.Error().text};
    const std::string body = BuildResultsJson(job.userName, access->key, readings);
    const THttpOutcome outcome = SendRequest("POST", access->url, body, m_deadline);
    const TStatus accepted = outcome.answer ? ParsePostResponse(*outcome.answer) : outcome.answer.Error();
    const TError error = accepted ? TError() : ForUser(accepted.Error(), access->key);
    if (!accepted && !outcome.isUncertain && error.code != ERROR_DAMAGED)
        return {EPosting::Refused, error.text};
    for (const TBisReading& reading : readings)
        m_articles.insert({job.requestNo, job.jobNo, reading.tagId});
    if (accepted)
        return {EPosting::Posted, {}};
    return {EPosting::MayHaveArrived, SafeFormat(LoadText(IDS_JOB_MAY_HAVE_ARRIVED), error.text)};
}

bool CBisService::MayHaveReadings(const TBisJobIdentity& job, const std::string& tagId) const {
    return m_articles.contains({job.requestNo, job.jobNo, tagId});
}

std::unique_ptr<CBisService> CreateBisService(CQuestions& questions) {
    const auto load = [] { return LoadBisServerSettings(BisServerFile()); };
    const TResult<TBisServerSettings> settings = load();
    if (!settings)
        questions.Tell(settings.Error());
    return settings && !settings->key.empty() ? std::make_unique<CBisService>(load) : nullptr;
}
