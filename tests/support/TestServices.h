#pragma once

#include "support/TestApplication.h"

#include "resources/WyvRes.h"
#include "services/DataFolders.h"
#include "services/ServiceObjects.h"

#include <cstdlib>

// Records what the main window would have shown.
class CRecordedNotices : public CNotices {
  public:
    struct TBalloon {
        int command;
        int text;          // its number
        std::string shown; // filled with its arguments
        EIcon icon;
        bool operator==(int number) const { return text == number; }
    };

    std::vector<TBalloon> balloons;
    std::vector<std::string> activities;
    std::string instrument;

    void ShowBalloon(int command, const TMessageText& message) override {
        if (message.text == 0 && message.arguments.empty())
            std::erase_if(balloons, [command](const TBalloon& balloon) { return balloon.command == command; });
        else
            balloons.push_back({command, message.text, FormatMessageText(message), message.icon});
    }
    void ShowActivity(std::string_view text) override { activities.emplace_back(text); }
    void ShowInstrument(std::string_view caption) override { instrument = caption; }
};

// Types prepared passwords, and cancels when there are no more.
struct TScriptedPasswords {
    std::deque<std::string> toType;
    std::vector<int> prompts; // the numbers of the texts that were shown

    TPasswordPrompt Prompt() {
        return [this](int text, EPasswordPrompt) -> std::optional<std::string> {
            prompts.push_back(text);
            if (toType.empty())
                return std::nullopt;
            const std::string password = toType.front();
            toType.pop_front();
            return password;
        };
    }
};

// An empty data root for one scope.
class CTemporaryDataRoot {
  public:
    CTemporaryDataRoot() { setenv(VARIABLE, m_folder.Path().c_str(), 1); }
    ~CTemporaryDataRoot() { setenv(VARIABLE, m_former.c_str(), 1); }

    const std::filesystem::path& Path() const { return m_folder.Path(); }

  private:
    static constexpr const char* VARIABLE = "WYV_DATA_ROOT";

    std::string m_former = DataRoot().string();
    CTemporaryFolder m_folder;
};

// The services as they are after the first start of a new installation: the default product is active, its reference
// database open, and every right but the master's granted. It holds the test's one CApplication, so windows work too.
// Links.cmake: set(LINKS services_fixture).
class CTestServices : public CTestApplication {
  public:
    explicit CTestServices(ELaunchMode mode = ELaunchMode::Normal)
        : CTestApplication(WyvRes()), m_objects(Settings(), Questions(), m_notices, mode, m_passwords.Prompt(), {}) {
        EXPECT_TRUE(ProvideInstalledData());
        m_objects.rights.Load();
        EXPECT_TRUE(m_objects.products.LoadProducts());
    }

    TServices& Services() { return m_objects.services; }
    operator TServices&() { return m_objects.services; }

    CRecordedNotices& Notices() { return m_notices; }
    // To see a right refused: Services().rights.SetRightGranted(right, false).
    TScriptedPasswords& Passwords() { return m_passwords; }
    CProduct& ActiveProduct() { return *m_objects.products.Registry().ActiveProduct(); }

  private:
    CTemporaryDataRoot m_dataRoot;
    CRecordedNotices m_notices;
    TScriptedPasswords m_passwords;
    TServiceObjects m_objects;
};
