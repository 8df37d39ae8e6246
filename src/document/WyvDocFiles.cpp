#include "common/Paths.h"
#include "common/Sha256.h"
#include "common/UserSettings.h"
#include "document/DocumentFile.h"
#include "document/Ids.h"
#include "document/KeptCopies.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "platform/Resources.h"
#include "services/Changes.h"
#include "services/Services.h"
#include "spectrum/SpectrumFile.h"
#include "spectrum/SpectrumOperations.h"

#include <unistd.h>

// Opening, saving and closing a document.

bool CWyvDoc::OnOpenDocument(const std::filesystem::path& path) {
    const bool isLight = HasSpectrumExtension(path, true);
    if (!isLight && !HasSpectrumExtension(path, false)) {
        m_spectra.m_failures.push_back({path, {IDS_NO_SPECTRUM_EXTENSION}});
        return false;
    }
    const TResult<std::string> image = ReadWholeFile(path);
    TStoredComparison comparison;
    std::optional<TDocumentFile> file = image ? ReadDocumentFile(*image, path, comparison) : std::nullopt;
    if (!file || comparison.isTooLarge) {
        const int reason = file               ? IDS_COMPARISON_TOO_LARGE
                           : FileExists(path) ? IDS_SPECTRUM_NOT_OPENED
                                              : IDS_COMPARE_FILE_MISSING;
        m_spectra.m_failures.push_back({path, {reason, {path.string()}}});
        return false;
    }

    m_hasSpectrum = m_hasHeldCounts = true;
    m_spectrum = file->spectrum;
    m_spectrum.task = isLight ? SPECTRUM_TASK_LIGHT : SPECTRUM_TASK_MAIN;
    m_back = file->back;
    m_markedElements = std::move(file->markedElements);
    m_hasForeignMarks = !m_markedElements.empty();
    m_properties = std::move(file->properties);
    m_store = std::move(file->store);
    m_fileTime = GetFileTime(path).value_or(CurrentLocalTime());
    m_fileDigest = Sha256(*image);
    m_comparison.SetOwnFile(path);
    m_comparison.Load(std::move(comparison.entries), comparison.current, comparison.palette);
    (void)KeepSwitch(m_services.settings, DRAW_MODE, m_comparison.Own().DrawMode);
    m_incoming.EnsureCalibration();
    Rescale();
    m_incoming.UpdateProgress();
    return true;
}

// A twin may bear the name of a file that it has never written.
bool CWyvDoc::OwnsFile(const std::filesystem::path& path) const {
    return m_fileTime && !GetPathName().empty() && SamePath(GetPathName(), path);
}

bool CWyvDoc::HasFileChanged() const {
    const TResult<std::string> found = ReadWholeFile(GetPathName());
    return found && Sha256(*found) != m_fileDigest;
}

// `otherwise` is for an untitled document whose sample has no name either.
static std::string ProposeFileName(const CWyvDoc& document, const std::string& otherwise) {
    if (!document.GetTitle().starts_with(LoadText(IDS_UNTITLED_SPECTRUM)))
        return document.GetTitle();
    const std::string& sample = document.GetProperties().sampleName;
    return sample.empty() ? otherwise : sample + SpectrumExtension(document.IsLight());
}

bool CWyvDoc::Save() {
    if (!GetPathName().empty())
        return SaveWithTwin(GetPathName(), {}, true, EWrongExtension::Correct);
    return SaveWhereAsked(ProposeFileName(*this, ""), EWrongExtension::Correct);
}

bool CWyvDoc::DoSave(const std::filesystem::path& path) {
    return path.empty() ? SaveWhereAsked(ProposeFileName(*this, GetTitle()), EWrongExtension::Ask) : SaveToFile(path);
}

bool CWyvDoc::SaveToFile(const std::filesystem::path& path, bool saveTwin) {
    return SaveWithTwin(path, path, saveTwin, EWrongExtension::Ask);
}

bool CWyvDoc::SaveWhereAsked(std::string name, EWrongExtension wrongExtension) {
    const CStillOpen stillOpen(*this);
    const std::filesystem::path path = m_spectra.AskSavePath(
        {Get(m_services.settings, LAST_SAVE_FOLDER), FileNameOfSample(name), SpectrumExtension(IsLight()),
         IsLight() ? IDS_LIGHT_SPECTRUM_FILTER : IDS_SPECTRUM_FILTER});
    if (path.empty() || !stillOpen || !SaveWithTwin(path, path, true, wrongExtension))
        return false; // the next one does not begin in a folder that has refused this one
    (void)Set(m_services.settings, LAST_SAVE_FOLDER, path.parent_path() / "");
    return true;
}

// The name with the extension of the kind, as an existing file spells it.
static std::filesystem::path NameForKind(const std::filesystem::path& path, bool isLight) {
    if (HasSpectrumExtension(path, isLight))
        return path;
    const std::filesystem::path name = WithExtension(path, SpectrumExtension(isLight));
    const std::filesystem::path existing = FindPathNoCase(name);
    return existing.stem() == name.stem() ? existing : name;
}

static bool IsProtected(const std::filesystem::path& path) {
    return FileExists(path) && (IsReadOnly(path) || IsInUse(path) || access(path.c_str(), W_OK) != 0);
}

// Why nothing can be saved there; none when it can.
static std::optional<TMessageText> FindObstacle(const CSettings& settings, const std::filesystem::path& target) {
    const bool isDeletedLater = SamePath(target.parent_path(), CopiesFolder(settings));
    if (!isDeletedLater && !IsProtected(target))
        return std::nullopt;
    return TMessageText{isDeletedLater ? IDS_IN_FOLDER_OF_COPIES : IDS_FILE_NOT_WRITABLE, {target.string()}};
}

// All questions come before the first byte is written, so that a "No" leaves both files of a pair as they were.
bool CWyvDoc::SaveWithTwin(const std::filesystem::path& path, const std::filesystem::path& confirmed, bool saveTwin,
                           EWrongExtension wrongExtension) {
    const CStillOpen stillOpen(*this);
    CQuestions& questions = Questions();
    const auto agrees = [&](const TMessageText& question) { return questions.Confirm(question) && stillOpen; };
    const auto mayWrite = [&](const CWyvDoc& document, const std::filesystem::path& target) {
        if (const auto obstacle = FindObstacle(m_services.settings, target)) {
            questions.Tell(*obstacle);
            return false;
        }
        if (!FileExists(target) || target == confirmed)
            return true;
        if (!document.OwnsFile(target))
            return agrees({IDS_REPLACE_OTHER_FILE_QUESTION, {target.string()}, EIcon::Question});
        return !document.HasFileChanged() || agrees({IDS_REPLACE_CHANGED_FILE_QUESTION, {target.string()}});
    };

    const std::filesystem::path target = NameForKind(path, IsLight());
    const bool isPlainlyMeant = target == path || !HasFileExtension(path) || HasSpectrumExtension(path, false);
    if (!isPlainlyMeant && wrongExtension == EWrongExtension::Ask &&
        !agrees(Harmless({IDS_CORRECT_EXTENSION_QUESTION, {target.filename().string()}, EIcon::Question})))
        return false;
    if (!mayWrite(*this, target))
        return false;
    const std::filesystem::path twinTarget = m_twin ? NameForKind(target, !IsLight()) : "";
    const bool isTwinSaved = m_twin && !m_twin->IsModified() && m_twin->OwnsFile(twinTarget) && FileExists(twinTarget);
    saveTwin = saveTwin && m_twin && !isTwinSaved;
    if (saveTwin && !mayWrite(*m_twin, twinTarget))
        return false;
    const bool isWritten = Write(target) && (!saveTwin || !m_twin || m_twin->Write(twinTarget));
    // A result names its files. The message about a failure may have outlasted the document.
    if (stillOpen)
        for (CWyvDoc* each : WithTwin())
            each->CaptureDocumentInfo();
    return isWritten;
}

bool CWyvDoc::ReplaceFile(const std::filesystem::path& target, const std::string& image, const CWyvDoc* owner) const {
    if (const TStatus written = ReplaceWholeFile(target, image); !written) {
        Questions().Tell({IDS_SPECTRUM_NOT_SAVED, {target.string(), written.Error().text}});
        return false;
    }
    for (CWyvDoc* other : m_spectra.All())
        if (other != owner && other->OwnsFile(target)) {
            other->LoseFile();
            (void)other->KeepCopy();
        }
    return true;
}

// It is untitled and unsaved then, but keeps its title.
void CWyvDoc::LoseFile() {
    const std::string title = GetTitle();
    SetPathName({}, false);
    SetTitle(title);
    SetModified();
}

bool CWyvDoc::SaveCalculatedSpectrum(const TSpectrum& spectrum, const std::filesystem::path& path) const {
    const std::optional<TMessageText> obstacle = FindObstacle(m_services.settings, path);
    if (obstacle)
        Questions().Tell(*obstacle);
    CPropertyStore store;
    StoreMetadata({.deviceDescription = std::string(CALCULATED)}, spectrum, store);
    return !obstacle && ReplaceFile(path, SaveSpectrumToBuffer(spectrum, {}, store), nullptr);
}

// What a copy holds has never been saved, and the program would delete its file one day.
void CWyvDoc::LoseFileOfCopy() {
    if (const std::filesystem::path file = GetPathName();
        SamePath(file.parent_path(), CopiesFolder(m_services.settings))) {
        m_copy = file;
        PutOnList(m_services.settings, m_copy);
        LoseFile();
    }
}

bool CWyvDoc::Write(const std::filesystem::path& target) {
    CByteWriter comparison;
    WriteCompareBlock(comparison, m_comparison, target);
    TDocumentFile file{m_spectrum, m_back, m_markedElements, m_properties, m_store};
    const std::string image = WriteDocumentFile(file, comparison.Written());
    if (!ReplaceFile(target, image, this))
        return false;
    m_fileDigest = Sha256(image);
    m_store = std::move(file.store);
    m_fileTime = m_fileTime.value_or(CurrentLocalTime());
    m_comparison.SetOwnFile(target);
    SetPathName(target);
    SetModifiedFlag(false);
    if (!m_copy.empty())
        DeleteCopy(m_services.settings, std::exchange(m_copy, {}));
    Q_EMIT Changed();
    return true;
}

std::string CWyvDoc::MakeCopy() const {
    CByteWriter comparison;
    WriteEmptyCompareBlock(comparison, m_comparison.Palette());
    TDocumentFile file{m_spectrum, m_back, m_markedElements, m_properties, m_store};
    return WriteDocumentFile(file, comparison.Written());
}

std::filesystem::path CWyvDoc::CopyOfPair() const {
    return m_copy.empty() && m_twin ? m_twin->m_copy : m_copy;
}

TStatus CWyvDoc::KeepCopy(EFlush flush) {
    return KeepCopyIn(CopiesFolder(m_services.settings), flush);
}

TStatus CWyvDoc::KeepCopyIn(const std::filesystem::path& folder, EFlush flush) {
    const CWyvDoc& main = m_twin && IsLight() ? *m_twin : *this;
    const std::filesystem::path name = NameCopy(m_services.settings, folder, main, CopyOfPair());
    TStatus status;
    for (CWyvDoc* each : WithTwin()) {
        if (!each->IsModified() || GetMaxCount(each->m_spectrum) == 0)
            continue;
        const std::filesystem::path copy = name.string() + SpectrumExtension(each->IsLight());
        const TStatus written = WriteCopy(m_services.settings, copy, *each, flush);
        status = status ? written : status;
        if (!written)
            continue;
        if (const std::filesystem::path former = std::exchange(each->m_copy, copy); !former.empty() && former != copy)
            DeleteCopy(m_services.settings, former);
    }
    std::set<std::string> ofOpenDocuments;
    for (const CWyvDoc* each : m_spectra.All())
        ofOpenDocuments.insert(each->m_copy.stem());
    DeleteOldCopies(m_services.settings, ofOpenDocuments);
    return status;
}

bool CWyvDoc::OfferToSave() {
    if (!IsModified())
        return true;
    const CStillOpen stillOpen(*this);
    const EAnswer answer =
        Questions().Ask(Harmless({IDS_SAVE_SPECTRUM_QUESTION, {ProposeFileName(*this, GetTitle())}, EIcon::Question}),
                        EButtons::YesNoCancel);
    if (!stillOpen || answer != EAnswer::Yes)
        return stillOpen && answer == EAnswer::No;
    return GetPathName().empty() ? DoSave({}) : Save();
}

bool CWyvDoc::SaveModified() {
    if (IsAcquiring()) {
        const CStillOpen stillOpen(*this);
        if (Questions().Ask({IDS_STOP_AND_CLOSE_QUESTION}, EButtons::OkCancel) != EAnswer::Ok || !stillOpen)
            return false;
        StopAcquisition();
        if (!stillOpen)
            return false;
        if (!HasHeldCounts())
            return true; // there is nothing to save
    }
    return OfferToSave();
}

void CWyvDoc::DiscardAndClose() {
    const CStillOpen stillOpen(*this);
    StopAcquisition();
    if (stillOpen)
        m_spectra.Close(*this, false);
}

void CWyvDoc::OnCloseDocument() {
    StopAcquisition();
    Q_EMIT m_spectra.Closing(this);
    disconnect(&m_services.changes, nullptr, this, nullptr);
    if (!m_copy.empty())
        TakeOffList(m_services.settings, m_copy); // who has not saved it does not want it
    UnlinkTwin();
    m_spectra.ReleaseUntitledNumber(*this);
    (void)KeepSwitch(m_services.settings, OWN_SPECTRUM_ONLY, !m_comparison.IsDisplayOn());
}
