#pragma once

#include "common/PropertyStore.h"
#include "platform/Settings.h"
#include "profile/HardwareProfile.h"
#include "results/Concentrations.h"
#include "results/ImageData.h"
#include "results/UserFields.h"
#include "spectrum/AcquisitionTime.h"
#include "spectrum/Spectrum.h"

#include <optional>
#include <string>

// What a document knows of its measurement beside the spectrum record.
struct TDocumentProperties {
    std::string appVersion;
    std::optional<TLocalTime> acquisitionStart;
    int32_t acquisitionId = 0;
    std::string deviceSerial;
    std::string deviceDescription;
    TElementValueList extraElements;
    CImageData snapshot;
    std::string comment;
    std::string sampleName;
    TUserFieldValues userFields;
    bool calibrationAdjusted = false;
    std::string filterDescription;
    std::string collimatorDescription;
    int32_t measurementNumber = 0; // in a run, from 1; 0 outside a run. No file keeps it.
    bool operator==(const TDocumentProperties&) const = default;

    // Those alone that describe the sample, not its measurement.
    TDocumentProperties OfSample() const {
        return {.extraElements = extraElements, .comment = comment, .sampleName = sampleName, .userFields = userFields};
    }
    // Of those, what has changed between the two. False when that is nothing new here.
    bool TakeSampleEdits(const TDocumentProperties& before, const TDocumentProperties& after);
};

// The program's version and the instrument.
void DescribeInstrument(const THardwareProfile& profile, TDocumentProperties& properties);
// From the lines of the text file that the settings name under "AutoFields".
void FillAutomaticFields(const CSettings& settings, TUserFieldValues& values);

// Puts the properties, and the record's positions, temperatures and atmosphere, into the store of a spectrum file. Keys
// that other programs have written stay.
void StoreMetadata(const TDocumentProperties& properties, const TSpectrum& spectrum, CPropertyStore& store);
// The way back. The comment stays as it is when the store has none, and so does the record's task.
void LoadMetadata(const CPropertyStore& store, TDocumentProperties& properties, TSpectrum& spectrum);
