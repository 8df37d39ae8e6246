#include "services/AccessRights.h"

#include "services/Ids.h"

namespace {

constexpr const char* SECTION = "Properties";
// Not 0 once passwords have been saved. It tells a new installation from one whose rights file was deleted.
constexpr const char* ROOT_LEVEL = "Root";
constexpr int32_t ROOT_WITH_PASSWORDS = 2;

// The higher the start-up level, the fewer rights are granted without a password.
constexpr int NEVER = 0;
constexpr int OPEN_LEVEL = 1;
constexpr int LOCKED_LEVEL = 3;

struct TAccessRight {
    int prompt;
    int highestLevel; // at which it is granted without a password
};

constexpr std::array<TAccessRight, ACCESS_RIGHTS.size()> RIGHTS = {{
    {IDS_ASK_MASTER_PASSWORD, NEVER},
    {IDS_ASK_LAUNCH_PASSWORD, 1},
    {IDS_ASK_PRODUCT_PASSWORD, 1},
    {IDS_ASK_XRAY_DATABASE_PASSWORD, 2},
    {IDS_ASK_CALIBRATION_PASSWORD, 2},
}};

} // namespace

CAccessRights::CAccessRights(CSettings settings, CQuestions& questions, TPasswordPrompt prompt)
    : m_settings(std::move(settings)), m_questions(questions), m_prompt(std::move(prompt)) {}

void CAccessRights::BuildAccessRights(int64_t level) {
    for (size_t i = 0; i < RIGHTS.size(); i++)
        m_granted[i] = RIGHTS[i].highestLevel != NEVER && level <= RIGHTS[i].highestLevel;
}

void CAccessRights::Load() {
    const std::filesystem::path path = GetRightsFilePath();
    const TResult<CPasswordDigests> digests = LoadRightsFile(path);
    m_digests = digests ? *digests : CPasswordDigests();
    m_defaultMasterPassword.reset();
    BuildAccessRights(LOCKED_LEVEL);

    if (!digests) {
        m_questions.Tell({IDS_RIGHTS_FILE_UNREADABLE, {path.string(), digests.Error().text}, EIcon::Stop});
    } else if (!m_digests.IsEmpty()) {
        UnlockRights("");
    } else if (const int64_t root = m_settings.GetInt(SECTION, ROOT_LEVEL); root != 0) {
        BuildAccessRights(root + 1);
        m_questions.Tell({IDS_RIGHTS_FILE_MISSING, {path.string()}, EIcon::Stop});
    } else {
        BuildAccessRights(OPEN_LEVEL);
        m_defaultMasterPassword = m_settings.GetText(SECTION, "DefaultMasterPassword", "quindo7");
    }
}

bool CAccessRights::CheckAccessRight(EAccessRight right) {
    while (!IsGranted(right)) {
        const std::optional<std::string> password = m_prompt(RIGHTS[static_cast<size_t>(right)].prompt);
        if (!password)
            return false;
        UnlockRights(*password);
    }
    return true;
}

void CAccessRights::UnlockRights(std::string_view password) {
    std::vector<EAccessRight> opened = m_digests.RightsOf(password);
    if (m_defaultMasterPassword == password)
        opened = {EAccessRight::Master};
    for (const EAccessRight right : opened) {
        if (right == EAccessRight::Master)
            m_granted.fill(true);
        SetRightGranted(right, true);
    }
}

TStatus CAccessRights::SetPasswords(const TPasswords& passwords) {
    const CPasswordDigests digests(passwords);
    if (const TStatus saved = SaveRightsFile(GetRightsFilePath(), digests); !saved)
        return saved;
    (void)m_settings.SetInt(SECTION, ROOT_LEVEL, ROOT_WITH_PASSWORDS); // the file protects without it
    m_digests = digests;
    m_defaultMasterPassword.reset();
    for (size_t i = 0; i < passwords.size(); i++)
        m_granted[i] = passwords[i].empty();
    return {};
}
