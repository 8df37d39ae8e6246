#pragma once

#include "platform/Questions.h"
#include "platform/Settings.h"
#include "services/RightsFile.h"

#include <array>
#include <functional>
#include <optional>
#include <string>

// Shows the numbered text and gives the password that the user has typed; none when the user cancels.
enum class EPasswordPrompt { First, AfterWrongPassword };
using TPasswordPrompt = std::function<std::optional<std::string>(int promptText, EPasswordPrompt prompt)>;

// Which of the protected functions this run of the program may use. A right that a password has opened stays granted
// until the program ends, and the master right grants all others.
class CAccessRights {
  public:
    // Nothing is granted until Load.
    CAccessRights(CSettings settings, CQuestions& questions, TPasswordPrompt prompt);

    // Reads the rights file and grants what no password protects.
    void Load();

    // Asks for a password until the right is granted. False when the user gives up, and when the rights file is lost or
    // damaged, since no password could be right then: the user is told how to mend it.
    bool CheckAccessRight(EAccessRight right);
    bool CheckProductRight() { return CheckAccessRight(EAccessRight::Product); }
    bool CheckXrayDbRight() { return CheckAccessRight(EAccessRight::XrayDatabase); }
    bool CheckCalibrationRight() { return CheckAccessRight(EAccessRight::EnergyScale); }

    bool IsGranted(EAccessRight right) const { return m_granted[static_cast<size_t>(right)]; }
    void SetRightGranted(EAccessRight right, bool granted) { m_granted[static_cast<size_t>(right)] = granted; }
    // Grants every right that has this password.
    void UnlockRights(std::string_view password);

    // Replaces all passwords; afterwards exactly the rights without one are granted. On failure nothing has changed.
    TStatus SetPasswords(const TPasswords& passwords);

  private:
    CSettings m_settings;
    CQuestions& m_questions;
    TPasswordPrompt m_prompt;
    CPasswordDigests m_digests;
    std::optional<std::string> m_defaultMasterPassword; // holds until passwords are saved for the first time
    std::optional<TMessageText> m_fault;                // why no password can be checked
    std::array<bool, ACCESS_RIGHTS.size()> m_granted{};
};
