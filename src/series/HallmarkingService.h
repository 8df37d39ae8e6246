#pragma once

#include "series/HallmarkingJob.h"

#include <QTimer>
#include <QUrl>

#include <functional>
#include <memory>
#include <set>

class CQuestions;

struct TBisServerSettings {
    std::string server; // an address in which the first two "%s" stand for the request number and the job number
    std::string key;    // a secret
};

// Holds "Key" and "Server" in its section "VEDERORE". It lies beside the user's settings but is no part of them, so
// that the key is in nothing that is exported or copied with them.
std::filesystem::path BisServerFile();

// The key is empty when the file is missing or has none. A file that others may read is closed to them first; an error
// when that fails.
TResult<TBisServerSettings> LoadBisServerSettings(const std::filesystem::path& file);

// Without a scheme, https. Refuses every address at which the key would leave this computer unencrypted.
TResult<QUrl> MakeJobUrl(std::string_view server, const TBisJobIdentity& job);

// What has become of readings that were to be posted.
enum class EPosting { Refused, MayHaveArrived, Posted };

// The client of the hallmarking service, for the user-interface thread. Its requests return when they have been
// answered or given up; see SendRequest. An error is one line, and never holds the key.
class CBisService {
  public:
    // Each request asks for them: a new key must not need a new start of the program, which would lose the results that
    // wait to be posted.
    using TSettingsSource = std::function<TResult<TBisServerSettings>()>;
    explicit CBisService(TSettingsSource settings);

    // An article that the service lists twice is there once.
    TResult<TBisJob> FetchJobSamples(const TBisJobIdentity& job);
    struct TPostOutcome {
        EPosting posting;  // of all readings
        std::string error; // why they are not known to be there
    };
    TPostOutcome PostJobResults(const TBisJobIdentity& job, std::span<const TBisReading> readings);
    // Whether some were posted, or may have arrived, since the program started. It does not matter who has fetched the
    // job, and how often.
    bool MayHaveReadings(const TBisJobIdentity& job, const std::string& tagId) const;

    // Runs during a request, and ends it.
    QTimer& Deadline() { return m_deadline; }

  private:
    struct TAccess {
        QUrl url;
        std::string key;
    };
    using TArticle = std::tuple<std::string, std::string, std::string>; // request number, job number, tag

    TResult<TAccess> FindAccess(const TBisJobIdentity& job) const;

    TSettingsSource m_settings;
    std::set<TArticle> m_articles; // of which the service may have readings
    QTimer m_deadline;
};

// Null on a computer without a key. When its file cannot be used, the user is told.
std::unique_ptr<CBisService> CreateBisService(CQuestions& questions);
