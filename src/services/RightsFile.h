#pragma once

#include "platform/Result.h"

#include <array>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class EAccessRight { Master, Launch, Product, XrayDatabase, EnergyScale };

constexpr std::array ACCESS_RIGHTS = {EAccessRight::Master, EAccessRight::Launch, EAccessRight::Product,
                                      EAccessRight::XrayDatabase, EAccessRight::EnergyScale};

// One for each right, in their order. An empty password leaves its right open to everybody.
using TPasswords = std::array<std::string, ACCESS_RIGHTS.size()>;

// Recognises passwords without holding them: a salted, slow digest for each right. Stored as records of 32 bytes in
// any order; one more record has the salt and the number of rounds, and the last one tells whether those before it are
// undamaged.
class CPasswordDigests {
  public:
    CPasswordDigests() = default; // recognises none
    explicit CPasswordDigests(const TPasswords& passwords);

    // Bytes after the last whole record are ignored.
    static TResult<CPasswordDigests> FromBytes(std::string_view bytes);
    std::string Bytes() const;

    bool IsEmpty() const { return m_digests.empty(); }
    std::vector<EAccessRight> RightsOf(std::string_view password) const;

  private:
    std::string DeriveKey(std::string_view password) const;

    std::string m_salt;
    uint32_t m_rounds = 0;
    std::vector<std::string> m_digests;
};

std::filesystem::path GetRightsFilePath();

// Whoever loses or deletes the rights file must not open what it protects. So a second file in the data folder notes
// which rights have a password.
std::filesystem::path GetRightsMarkPath();
// Empty when there is no such file: nothing is protected. All rights when it cannot be understood.
std::vector<EAccessRight> LoadRightsMark();
TStatus SaveRightsMark(const std::vector<EAccessRight>& protectedRights);

// Former versions of the program kept passwords in a form that this one cannot check. Their file makes room for new
// passwords. Gives its new name, and none when there is no such file, or when the mark says that one of this version
// has been here.
std::optional<std::filesystem::path> PutFormerRightsFileAside();

// A file that does not exist has no digests; one that cannot be read is an error.
TResult<CPasswordDigests> LoadRightsFile(const std::filesystem::path& path);
// Creates the folder too. On failure the old file is as it was.
TStatus SaveRightsFile(const std::filesystem::path& path, const CPasswordDigests& digests);
