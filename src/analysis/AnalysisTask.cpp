#include "analysis/AnalysisTask.h"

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
            return MakeError(51204, source.string());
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
    return status.badLine < 0 ? MakeError(51205, file.string()) : MakeError(51206, file.string(), status.badLine);
}

static TStatus LoadBackground(const CProductSettings& product, ECondition condition, TAnalysisConditionTask& task) {
    enum { NONE = 0, STORED = 2 };
    const int kind = product.GetInt(ESetting::BgSubtract, condition);
    if (kind == NONE)
        task.backgroundNorm = {ESpectrumNormalization::NoReference};
    if (kind != STORED)
        return {};
    task.backgroundNorm = ReadSettings<TCustomBgNorm>(product, condition);
    task.customBackground = ReadCustomBgSpectrum(product, condition);
    if (!task.customBackground && product.GetBinary(ESetting::CustomBgSpectrum, condition))
        return MakeError(51207);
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

std::string LoadFpaResultText(EFpaError code) {
    static constexpr int unknown = 51299;
    const int number = static_cast<int>(code);
    return LoadText(EFpaError::None <= code && code <= EFpaError::VoltagesDiffer ? unknown + number : unknown);
}
