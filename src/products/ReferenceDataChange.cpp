#include "common/FindBy.h"
#include "platform/Resources.h"
#include "products/Ids.h"
#include "products/MethodDatabases.h"
#include "products/ProductSession.h"

#include <algorithm>

// What a method has computed with its reference database. A change of the data puts it out of date.
static bool HasResultsOfDatabase(const CProduct& product, const CProductMethod& method) {
    return method.Fit || method.HasACCoeffsToReset() ||
           std::ranges::any_of(product.IntensityRecords(), [&](const TElementValuesRecord& record) {
               return record.isSet && record.secondName == method.Name;
           });
}

bool CProductSession::DiscardWhatRestsOn(const std::filesystem::path& database, TMessageText question) {
    const auto uses = [&](const CProductMethod& method) { return SamePath(GetDatabasePath(method), database); };
    std::vector<CProduct*> users;
    std::set<std::string> imports;
    std::string calibrated;
    for (CProduct& product : m_registry.Products()) {
        const auto has = [&](auto what) {
            return std::ranges::any_of(std::as_const(product).Methods(),
                                       [&](const CProductMethod& method) { return uses(method) && what(method); });
        };
        if (has([&](const CProductMethod& method) { return HasResultsOfDatabase(product, method); }))
            users.push_back(&product);
        if (has([](const CProductMethod& method) { return method.Fit.has_value(); }))
            calibrated += "* " + product.GetName() + "\n";
        if (has(std::mem_fn(&CProductMethod::UsesEceRegression)) && !m_changedImports.contains(product.GetName())) {
            imports.insert(product.GetName());
            calibrated += "* " + SafeFormat(LoadText(IDS_IMPORTED_CALIBRATION_STAYS), product.GetName()) + "\n";
        }
    }
    question.arguments.emplace_back(calibrated);
    if (!calibrated.empty() &&
        (m_questions.Ask(question, EButtons::OkCancel) != EAnswer::Ok || !m_workplace.MayChangeReferenceData()))
        return false;

    const auto wait = m_questions.ShowWait();
    const auto discard = [&](CProduct& product) {
        for (CProductMethod& method : product.Methods())
            if (uses(method))
                product.OnInputsChanged(method);
    };
    for (auto user = users.begin(); user != users.end(); ++user) {
        CProduct without = **user;
        discard(without);
        if (m_folder.SaveProduct(without, m_registry))
            continue;
        while (user != users.begin()) // those before it get their files back
            m_folder.SaveProduct(**--user, m_registry);
        return false;
    }
    std::ranges::for_each(users, discard, [](CProduct* user) -> CProduct& { return *user; });
    m_changedImports.merge(imports);
    return true;
}
