#include "products/ProductFile.h"

#include "platform/Text.h"
#include "products/ProductRecords.h"
#include "products/ProductVersions.h"
#include "products/RegressionData.h"
#include "results/DamagedNames.h"

#include <algorithm>
#include <iterator>

static constexpr const char* REGISTRY = "[PRODUCT-REGISTRY]";
static constexpr int32_t FIRST_VERSION = 10;

// Units by their numbers in the file. A unit without one is written as "1"; the settings then say what it is.
static constexpr const char* UNITS[] = {"%", "‰", "µg/g", "ppm", "g/t", "µm", "g/m2", "1", "karat", "mg/l"};
static constexpr int32_t OTHER_UNIT = 7;

static int32_t UnitIdFromSymbol(std::string_view symbol) {
    const auto unit = std::find(std::begin(UNITS), std::end(UNITS), symbol);
    return unit == std::end(UNITS) ? OTHER_UNIT : static_cast<int32_t>(unit - UNITS);
}

static const char* UnitSymbolFromId(int32_t id) {
    return UNITS[0 <= id && id < std::ssize(UNITS) ? id : OTHER_UNIT];
}

static std::vector<TElementIndex> ReadElements(CByteReader& stream) {
    const int32_t count = stream.ReadCount(ELEMENT_COUNT);
    std::array<int32_t, ELEMENT_COUNT> places{};
    stream.Values(places);
    std::vector<TElementIndex> elements;
    for (int32_t i = 0; i < count; i++) {
        const std::optional<TElementIndex> element = TElementIndex::FromPlace(places[i]);
        if (!element)
            stream.Fail();
        else if (std::ranges::find(elements, *element) == elements.end())
            elements.push_back(*element);
    }
    return elements;
}

// Old products do not store their voltages and task type. They are taken from the standard samples.
static void TakeConditionsFromSamples(CProduct& product) {
    bool has[2] = {};
    for (const ECondition condition : {ECondition::Main, ECondition::Light}) {
        if (const std::optional<double> voltage = GetCommonVoltage(product, condition))
            product.Settings().SetReal(ESetting::Voltage, *voltage, condition);
        has[static_cast<int>(condition)] =
            std::any_of(product.Samples().begin(), product.Samples().end(),
                        [&](const CStandardSample& sample) { return sample.GetSpectrum(condition); });
    }
    product.Settings().SetEnum(ESetting::TaskType, !has[1] ? TASK_MAIN : has[0] ? TASK_BOTH : TASK_LIGHT);
}

// Settings that had another default or another form when the product was made.
static void CompleteOldSettings(CProductSettings& settings) {
    const int32_t created = GetProductVersion(settings, EProductVersion::Created);
    if (0 < created && created < 0x40200)
        for (const ESetting setting : {ESetting::FullArtefacts, ESetting::PreciseComputing})
            if (settings.GetText(setting).empty())
                settings.SetFlag(setting, false);
    const std::string smart = settings.Store().GetString("Spectrum Processing", "LE.Smart");
    if (ParseInt(smart) == 0 && !ParseDouble(settings.GetText(ESetting::LeMinFraction)))
        settings.SetReal(ESetting::LeMinFraction, 0);
}

// Brings a product that was read from a file of an earlier version up to date.
static void ModernizeProduct(CProduct& product, int32_t version, const TProductPaths& paths) {
    CProductSettings& settings = product.Settings();
    if (version < 15) {
        const std::string unit = product.GetMeasurementUnit();
        settings.SetText(ESetting::MeasurementUnit, "");
        product.SetMeasurementUnit(unit);
    }
    if (version < 19) {
        product.InvalidateAllIntensities();
        for (CProductMethod& method : product.Methods())
            method.Databases = {paths.defaultDatabase};
    }
    const int32_t savedBy = GetProductVersion(settings, EProductVersion::Modified);
    if (savedBy < FIRST_WITH_CONDITIONS)
        TakeConditionsFromSamples(product);
    CompleteOldSettings(settings);
    SetProductVersion(settings, EProductVersion::Modified, ProgramFlatVersion());
    SetPrevFlatVerModified(settings, savedBy);
    CheckWeightedRegression(product);
}

EProductRead ReadProduct(CProduct& product, std::string_view file, const TProductPaths& paths,
                         const std::shared_ptr<CProductBytes>& source) {
    if (file.empty())
        return EProductRead::Empty;
    CByteReader stream(file);
    const auto version = stream.Read<int32_t>();
    if (version > PRODUCT_FILE_VERSION)
        return EProductRead::TooNew;
    if (version < FIRST_VERSION)
        return stream.IsGood() ? EProductRead::TooOld : EProductRead::Damaged;
    // If a count is damaged, the loop ends at the end of the file.
    const auto repeat = [&stream](auto read) {
        for (auto count = stream.Read<int32_t>(); count > 0 && stream.IsGood(); count--)
            read();
    };

    CProductSettings& settings = product.Settings();
    settings.SetText(ESetting::MeasurementUnit, UnitSymbolFromId(stream.Read<int32_t>()));
    product.ChangeElements(ReadElements(stream));
    // The stored number and name are skipped: the name is that of the file, and the number follows from the name.
    std::string text;
    stream.Skip(4);
    stream.Text(text);

    const auto tube = [&](ECondition condition) {
        return TTubeSettings{settings.GetReal(ESetting::Current, condition),
                             settings.GetReal(ESetting::Voltage, condition)};
    };
    const auto readSample = [&, main = tube(ECondition::Main), light = tube(ECondition::Light)] {
        return ReadSample(stream, version, main, light, source);
    };
    repeat([&] { product.AddSample(readSample()); });
    std::vector<CProductMethod> methods;
    repeat([&, analytes = product.GetCertifiedElements()] {
        methods.push_back(ReadMethod(stream, version, analytes, paths.folder));
    });
    stream.Text(text);
    stream.Text(product.SelectedSample);
    std::vector<TElementValuesRecord> intensities;
    repeat([&] { ExchangeElementValues(stream, intensities.emplace_back()); });
    if (version >= 286 && stream.Read<int32_t>() != 0)
        product.SetACReferenceSample(readSample());
    // A new reference sample would reset the factors of methods that the product already has.
    for (CProductMethod& method : methods) {
        method.Name = MarkDamagedName(method.Name, [&](const auto& name) { return !product.FindMethod(name); });
        product.AddMethod(std::move(method));
    }
    product.SelectMethod(MarkDamagedName(text));
    for (TElementValuesRecord& record : intensities) {
        record.secondName = MarkDamagedName(record.secondName);
        product.AddIntensityRecord(std::move(record));
    }
    if (!stream.IsGood() || product.Methods().empty())
        return EProductRead::Damaged;

    CPropertyStore stored;
    if (version >= 263)
        ExchangePropertyBlock(stream, REGISTRY, stored);
    if (!stream.IsGood())
        return EProductRead::BadSettings;
    settings.Merge(stored);
    if (version < 263)
        for (const EProductVersion which : {EProductVersion::Created, EProductVersion::Modified})
            SetProductVersion(settings, which, 0);
    if (product.IsDefaultProduct())
        settings.SetOwnProfile(nullptr);
    ModernizeProduct(product, version, paths);
    return EProductRead::Read;
}

TResult<std::string> WriteProduct(const CProduct& product, const std::filesystem::path& folder) {
    const std::vector<TElementIndex> analytes = product.GetCertifiedElements();
    const auto fits = [&](const CProductMethod& method) {
        return method.TermMatrices.size() == analytes.size() &&
               std::all_of(analytes.begin(), analytes.end(),
                           [&](TElementIndex element) { return method.TermMatrices.contains(element); });
    };
    if (product.Methods().empty())
        return TError{ERROR_OWN_TEXT, "NO METHODS"};
    if (!std::all_of(product.Methods().begin(), product.Methods().end(), fits))
        return TError{ERROR_OWN_TEXT, "WRONG CERTIFIED"};

    CByteWriter stream;
    const auto writeAll = [&stream](const auto& items, auto write) {
        stream.Value(static_cast<int32_t>(items.size()));
        for (const auto& item : items)
            write(item);
    };
    TStatus samples;
    const auto writeSample = [&](const CStandardSample& sample) {
        if (samples)
            samples = WriteSample(stream, sample);
    };
    stream.Value(PRODUCT_FILE_VERSION);
    stream.Value(UnitIdFromSymbol(product.GetMeasurementUnit()));
    stream.Value(static_cast<int32_t>(product.GetElements().size()));
    std::array<int32_t, ELEMENT_COUNT> places{};
    std::ranges::transform(product.GetElements(), places.begin(), &TElementIndex::Place);
    stream.Values(places);
    stream.Value(product.GetNumber());
    stream.Text(product.GetName());
    writeAll(product.Samples(), writeSample);
    writeAll(product.Methods(), [&](const CProductMethod& method) { WriteMethod(stream, method, analytes, folder); });
    stream.Text(product.GetCurrentMethodName());
    stream.Text(product.SelectedSample);
    writeAll(product.IntensityRecords(),
             [&](const TElementValuesRecord& record) { ExchangeElementValues(stream, record); });
    stream.Value(static_cast<int32_t>(product.GetACReferenceSample().has_value()));
    if (product.GetACReferenceSample())
        writeSample(*product.GetACReferenceSample());
    ExchangePropertyBlock(stream, REGISTRY, product.Settings().Store());
    if (!samples)
        return samples.Error();
    return stream.Written();
}
