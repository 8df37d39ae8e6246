#include "platform/Files.h"
#include "platform/Text.h"

#include <QStandardPaths>

#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

namespace fs = std::filesystem;

fs::path PathFromStored(std::string_view stored) {
    std::string path(stored);
    std::ranges::replace(path, '\\', '/');
    return path;
}

std::string StoredPath(const fs::path& path) {
    std::string stored = path.string();
    std::ranges::replace(stored, '/', '\\');
    return stored;
}

bool SamePath(const fs::path& a, const fs::path& b) {
    // The usual case must cost little, since a path is compared with those of all open documents.
    struct stat fileA, fileB;
    if (stat(a.c_str(), &fileA) == 0 && stat(b.c_str(), &fileB) == 0)
        return fileA.st_dev == fileB.st_dev && fileA.st_ino == fileB.st_ino; // "a.wyv" and "A.wyv" may be two files
    const auto plain = [](const fs::path& path) {
        std::error_code error;
        std::string text = fs::absolute(PathFromStored(path.string()), error).lexically_normal().string();
        if (text.size() > 1 && text.ends_with('/'))
            text.pop_back();
        return text;
    };
    const std::string plainA = plain(a);
    const std::string plainB = plain(b);
    std::error_code error;
    if (plainA == plainB || !fs::exists(plainA, error) || !fs::exists(plainB, error))
        return EqualNoCase(plainA, plainB);
    return fs::equivalent(plainA, plainB, error);
}

// A directory_iterator would make a whole path of each entry, and a folder of results has thousands.
static std::optional<std::string> FindEntryNoCase(const fs::path& folder, const std::string& name) {
    const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(folder.c_str()), closedir);
    while (const dirent* entry = listing ? readdir(listing.get()) : nullptr)
        if (EqualNoCase(entry->d_name, name))
            return entry->d_name;
    return std::nullopt;
}

fs::path FindPathNoCase(const fs::path& path) {
    std::error_code error;
    if (fs::exists(path, error))
        return path;
    fs::path found;
    for (const fs::path& part : path) {
        if (fs::exists(found / part, error)) {
            found /= part;
            continue;
        }
        const std::optional<std::string> entry = FindEntryNoCase(found.empty() ? "." : found, part.string());
        if (!entry)
            return path;
        found /= *entry;
    }
    return found;
}

bool MatchesMask(std::string_view name, std::string_view mask) {
    if (mask == "*.*")
        return true;
    const std::u16string text = Utf16FromUtf8(ToLower(name));
    const std::u16string pattern = Utf16FromUtf8(ToLower(mask));
    size_t inText = 0;
    size_t inPattern = 0;
    size_t afterStar = std::u16string::npos;
    size_t starEnd = 0; // up to here the last star stands for the text
    while (inText < text.size()) {
        const char16_t wanted = inPattern < pattern.size() ? pattern[inPattern] : u'\0';
        if (wanted == u'*') {
            afterStar = ++inPattern;
            starEnd = inText;
        } else if (wanted == u'?' || wanted == text[inText]) {
            inText++;
            inPattern++;
        } else if (afterStar != std::u16string::npos) {
            inText = ++starEnd;
            inPattern = afterStar;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(u'*', inPattern) == std::u16string::npos;
}

fs::path DataRoot() {
    static const fs::path forAll = "/var/lib/tornhale/sprax4";
    if (const char* given = std::getenv("WYV_DATA_ROOT"); given && *given)
        return given;
    if (access(forAll.c_str(), W_OK | X_OK) == 0)
        return forAll;
    const QString own = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    return fs::path(own.toStdString()) / "Tornhale" / "Sprax4";
}

fs::path ProgramFolder() {
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).parent_path();
}

fs::path InstalledData() {
    return ProgramFolder() / "data";
}

TStatus ProvideInstalledFile(const fs::path& relative) {
    const fs::path target = DataRoot() / relative;
    std::error_code error;
    if (fs::exists(target, error))
        return {};
    const TResult<std::string> content = ReadWholeFile(InstalledData() / relative);
    if (!content)
        return content.Error();
    fs::create_directories(target.parent_path(), error);
    // The other program may be copying the same file.
    for (int attempts = 100;; attempts--) {
        const TStatus done = ReplaceWholeFile(target, *content);
        if (done || done.Error().code != ERROR_IN_USE || attempts == 0 || fs::exists(target, error))
            return fs::exists(target, error) ? TStatus() : done;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
}
