#pragma once

#include "platform/Result.h"
#include "platform/Settings.h"

#include <filesystem>

class COpenSpectra;
class CWyvDoc;

// What the next start of the program finds when this one dies: a copy of the last measurement until it is saved, copies
// of those before it that were not, and whether one was running. See document/TempFiles.h.
class CMeasurementCopies {
  public:
    CMeasurementCopies(const CSettings& settings, const COpenSpectra& spectra)
        : m_settings(settings), m_spectra(spectra) {}

    void OnBegin();
    void OnEnd(int documentNumber);
    void OnSpectrumChanged(); // it may have been saved

    // Before another measurement takes the place of this document's, here or in the instrument.
    TStatus KeepReplaced(const CWyvDoc& document);
    // Another measurement is the last from now on.
    void ReleaseLast();
    // The last one is saved, or not wanted.
    void ForgetLast();

  private:
    bool IsLast(const CWyvDoc& document) const;
    void DeleteLast();

    CSettings m_settings;
    const COpenSpectra& m_spectra;
    int m_lastDocument = 0;       // where the last measurement was made
    std::filesystem::path m_last; // its copy, without an extension; empty when there is none
};
