#include "regression/RegressionBatch.h"

#include "platform/Files.h"
#include "products/ProductSession.h"
#include "regression/Ids.h"
#include "regression/MethodSolver.h"
#include "xraydata/Symbols.h"

std::filesystem::path CalibrationExportPath() {
    return DataRoot() / "SpraxRegressionCalibrationCoefs.csv";
}

std::string ExportRegressionCoefficientsCsv(const CProduct& product) {
    std::string text = ";Analytes\r\nSamples;";
    for (const TElementIndex element : product.GetElements())
        text += SafeFormat("%s (%d);;", ElementSymbol(element.AtomicNumber()), element.AtomicNumber());
    text += "\r\n";
    for (const CStandardSample& sample : product.Samples()) {
        text += sample.Name + ";";
        if (const TElementValues* values = product.FindIntensities(sample.Name, product.GetCurrentMethodName()))
            for (const TElementIndex element : product.GetElements())
                text += SafeFormat("%.6f;%.6f;", (*values)[element], sample.Certified[element]);
        text += "\r\n";
    }
    return text;
}

EBatchResult RunRegressionBatch(const TServices& services) {
    // The file of an earlier run must not pass for the result of this one, also while a message waits for its answer.
    const std::filesystem::path path = CalibrationExportPath();
    std::error_code ignored;
    std::filesystem::remove(path, ignored);

    CProduct* product = services.products.Registry().ActiveProduct();
    CProductMethod* method = product ? product->CurrentMethod() : nullptr;
    if (!method || !method->BaseModelOnFpaResults) {
        services.questions.Tell({IDS_BATCH_NEEDS_FPA_METHOD, {}, EIcon::Warning, IDS_BATCH_ERROR_TITLE});
        return EBatchResult::NotStarted;
    }
    product->InvalidateMethodIntensities(method->Name);
    method->Fit.reset();
    if (product->GetCertifiedElements().empty()) {
        services.questions.Tell({IDS_SOLVE_NOTHING_CERTIFIED});
        return EBatchResult::NotStarted;
    }

    if (!CMethodSolver(services, {}).RecalculateIntensities())
        return EBatchResult::Failed;
    const TStatus written = ReplaceWholeFile(path, StoredFromUtf8(ExportRegressionCoefficientsCsv(*product)));
    if (!written)
        services.questions.Tell({IDS_BATCH_FILE_NOT_WRITTEN, {path.string(), written.Error().text}});
    return written ? EBatchResult::Written : EBatchResult::Failed;
}
