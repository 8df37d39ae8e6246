#include "reports/ui/TemplatePrinting.h"

#include "common/Ids.h"
#include "common/Paths.h"
#include "platform/ui/NoticeDialogs.h"
#include "platform/ui/QtText.h"
#include "reports/Ids.h"
#include "reports/ReportSession.h"
#include "reports/TemplateEngine.h"
#include "reports/ui/WebPagePrint.h"
#include "services/TemporaryFiles.h"

#include <QPrinterInfo>
#include <QStandardPaths>
#include <QTemporaryDir>

namespace fs = std::filesystem;

static constexpr const char* OFFICE_NAME = "LibreOffice";
static constexpr const char* OFFICE_COMMANDS[] = {"libreoffice", "soffice"};
static constexpr const char* QUESTION_KEY = "custom_report_print";

static CQuestions& Questions(const CReportSession& session) {
    return session.Sources().services.questions;
}

// "RTF"
static std::string TemplateTypeName(const CReportSession& session) {
    return ToUpper(session.Template().extension.substr(1));
}

// Empty when there is none.
static fs::path FindOfficeProgram() {
    for (const char* command : OFFICE_COMMANDS)
        if (const QString path = QStandardPaths::findExecutable(QtText(command)); !path.isEmpty())
            return path.toStdString();
    return {};
}

// Empty when there is no default printer.
static std::string ChoosePrinterName() {
    return QPrinterInfo::defaultPrinterName().toStdString();
}

// The file is named as a saved report would be: the printer's queue shows that name.
static TResult<fs::path> FillInto(const QTemporaryDir& folder, const CReportSession& session) {
    if (!folder.isValid())
        return MakeError(IDS_TEMPLATE_NOT_FILLED, folder.errorString().toStdString());
    const std::string extension = session.Template().extension;
    const std::string name = ProposeReportFileName(session.Data(), extension);
    const fs::path file =
        fs::path(folder.path().toStdString()) / (name == extension ? LoadText(IDS_REPORT_WINDOW) + extension : name);
    if (const TStatus filled = session.FillCustomTemplate(file); !filled)
        return filled.Error();
    return file;
}

static void PrintWebPage(QWidget* parent, const CReportSession& session) {
    const QTemporaryDir folder;
    const TResult<fs::path> file = FillInto(folder, session);
    if (!file)
        return Questions(session).Tell(file.Error());
    const TResult<std::string> page = ReadWholeFile(*file);
    if (!page)
        return Questions(session).Tell({IDS_FILE_NOT_READ, {file->string(), page.Error().text}});
    CWebPagePrint(*page, {file->parent_path(), session.Template().path.parent_path()})
        .Print(parent, Questions(session), ProposeReportFileName(session.Data(), ".pdf"));
}

void PrintThroughOfficeProgram(QWidget* parent, const CReportSession& session, const fs::path& program,
                               const std::string& printer) {
    if (printer.empty())
        return Questions(session).Tell({IDS_NO_DEFAULT_PRINTER});
    const TMessageText question = Harmless(
        {IDS_ASK_PRINT_THROUGH_PROGRAM, {TemplateTypeName(session), OFFICE_NAME, printer}, EIcon::Information});
    if (CDoNotShowAgainDialog(parent, IDD_DO_NOT_SHOW_QUESTION, question, QUESTION_KEY, false).DoModal() != IDOK)
        return;

    QTemporaryDir folder;
    const TResult<fs::path> file = FillInto(folder, session);
    if (!file)
        return Questions(session).Tell(file.Error());
    if (const TStatus started = StartProgram(program, {"--pt", printer, file->string()}); !started)
        return Questions(session).Tell({IDS_PRINT_PROGRAM_NOT_STARTED, {OFFICE_NAME, started.Error().text}});
    folder.setAutoRemove(false);
    for (const fs::path& path : {*file, file->parent_path()})
        ScheduleFileDeletion(session.Sources().services.settings, path);
}

void ShellPrint(QWidget* parent, const CReportSession& session) {
    const std::optional<ETemplateKind> kind = TemplateKindOf(session.Template().path);
    if (kind == ETemplateKind::Html)
        return PrintWebPage(parent, session);
    const fs::path program = kind == ETemplateKind::Rtf ? FindOfficeProgram() : fs::path();
    if (program.empty())
        return Questions(session).Tell({IDS_NO_PRINT_PROGRAM, {TemplateTypeName(session)}});
    PrintThroughOfficeProgram(parent, session, program, ChoosePrinterName());
}
