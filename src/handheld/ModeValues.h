#pragma once

#include "handheld/DataSet.h"
#include "handheld/ModeSettings.h"

// Takes the keys, values and files of a mode from the handheld, and remembers the first that is missing or invalid.
// From then on nothing more is fetched and results mean nothing, so that a whole mode can be read before Status is
// asked once.
class CModeValues {
  public:
    CModeValues(const CRapiConnection& device, THandheldDataSet dataSet);

    const TStatus& Status() const { return m_status; }
    void Fail(TError error);
    // Refuses the value unless the condition holds.
    void Require(bool condition, const THandheldKey& key, std::string_view name);

    template<class T>
    T Take(TResult<T> result) {
        if (result)
            return std::move(*result);
        Fail(result.Error());
        return {};
    }

    THandheldKey Key(const std::string& item, int levels);
    std::optional<THandheldKey> OptionalKey(const std::string& item, int levels);
    THandheldKey SubKey(const THandheldKey& key, std::string_view name);

    double Number(const THandheldKey& key, std::string_view name);
    std::string Text(const THandheldKey& key, std::string_view name); // not empty
    TElementList Elements(const THandheldKey& key, std::string_view name);
    // The atomic number that the name of a value or key stands for.
    int32_t Element(const THandheldKey& key, std::string_view symbol);
    // All values of a key whose names are terms like "(Fe,Cr)".
    std::vector<TEceCell> Cells(const THandheldKey& key);

    // The local copy of the file that a value names in the folder of an item; empty when it names none.
    std::filesystem::path File(const THandheldKey& key, std::string_view name, std::string_view item);
    THardwareProfile Profile();
    CImageData Picture(std::string_view item); // without data when the folder has none

  private:
    const CRapiConnection& m_device;
    THandheldDataSet m_dataSet;
    CFetchedFiles m_files;
    TStatus m_status;
};

// The regime of a pass, from its key and the regimes that this names. The data file and the parameters of escape and
// sum peaks go into the processing settings.
TModePassRegime ReadPassRegime(CModeValues& values, const THandheldKey& key, const std::string& modeItem,
                               const THardwareProfile& profile, TProcessingConditionSettings& processing);

// The key "Regression" of a branch.
TEceRegression ReadModeRegression(CModeValues& values, const THandheldKey& key);
