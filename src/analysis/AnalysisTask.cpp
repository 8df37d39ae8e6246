#include "analysis/AnalysisTask.h"

#include "analysis/Ids.h"
#include "platform/Resources.h"
#include "xraydata/XRayDataFile.h"

static TStatus LoadDataSet(const std::filesystem::path& source, ECondition condition, CReferenceDatabase& database,
                           TAnalysisTask& task) {
    std::shared_ptr<const TXRayDataSet>& dataSet = task.conditions[static_cast<size_t>(condition)].dataSet;
    if (source.empty())
        return {};
    if (source != ACTIVE_DATABASE) {
        TResult<TXRayDataSet> file = ReadXRayDataFile(source);
        if (!file)
            return MakeError(IDS_XRAY_DATA_FILE_NOT_READ, source.string());
        dataSet = std::make_shared<const TXRayDataSet>(std::move(*file));
        return {};
    }
    const auto data = database.GetXrayData();
    if (!data)
        return data.Error();
    // The data live as long as one of their data sets is in use.
    if (condition == ECondition::Main) {
        dataSet = {*data, &(*data)->Usual};
        task.associations = (*data)->Associations;
    } else {
        dataSet = {*data, &(*data)->Light};
        task.strangers = (*data)->Strangers;
    }
    return {};
}

static TStatus LoadElementParameters(const std::filesystem::path& file, TElementParameters& parameters) {
    if (file.empty())
        return {};
    const TListStatus status = ReadElementParameters(parameters, file);
    if (status)
        return {};
    return status.badLine < 0 ? MakeError(IDS_ELEMENT_PARAMETERS_NOT_OPENED, file.string())
                              : MakeError(IDS_ELEMENT_PARAMETERS_BAD_LINE, file.string(), status.badLine);
}

static TStatus LoadBackground(const CProductSettings& product, ECondition condition, TAnalysisConditionTask& task) {
    const auto kind = product.GetEnum<EBgSubtract>(ESetting::BgSubtract, condition);
    if (kind == EBgSubtract::None)
        task.backgroundNorm = {ESpectrumNormalization::NoReference};
    if (kind != EBgSubtract::Stored)
        return {};
    task.backgroundNorm = ReadSettings<TCustomBgNorm>(product, condition);
    task.customBackground = ReadCustomBgSpectrum(product, condition);
    if (!task.customBackground && product.GetBinary(ESetting::CustomBgSpectrum, condition))
        return MakeError(IDS_BACKGROUND_SPECTRUM_DAMAGED);
    return {};
}

TResult<TAnalysisTask> BuildAnalysisTask(const TProcessingSettings& processing, const CProductSettings& product,
                                         CReferenceDatabase& database) {
    TAnalysisTask task;
    task.profile = &product.GetProfile();
    for (const TElementValue& line : processing.spuriousIntensities)
        task.spuriousIntensities.push_back({line.number, line.value, 1});

    for (const ECondition condition : {ECondition::Main, ECondition::Light}) {
        const TProcessingConditionSettings& settings = processing.For(condition);
        TAnalysisConditionTask& block = task.conditions[static_cast<size_t>(condition)];
        block.escapeSum = settings.escapeSum;
        if (const TStatus status = LoadDataSet(settings.xrayDataSource, condition, database, task); !status)
            return status.Error();
        if (const TStatus status = LoadElementParameters(settings.elementParametersFile, block.elementParameters);
            !status)
            return status.Error();
        if (const TStatus status = LoadBackground(product, condition, block); !status)
            return status.Error();
    }
    return task;
}
