#include "document/ui/SnapshotExport.h"

#include "common/Paths.h"
#include "common/UserSettings.h"
#include "document/Ids.h"
#include "document/SpectrumNames.h"
#include "platform/Document.h"
#include "platform/Questions.h"
#include "platform/Resources.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"

#include <QMimeDatabase>

std::optional<std::filesystem::path> AskSavePath(const CImageData& picture, QWidget* parent,
                                                 const std::filesystem::path& proposal) {
    // The extension may come from a file of somebody else.
    const std::string extension = ReplaceInvalidFileNameChars(picture.extension);
    const std::filesystem::path file = WithExtension(proposal, extension);
    const std::string type =
        QMimeDatabase().mimeTypeForFile(QtText(file.string()), QMimeDatabase::MatchExtension).comment().toStdString();
    CSafeFileDialog dialog(EFileDialog::Save, extension, file,
                           SafeFormat(LoadText(IDS_PICTURE_FILTER), type, extension, extension), parent);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetPathName()) : std::nullopt;
}

std::filesystem::path ProposeSnapshotPath(const CDocument& document, const CSettings& settings) {
    if (!document.GetPathName().empty())
        return document.GetPathName();
    return std::filesystem::path(Get(settings, LAST_SAVE_FOLDER)) / FileNameOfSample(document.GetTitle());
}

void ExportSnapshot(CQuestions& questions, CImageData picture, QWidget* parent, const std::filesystem::path& proposal) {
    const std::optional<std::filesystem::path> path = AskSavePath(picture, parent, proposal);
    if (path && !picture.WriteToFile(*path))
        questions.Tell({IDS_PICTURE_NOT_SAVED});
}
