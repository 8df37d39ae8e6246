#include "regression/MethodEditor.h"

#include "common/Numbers.h"
#include "document/Ids.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"
#include "xraydata/Symbols.h"

#include <algorithm>

static TMessageText Refusal(int text, std::vector<TTextArgument> arguments = {}) {
    return {text, std::move(arguments)};
}

// Of one of the four ends of the energy windows.
static TElementValues CProductMethod::*EnergiesOf(EMethodField field) {
    switch (field) {
    case EMethodField::NormMin:
        return &CProductMethod::NormWindowMin;
    case EMethodField::NormMax:
        return &CProductMethod::NormWindowMax;
    case EMethodField::IntensityMin:
        return &CProductMethod::IntensityWindowMin;
    default:
        return &CProductMethod::IntensityWindowMax;
    }
}

bool CMethodEditor::CanEdit(EMethodField field) const {
    const TMethodAbilities can = Abilities();
    switch (field) {
    case EMethodField::MaxTerms:
        return can.editMaxTerms;
    case EMethodField::Total:
        return can.editTotal;
    case EMethodField::NormMin:
    case EMethodField::NormMax:
        return can.editNormWindow;
    default:
        return can.editIntensityWindow;
    }
}

std::string CMethodEditor::FieldText(EMethodField field) const {
    const std::optional<TElementIndex> element = SelectedElement();
    if (const auto typed = m_typed.find(field); typed != m_typed.end())
        return typed->second;
    if (field == EMethodField::Total)
        return FormatShortNumber(m_method.NormalizeTotal);
    if (!element)
        return {};
    if (field == EMethodField::MaxTerms)
        return std::to_string(SelectedAnalyte() ? m_method.MaxTerms[*element] : 0);
    return FormatDoubleFixed((m_method.*EnergiesOf(field))[*element], 3);
}

void CMethodEditor::TypeField(EMethodField field, std::string text) {
    if (!CanEdit(field))
        return;
    m_typed[field] = std::move(text);
    if (field != EMethodField::Total)
        DiscardFit();
}

std::optional<TFieldError> CMethodEditor::CommitField(EMethodField field) {
    const auto typed = m_typed.find(field);
    if (typed == m_typed.end())
        return std::nullopt;
    const std::optional<TMessageText> refusal = field == EMethodField::MaxTerms ? TakeMaxTerms(typed->second)
                                                : field == EMethodField::Total  ? TakeTotal(typed->second)
                                                                                : TakeEnergy(field, typed->second);
    // A wrong text in a field that has gone out of use could never be corrected, and is dropped.
    if (refusal && CanEdit(field))
        return TFieldError{field, *refusal};
    m_typed.erase(typed);
    return std::nullopt;
}

std::optional<TFieldError> CMethodEditor::CommitFields() {
    while (!m_typed.empty())
        if (std::optional<TFieldError> error = CommitField(m_typed.begin()->first))
            return error;
    return std::nullopt;
}

std::optional<TFieldError> CMethodEditor::CheckWindows() {
    if (!Abilities().editModel || m_method.BaseModelOnFpaResults)
        return std::nullopt;
    for (const TElementIndex element : m_product.GetElements()) {
        const bool isNormWrong = NormUsesEnergyWindow(m_method.Norm[element]) &&
                                 !(m_method.NormWindowMin[element] < m_method.NormWindowMax[element]);
        const bool isIntensityWrong = IntensityKindUsesWindow(m_method.Inputs[element]) &&
                                      !(m_method.IntensityWindowMin[element] < m_method.IntensityWindowMax[element]);
        if (!isNormWrong && !isIntensityWrong)
            continue;
        SelectElement(element);
        return TFieldError{isIntensityWrong ? EMethodField::IntensityMin : EMethodField::NormMin,
                           Refusal(IDS_METHOD_WINDOW_REVERSED, {ElementSymbol(element.AtomicNumber())})};
    }
    return std::nullopt;
}

// There cannot be more terms than the type of regression knows, nor more than samples to determine them.
int CMethodEditor::MaxTermLimit() const {
    const TElementIndex analyte = *SelectedAnalyte();
    const int inputs = static_cast<int>(m_product.GetElements().size()) + 1; // with the constant
    // The analyte's own intensity times each input, and the constant; or every product of two inputs.
    const int terms =
        m_method.RegressionType[analyte] == ERegressionType::OwnTermFirst ? inputs + 1 : inputs * (inputs + 1) / 2;
    const auto samples = std::ranges::count_if(
        m_product.Samples(), [&](const CStandardSample& sample) { return sample.IsCertified(analyte); });
    return std::min(terms, static_cast<int>(samples));
}

std::optional<TMessageText> CMethodEditor::TakeMaxTerms(const std::string& text) {
    const std::optional<int32_t> count = ParseInt(text);
    if (!count)
        return Refusal(IDS_METHOD_TERMS_NO_INTEGER);
    if (*count < 1 || *count > MaxTermLimit())
        return Refusal(IDS_METHOD_TERMS_OUT_OF_RANGE, {1, MaxTermLimit()});
    m_method.MaxTerms[*SelectedAnalyte()] = *count;
    m_method.SetFullTermMatrices(m_product.GetElements());
    return std::nullopt;
}

std::optional<TFieldError> CMethodEditor::StepMaxTerms(int steps) {
    if (std::optional<TFieldError> error = CommitField(EMethodField::MaxTerms); error || !Abilities().editMaxTerms)
        return error;
    const int32_t former = m_method.MaxTerms[*SelectedAnalyte()];
    if (const int32_t count = std::clamp(former + steps, 1, MaxTermLimit()); count != former)
        TypeField(EMethodField::MaxTerms, std::to_string(count));
    return CommitField(EMethodField::MaxTerms);
}

std::optional<TMessageText> CMethodEditor::TakeEnergy(EMethodField field, const std::string& text) {
    const std::optional<double> energy = ParseDouble(text);
    if (!energy)
        return Refusal(IDS_NOT_A_NUMBER);
    if (*energy < 0)
        return Refusal(IDS_METHOD_ENERGY_NEGATIVE);
    if (std::exchange((m_method.*EnergiesOf(field))[*SelectedElement()], *energy) != *energy)
        DiscardFit();
    return std::nullopt;
}

// The total is kept as its field shows it.
std::optional<TMessageText> CMethodEditor::TakeTotal(const std::string& text) {
    const std::optional<double> typed = ParseDouble(text);
    if (!typed)
        return Refusal(IDS_NOT_A_NUMBER);
    const double total = ParseDouble(FormatShortNumber(*typed)).value_or(0);
    if (total <= 0)
        return Refusal(IDS_METHOD_TOTAL_NOT_POSITIVE);
    m_method.NormalizeTotal = total;
    return std::nullopt;
}
