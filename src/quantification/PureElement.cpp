#include "quantification/PureElement.h"

#include "quantification/FpaSolver.h"

TStatus ComputeFpa100Intensities(TXRayDataSet& dataSet, int32_t number) {
    TFpaInput job;
    job.Spectra.push_back({.DataSet = &dataSet});
    job.Elements.push_back({number, 0, 1.0});
    TFpaResults results;
    const EFpaError error = RunFpa(job, {EFpaRunMode::TheoreticalLines}, {}, results);
    if (error != EFpaError::None)
        return MakeError(error);
    for (const TFpaLineResult& line : results.Lines)
        dataSet.CharacterLines[line.Line - dataSet.CharacterLines.data()].Intensity = line.Ratio;
    return {};
}
