#include "measurement/MeasurementCopies.h"

#include "common/UserSettings.h"
#include "document/OpenSpectra.h"
#include "document/TempFiles.h"
#include "document/WyvDoc.h"

#include <algorithm>
#include <utility>

void CMeasurementCopies::OnBegin() {
    (void)Set(m_settings, IS_MEASURING, true);
}

// The program may die, and the instrument be switched off, before anybody has saved the measurement. The report does
// not wait until the copy is on the disk.
void CMeasurementCopies::OnEnd(int documentNumber) {
    (void)m_settings.DeleteValue(IS_MEASURING.section, IS_MEASURING.name);
    const CWyvDoc* document = m_spectra.Find(documentNumber);
    if (!document)
        return;
    if (!IsLast(*document))
        ReleaseLast();
    m_lastDocument = documentNumber;
    if (const auto copy = KeepCopy(m_settings, *document, EFlush::No, m_last))
        m_last = *copy;
}

void CMeasurementCopies::OnSpectrumChanged() {
    const CWyvDoc* last = m_last.empty() ? nullptr : m_spectra.Find(m_lastDocument);
    if (last && !IsPairUnsaved(*last))
        DeleteLast();
}

// The copy of the last measurement is brought up to date, and stays.
TStatus CMeasurementCopies::KeepReplaced(const CWyvDoc& document) {
    const bool isLast = IsLast(document);
    const auto kept = KeepCopy(m_settings, document, EFlush::Yes, isLast ? m_last : std::filesystem::path());
    if (!kept)
        return kept.Error();
    if (isLast)
        m_last.clear();
    return {};
}

// It may still be open and unsaved, or the user has closed it.
void CMeasurementCopies::ReleaseLast() {
    if (!m_spectra.Find(m_lastDocument))
        DeleteLast();
    m_last.clear();
}

void CMeasurementCopies::ForgetLast() {
    (void)m_settings.DeleteValue(IS_MEASURING.section, IS_MEASURING.name);
    DeleteLast();
}

bool CMeasurementCopies::IsLast(const CWyvDoc& document) const {
    return std::ranges::count(document.WithTwin(), m_spectra.Find(m_lastDocument)) > 0;
}

void CMeasurementCopies::DeleteLast() {
    if (!m_last.empty())
        DeleteCopy(m_settings, std::exchange(m_last, {}));
}
