#include "services/RightsFile.h"

#include "common/Paths.h"
#include "common/Sha256.h"
#include "common/TextLists.h"
#include "platform/Resources.h"
#include "services/Ids.h"

#include <QPasswordDigestor>
#include <QRandomGenerator>
#include <QtEndian>

#include <algorithm>
#include <map>

namespace {

constexpr size_t RECORD_SIZE = 32;

// The record of the salt: this mark, the rounds in four bytes, the salt.
constexpr std::string_view SALT_MARK = "PBKDF2-1";
constexpr size_t SALT_OFFSET = SALT_MARK.size() + sizeof(uint32_t);
constexpr uint32_t ROUNDS = 100'000;
constexpr uint32_t MOST_ROUNDS = 100 * ROUNDS; // a damaged number must not freeze the program

// The record of the check: this mark, and the beginning of the digest of all records before it.
constexpr std::string_view CHECK_MARK = "SHA256-1";

constexpr std::array<const char*, ACCESS_RIGHTS.size()> RIGHT_NAMES = {"AP_MASTER", "AP_LAUNCH", "AP_PRODUCT",
                                                                       "AP_XRAYDB", "AP_CALIBRATION"};

const char* NameOf(EAccessRight right) {
    return RIGHT_NAMES[static_cast<size_t>(right)];
}

std::string ComputeRightDigest(const std::string& key, EAccessRight right) {
    return Sha256(NameOf(right) + ("/" + key));
}

std::string CheckRecord(std::string_view records) {
    return (std::string(CHECK_MARK) + Sha256(records)).substr(0, RECORD_SIZE);
}

} // namespace

CPasswordDigests::CPasswordDigests(const TPasswords& passwords) : m_rounds(ROUNDS) {
    while (m_salt.size() < RECORD_SIZE - SALT_OFFSET)
        m_salt += static_cast<char>(QRandomGenerator::system()->generate());
    std::map<std::string, std::string> keys;
    for (const EAccessRight right : ACCESS_RIGHTS) {
        const auto [entry, isNew] = keys.try_emplace(passwords[static_cast<size_t>(right)]);
        if (isNew)
            entry->second = DeriveKey(entry->first);
        m_digests.push_back(ComputeRightDigest(entry->second, right));
    }
}

std::string CPasswordDigests::DeriveKey(std::string_view password) const {
    // Every start tries the empty password, which is no secret and not worth the wait.
    if (password.empty())
        return m_salt;
    return QPasswordDigestor::deriveKeyPbkdf2(QCryptographicHash::Sha256, QByteArray(password.data(), password.size()),
                                              QByteArray::fromStdString(m_salt), static_cast<int>(m_rounds),
                                              RECORD_SIZE)
        .toStdString();
}

std::vector<EAccessRight> CPasswordDigests::RightsOf(std::string_view password) const {
    if (IsEmpty())
        return {};
    const std::string key = DeriveKey(password);
    std::vector<EAccessRight> rights;
    for (const EAccessRight right : ACCESS_RIGHTS)
        if (std::ranges::count(m_digests, ComputeRightDigest(key, right)) > 0)
            rights.push_back(right);
    return rights;
}

TResult<CPasswordDigests> CPasswordDigests::FromBytes(std::string_view bytes) {
    const std::string_view all = bytes;
    CPasswordDigests result;
    if (bytes.empty())
        return result;
    for (; bytes.size() >= RECORD_SIZE; bytes.remove_prefix(RECORD_SIZE)) {
        const std::string_view record = bytes.substr(0, RECORD_SIZE);
        if (record.starts_with(SALT_MARK)) {
            result.m_rounds = qFromLittleEndian<uint32_t>(record.data() + SALT_MARK.size());
            result.m_salt = record.substr(SALT_OFFSET);
        } else if (record.starts_with(CHECK_MARK)) {
            if (record != CheckRecord(all.substr(0, all.size() - bytes.size())))
                return MakeError(IDS_RIGHTS_FILE_DAMAGED);
        } else {
            result.m_digests.emplace_back(record);
        }
    }
    if (result.IsEmpty() || result.m_rounds == 0 || result.m_rounds > MOST_ROUNDS)
        return MakeError(IDS_RIGHTS_FILE_DAMAGED);
    return result;
}

std::string CPasswordDigests::Bytes() const {
    std::string bytes;
    for (const std::string& digest : m_digests)
        bytes += digest;
    char rounds[sizeof m_rounds];
    qToLittleEndian(m_rounds, rounds);
    bytes.append(SALT_MARK).append(rounds, sizeof rounds).append(m_salt);
    return bytes + CheckRecord(bytes);
}

std::filesystem::path GetRightsFilePath() {
    return DataRoot() / "Users" / "All.users";
}

std::filesystem::path GetRightsMarkPath() {
    return DataRoot() / "Passwords.txt";
}

std::vector<EAccessRight> LoadRightsMark() {
    const TResult<std::string> text = ReadWholeFile(GetRightsMarkPath());
    if (!text && text.Error().code == ERROR_FILE_MISSING)
        return {};
    std::vector<EAccessRight> rights;
    for (const EAccessRight right : ACCESS_RIGHTS)
        if (text && FindString(NameOf(right), SplitStringList(*text, "\r\n")))
            rights.push_back(right);
    return rights.empty() ? std::vector(ACCESS_RIGHTS.begin(), ACCESS_RIGHTS.end()) : rights;
}

TStatus SaveRightsMark(const std::vector<EAccessRight>& protectedRights) {
    if (protectedRights.empty())
        return FileExists(GetRightsMarkPath()) ? RemoveFile(GetRightsMarkPath()) : TStatus();
    std::string text;
    for (const EAccessRight right : protectedRights)
        text.append(NameOf(right)).append("\r\n");
    return ReplaceWholeFile(GetRightsMarkPath(), text);
}

std::optional<std::filesystem::path> PutFormerRightsFileAside() {
    const std::filesystem::path path = GetRightsFilePath();
    const TResult<std::string> bytes = ReadWholeFile(path);
    const bool isFormer =
        bytes && bytes->size() == ACCESS_RIGHTS.size() * RECORD_SIZE && bytes->find(SALT_MARK) == bytes->npos;
    if (!isFormer || !LoadRightsMark().empty())
        return std::nullopt;
    const std::filesystem::path aside = FreePathBeside(path, ".former");
    std::error_code error;
    std::filesystem::rename(path, aside, error);
    return error ? std::nullopt : std::optional(aside);
}

TResult<CPasswordDigests> LoadRightsFile(const std::filesystem::path& path) {
    const TResult<std::string> bytes = ReadWholeFile(path);
    if (bytes)
        return CPasswordDigests::FromBytes(*bytes);
    if (bytes.Error().code == ERROR_FILE_MISSING || bytes.Error().code == ERROR_FOLDER_MISSING)
        return CPasswordDigests();
    return bytes.Error();
}

TStatus SaveRightsFile(const std::filesystem::path& path, const CPasswordDigests& digests) {
    const TStatus created = CreateDirectoryPath(path.parent_path());
    return created ? ReplaceWholeFile(path, digests.Bytes()) : created;
}
