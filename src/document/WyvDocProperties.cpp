#include "common/ProgramVersion.h"
#include "common/TextFiles.h"
#include "common/UserSettings.h"
#include "document/WyvDoc.h"
#include "profile/ProfileTexts.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"

// What a document knows of its sample and its measurement, and its result.

TLocalTime CWyvDoc::GetSpectrumTime() const {
    return m_properties.acquisitionStart.value_or(m_fileTime.value_or(CurrentLocalTime()));
}

void CWyvDoc::StampAcquisitionStart() {
    SetProperty(&TDocumentProperties::acquisitionStart, std::optional(CurrentLocalTime()));
}

void CWyvDoc::StampDeviceInfo() {
    const THardwareProfile& profile = m_services.workplace.GetCurrentProfile();
    m_properties.appVersion = ProgramVersion().Text();
    m_properties.deviceSerial = profile.serial;
    m_properties.deviceDescription =
        SafeFormat("%s %s %s", profile.model, profile.det.type, FormatProfileFilterCode(profile));
    SetModified();
}

void CWyvDoc::SetAcquisitionId(int32_t id) {
    SetProperty(&TDocumentProperties::acquisitionId, id);
}

void CWyvDoc::SetSampleName(std::string name) {
    SetSampleProperty(&TDocumentProperties::sampleName, std::move(name));
}

void CWyvDoc::SetComment(std::string comment) {
    SetSampleProperty(&TDocumentProperties::comment, std::move(comment));
}

void CWyvDoc::SetUserFieldValues(TUserFieldValues values) {
    SetSampleProperty(&TDocumentProperties::userFields, std::move(values));
}

void CWyvDoc::SetExtraElements(TElementValueList elements) {
    SetSampleProperty(&TDocumentProperties::extraElements, std::move(elements));
}

void CWyvDoc::SetSnapshot(CImageData snapshot) {
    SetProperty(&TDocumentProperties::snapshot, std::move(snapshot));
}

void CWyvDoc::SetSampleIdentity(std::string sampleName, std::string comment, std::string_view title) {
    SetTitle(std::string(title) + SpectrumExtension(IsLight()));
    SetSampleName(std::move(sampleName));
    SetComment(std::move(comment));
    Q_EMIT Changed();
}

void CWyvDoc::FillAutomaticFields() {
    static constexpr size_t LONGEST_VALUE = 256;
    const CSettings& settings = m_services.settings;
    const int count = Get(settings, FIELDS_COUNT);
    const std::filesystem::path path = Get(settings, FIELDS_FILE);
    if (count <= 0 || path.empty())
        return;
    // The file belongs to another program, which may not have written it yet. That must not hold up a measurement.
    TResult<CTextFileIn> file = OpenTextFile(FindPathNoCase(path));
    if (!file)
        return;
    TUserFieldValues values = GetUserFieldValues();
    std::optional<std::string> line;
    for (int number = 1; number <= count && (line = file->ReadLine()); ++number)
        if (const std::string name = settings.GetText(FIELDS_FILE.section, SafeFormat("Field%dName", number));
            !name.empty())
            SetUserFieldValue(values, name, CutText(*line, LONGEST_VALUE));
    SetUserFieldValues(std::move(values));
}

void CWyvDoc::SetResult(const TExarResult& result) {
    m_result = result;
    m_hadAutomaticResult |= result.kind == EResultKind::Automatic;
    CaptureDocumentInfo(*m_result, *this);
    Q_EMIT Changed();
}

void CWyvDoc::ApplyResult(const TExarResult& result) {
    m_result = result;
    m_hadAutomaticResult |= result.kind == EResultKind::Automatic;
    ApplyDocumentInfo(*m_result, *this);
}

void CaptureDocumentInfo(TExarResult& result, const CWyvDoc& document) {
    const CWyvDoc* twin = document.GetTwin();
    const CWyvDoc& main = twin && document.IsLight() ? *twin : document;
    const std::string path = main.GetPathName().empty() ? main.GetTitle() : main.GetPathName().string();
    result.documentInfo = {.documentNumber = document.GetDocumentNumber(),
                           .acquisitionId = document.GetAcquisitionId(),
                           .path = path,
                           .displayName = twin ? SafeFormat("%s + %s", path, SpectrumExtension(true)) : path,
                           .sampleName = document.GetSampleName(),
                           .userFieldValues = document.GetUserFieldValues(),
                           .comment = document.GetComment(),
                           .time = document.GetSpectrumTime(),
                           .seriesNumber = document.GetMeasurementNumber(),
                           .extraElements = document.GetExtraElements(),
                           .logged = result.documentInfo.logged,
                           .isLogIncomplete = result.documentInfo.isLogIncomplete};
}

void ApplyDocumentInfo(const TExarResult& result, CWyvDoc& document) {
    const TResultDocumentInfo info = result.documentInfo; // a listener of the document may replace the result
    document.SetSampleName(info.sampleName);
    document.SetUserFieldValues(info.userFieldValues);
    document.SetComment(info.comment);
    document.SetExtraElements(info.extraElements);
}
