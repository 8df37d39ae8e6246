#include "document/WyvDoc.h"

// What a document knows of its sample and its measurement, and its result.

TLocalTime CWyvDoc::GetSpectrumTime() const {
    return m_properties.acquisitionStart.value_or(m_fileTime.value_or(CurrentLocalTime()));
}

void CWyvDoc::EditProperties(const std::function<void(TDocumentProperties&)>& edit) {
    const TDocumentProperties former = m_properties;
    edit(m_properties);
    if (m_properties == former)
        return;
    if (m_twin && m_twin->m_properties.TakeSampleEdits(former, m_properties))
        m_twin->SetModified();
    SetModified();
}

void CWyvDoc::SetResult(const TExarResult& result, const TShownResult& shown) {
    m_result = result;
    m_hadAutomaticResult |= result.kind == EResultKind::Automatic;
    CaptureDocumentInfo(*m_result, *this);
    m_shownResult.Set(shown);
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
    const TDocumentProperties& properties = document.GetProperties();
    result.documentInfo = {.documentNumber = document.GetDocumentNumber(),
                           .acquisitionId = properties.acquisitionId,
                           .path = path,
                           .displayName = twin ? SafeFormat("%s + %s", path, SpectrumExtension(true)) : path,
                           .sampleName = properties.sampleName,
                           .userFieldValues = properties.userFields,
                           .comment = properties.comment,
                           .time = document.GetSpectrumTime(),
                           .seriesNumber = properties.measurementNumber,
                           .extraElements = properties.extraElements,
                           .logged = result.documentInfo.logged,
                           .isLogIncomplete = result.documentInfo.isLogIncomplete};
}

void ApplyDocumentInfo(const TExarResult& result, CWyvDoc& document) {
    document.EditProperties([&info = result.documentInfo](TDocumentProperties& properties) {
        properties.sampleName = info.sampleName;
        properties.userFields = info.userFieldValues;
        properties.comment = info.comment;
        properties.extraElements = info.extraElements;
    });
}
