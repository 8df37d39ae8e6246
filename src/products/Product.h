#pragma once

#include "products/ProductMethod.h"
#include "products/ProductSettings.h"
#include "products/StandardSample.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

constexpr const char* DEFAULT_PRODUCT = "Default";
constexpr const char* DEFAULT_METHOD = "Default";

// One analytical application: the elements that it determines, its standard samples, the methods fitted on them, their
// intensities and all settings. Names of samples and methods are compared with regard to case. A pointer or reference
// to a sample, a method or a record of intensities lives until one of its kind is added or removed.
//
// An element that a standard sample certifies is an analyte of every method; the operations below keep this true.
class CProduct {
  public:
    // With the settings of a new product for the present instrument.
    CProduct(std::string name, const CWorkplace& workplace);

    const std::string& GetName() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    int32_t GetNumber() const;     // 12 of "Product_12", 0 of other names
    bool IsDefaultProduct() const; // named "Default" in any letter case

    CProductSettings& Settings() { return m_settings; }
    const CProductSettings& Settings() const { return m_settings; }
    std::string GetMeasurementUnit() const { return m_settings.GetText(ESetting::MeasurementUnit); }
    // Converts the totals of the methods; certified contents keep their numbers.
    void SetMeasurementUnit(const std::string& unit);
    // The default product has no profile of its own.
    void SetInstrumentProfile(const THardwareProfile* profile);
    // Takes over all settings of another product, or adds them to its own.
    void CopySettingsFrom(const CProduct& other);
    void MergeSettingsFrom(const CProduct& other);
    void EnableFullArtefactsAndPreciseComputing();

    // The elements in the product's order.
    const std::vector<int>& GetElements() const { return m_elements; }
    // False, and nothing changed, when an index is no element. Fits go when the analytes change.
    bool ChangeElements(const std::vector<int>& elements);
    // Those that a standard sample certifies, in the same order: the analytes.
    std::vector<int> GetCertifiedElements() const;

    const std::vector<CStandardSample>& Samples() const { return m_samples; }
    const CStandardSample* FindSample(std::string_view name) const;
    void AddSample(CStandardSample sample);
    // With its intensities and exclusions; all fits go.
    void RemoveSample(const std::string& name);
    void RemoveAllSamples(bool withACReference);
    void SortSamples();
    // NOT_CERTIFIED takes a certified content away.
    void SetSampleConcentration(const std::string& name, int element, double value);
    void SetSampleCertifiedError(const std::string& name, int element, double value);
    std::string SelectedSample; // in the calibration's windows

    const std::vector<CProductMethod>& Methods() const { return m_methods; }
    std::vector<CProductMethod>& Methods() { return m_methods; }
    // The method that measurements use; null without one.
    const CProductMethod* CurrentMethod() const;
    CProductMethod* CurrentMethod();
    std::string GetCurrentMethodName() const;
    CProductMethod* FindMethod(std::string_view name);
    // A method with the defaults of this product, not yet added.
    CProductMethod MakeMethod(std::string name) const;
    // Makes it the current one.
    void AddMethod(CProductMethod method);
    // An unknown name leaves no current method.
    bool SelectMethod(std::string_view name);
    // Leaves no current method.
    void RemoveMethod(std::string_view name);
    // Its intensities follow.
    void RenameCurrentMethod(const std::string& name);
    bool IsMethodNameTaken(std::string_view name) const; // by another than the current one
    int32_t GetHighestMethodNumber() const;
    void SortMethods();
    void ClearAllMethodFits();

    // Intensities of a standard sample for a method.
    const std::vector<TElementValuesRecord>& Intensities() const { return m_intensities; }
    const TElementValuesRecord* FindIntensities(std::string_view sample, std::string_view method) const;
    void SetIntensities(const std::string& sample, const std::string& method, const TElementValues& values);
    void InvalidateIntensities();
    void InvalidateIntensities(std::string_view method);
    void RemoveSampleIntensities(std::string_view sample);
    void RemoveMethodIntensities(std::string_view method);

    // Accuracy control: a sample that is measured again later to tell how the instrument has changed. While its
    // intensities are computed it stands among the standard samples under AC_REFERENCE_NAME.
    const std::optional<CStandardSample>& GetACReferenceSample() const { return m_acReference; }
    void SetACReferenceSample(CStandardSample sample);
    void ClearACReference();
    void BeginACReferenceUse();
    void EndACReferenceUse();

    // The product is written when the program ends.
    bool SaveAtExit = false;

  private:
    friend class CProductFile;

    std::string m_name;
    CProductSettings m_settings;
    std::vector<int> m_elements;
    std::vector<CStandardSample> m_samples;
    std::vector<CProductMethod> m_methods;
    std::optional<size_t> m_currentMethod;
    std::vector<TElementValuesRecord> m_intensities;
    std::optional<CStandardSample> m_acReference;
};

constexpr const char* AC_REFERENCE_NAME = "*:AC:*";
