#include "platform/ui/Application.h"

#include "platform/SettingNames.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/QtText.h"
#include "platform/ui/WindowQuestions.h"

#include <QApplication>
#include <QLibraryInfo>

#include <cassert>

static CApplication* TheApplication = nullptr;

CApplication::CApplication(const CResourceLibrary& resources, CSettings settings, std::unique_ptr<CQuestions> questions)
    : m_settings(std::move(settings)),
      m_questions(questions ? std::move(questions) : std::make_unique<CWindowQuestions>()) {
    assert(!TheApplication);
    TheApplication = this;
    SetCurrentResources(resources);
    SetAnsiCodePage(m_settings.GetInt(PROPERTIES_SECTION, "CodePage", AnsiCodePage()));
    if (m_toolkitTexts.load(QtText("qtbase_" + LoadText(IDS_TOOLKIT_LANGUAGE)),
                            QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&m_toolkitTexts);
    const auto tell = [this] {
        if (m_settings.OpenError())
            Questions().Tell({IDS_SETTINGS_NOT_OPENED, {m_settings.OpenError()->text}});
        else if (!m_settings.DamagedFile().empty())
            Questions().Tell({IDS_SETTINGS_DAMAGED, {m_settings.DamagedFile().string()}});
    };
    // When there is a window, and only as long as this object lives.
    QMetaObject::invokeMethod(&m_toolkitTexts, tell, Qt::QueuedConnection);
}

CApplication::~CApplication() {
    TheApplication = nullptr;
}

QWidget* CApplication::FrontWindow() const {
    if (QWidget* modal = QApplication::activeModalWidget())
        return modal;
    QWidget* active = QApplication::activeWindow();
    // The help can be closed while a dialog is open, and would take it along.
    if (active && active->testAttribute(Qt::WA_DeleteOnClose))
        active = active->parentWidget();
    return active ? active : m_mainWindow;
}

CApplication& Application() {
    assert(TheApplication);
    return *TheApplication;
}
