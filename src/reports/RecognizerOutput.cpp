#include "reports/RecognizerOutput.h"

#include "common/Csv.h"
#include "common/Numbers.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "reports/Ids.h"
#include "results/OutputSettings.h"

#include <numeric>

static TStringList FormatAlloyMatchRow(const TAlloyMatch& match, std::string_view decimalSymbol) {
    static constexpr size_t longestStandards = 511;
    const auto percent = [&](double share) {
        return ConvertDecimalPoint(FormatDoubleFixed(share * 100, 1), decimalSymbol);
    };
    TStringList standards;
    for (const TAlloyStandardRef& standard : match.standards)
        standards.push_back(standard.name);
    return {percent(MatchPercent(match.score)), match.name, percent(1 - match.unmeasuredMaximum),
            JoinNames(standards, ", ", "...", longestStandards)};
}

// So many that the limits are exact, and that the measured content stands on the right side of those it was compared
// with.
static int DecimalsOf(const TAlloyElementMatch& element) {
    static constexpr int FEWEST = 2;
    static constexpr int MOST = 5;
    const auto percent = [](double share) { return share * 100; };
    for (int decimals = FEWEST; decimals < MOST; decimals++) {
        const auto shown = [&](double share) { return RoundToStep(percent(share), DecimalStep(decimals)); };
        const auto isExact = [&](double limit) { return AreClose(shown(limit), percent(limit), 1e-9, 1e-9); };
        const auto keepsOrder = [&](double limit) {
            return (element.measured < limit) == (shown(element.measured) < shown(limit)) &&
                   (element.measured > limit) == (shown(element.measured) > shown(limit));
        };
        if (isExact(element.minimum) && isExact(element.maximum) && keepsOrder(element.adjustedMinimum) &&
            keepsOrder(element.adjustedMaximum))
            return decimals;
    }
    return MOST;
}

static TStringList FormatElementMatchRow(const TAlloyElementMatch& element, std::string label,
                                         std::string_view decimalSymbol) {
    using enum EElementMatchStatus;
    static constexpr int statusTexts[] = {IDS_MATCH_NOT_CONSIDERED, IDS_MATCH_MISSING,       IDS_MATCH_BELOW_MINIMUM,
                                          IDS_MATCH_WITHIN_LIMITS,  IDS_MATCH_ABOVE_MAXIMUM, IDS_MATCH_NOT_IN_GRADE};
    const auto number = [&](bool exists, const std::string& text) {
        return exists ? ConvertDecimalPoint(text, decimalSymbol) : "-";
    };
    const bool isInGrade = element.status != NotInGrade;
    const int decimals = DecimalsOf(element);
    return {std::to_string(element.atomicNumber),
            std::move(label),
            number(isInGrade, FormatLimitsText(element.minimum, element.maximum, decimals)),
            number(isInGrade && element.status != NotConsidered,
                   FormatLimitsText(element.adjustedMinimum, element.adjustedMaximum, decimals)),
            number(element.measured != 0, FormatDoubleFixed(element.measured * 100, decimals)),
            LoadText(statusTexts[static_cast<size_t>(element.status)])};
}

CRecognizerOutput::CRecognizerOutput(std::vector<TAlloyMatch> matches, TElementLabel elementLabel)
    : m_matches(std::move(matches)), m_elementLabel(std::move(elementLabel)) {
    SortMatches();
    Select(0);
}

TStringList CRecognizerOutput::MatchCaptions() {
    return {LoadText(IDS_MATCH_PERCENTAGE), LoadText(IDS_MATCH_GRADE), LoadText(IDS_MATCH_COVERAGE),
            LoadText(IDS_MATCH_STANDARDS)};
}

TStringList CRecognizerOutput::ElementCaptions() {
    return {LoadText(IDS_MATCH_ATOMIC_NUMBER),   LoadText(IDS_MATCH_ELEMENT),  LoadText(IDS_MATCH_LIMITS),
            LoadText(IDS_MATCH_ADJUSTED_LIMITS), LoadText(IDS_MATCH_MEASURED), LoadText(IDS_MATCH_STATUS)};
}

std::vector<TStringList> CRecognizerOutput::MatchRows() const {
    std::vector<TStringList> rows;
    for (const TAlloyMatch& match : m_matches)
        rows.push_back(FormatAlloyMatchRow(match, "."));
    return rows;
}

std::vector<TStringList> CRecognizerOutput::ElementRows(std::string_view decimalSymbol) const {
    std::vector<TStringList> rows;
    if (const TAlloyMatch* match = Selected())
        for (const TAlloyElementMatch& element : match->elements)
            rows.push_back(FormatElementMatchRow(element, m_elementLabel(element.atomicNumber), decimalSymbol));
    return rows;
}

void CRecognizerOutput::Select(size_t row) {
    m_selected = row;
    SortElements();
}

void CRecognizerOutput::SortMatchesBy(int column) {
    m_matchOrder = m_matchOrder.Clicked(column);
    SortMatches();
}

void CRecognizerOutput::SortElementsBy(int column) {
    m_elementOrder = m_elementOrder.Clicked(column);
    SortElements();
}

void CRecognizerOutput::SortMatches() {
    std::vector<size_t> order(m_matches.size());
    std::iota(order.begin(), order.end(), 0);
    const auto sortBy = [&](auto key) { m_matchOrder.Sort(order, [&](size_t row) { return key(m_matches[row]); }); };
    switch (m_matchOrder.column) {
    case MATCH_PERCENTAGE:
        sortBy([](const TAlloyMatch& match) { return -match.score; });
        break;
    case MATCH_NAME:
        sortBy([](const TAlloyMatch& match) { return std::string_view(match.name); });
        break;
    case MATCH_COVERAGE:
        sortBy([](const TAlloyMatch& match) { return -match.unmeasuredMaximum; });
        break;
    case MATCH_STANDARDS:
        sortBy([](const TAlloyMatch& match) {
            std::vector<std::u16string> names;
            for (const TAlloyStandardRef& standard : match.standards)
                names.push_back(Utf16FromUtf8(standard.name));
            return names;
        });
    }
    std::vector<TAlloyMatch> sorted;
    for (const size_t row : order)
        sorted.push_back(std::move(m_matches[row]));
    m_matches = std::move(sorted);
    m_selected = std::ranges::find(order, m_selected) - order.begin();
}

void CRecognizerOutput::SortElements() {
    if (!Selected())
        return;
    using TElement = TAlloyElementMatch;
    const auto sortBy = [&](auto key) { m_elementOrder.Sort(m_matches[m_selected].elements, key); };
    switch (m_elementOrder.column) {
    case ELEMENT_NUMBER:
        return sortBy(&TElement::atomicNumber);
    case ELEMENT_LABEL:
        return sortBy([&](const TElement& element) { return m_elementLabel(element.atomicNumber); });
    case ELEMENT_LIMITS:
        return sortBy([](const TElement& element) { return element.minimum + element.maximum; });
    case ELEMENT_ADJUSTED_LIMITS:
        return sortBy([](const TElement& element) { return element.adjustedMinimum + element.adjustedMaximum; });
    case ELEMENT_MEASURED:
        return sortBy(&TElement::measured);
    case ELEMENT_STATUS:
        return sortBy(&TElement::status);
    }
}

std::string CRecognizerOutput::ClipboardText(std::string_view decimalSymbol) const {
    if (!Selected())
        return {};
    const TStringList captions = MatchCaptions();
    const TStringList values = FormatAlloyMatchRow(*Selected(), decimalSymbol);
    std::string text;
    for (size_t i = 0; i < captions.size(); i++)
        text += captions[i] + ":\t" + values[i] + "\r\n";
    text += "\r\n" + JoinStringList(ElementCaptions(), '\t') + "\r\n";
    for (const TStringList& row : ElementRows(decimalSymbol))
        text += JoinStringList(row, '\t') + "\r\n";
    return text + "\r\n";
}
