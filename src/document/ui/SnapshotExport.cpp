#include "document/ui/SnapshotExport.h"

#include "common/Paths.h"
#include "document/DocumentSettings.h"
#include "document/Ids.h"
#include "document/WyvDoc.h"
#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "services/Services.h"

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

std::filesystem::path ProposeSnapshotPath(const CWyvDoc& document) {
    if (!document.GetPathName().empty())
        return document.GetPathName();
    return ReadSaveFolder(document.Services().settings) / ReplaceInvalidFileNameChars(document.GetTitle());
}

void ExportSnapshot(CImageData picture, QWidget* parent, const std::filesystem::path& proposal) {
    const std::optional<std::filesystem::path> path = AskSavePath(picture, parent, proposal);
    if (path && !picture.WriteToFile(*path))
        Application().Questions().Tell({IDS_PICTURE_NOT_SAVED});
}
