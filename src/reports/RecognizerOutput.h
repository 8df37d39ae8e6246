#pragma once

#include "alloys/AlloyRecognizer.h"
#include "common/TextLists.h"
#include "reports/SortMode.h"

#include <functional>

// The grades that a recognition has found and, for one of them, the comparison element by element, as sorted texts.
class CRecognizerOutput {
  public:
    enum EMatchColumn { MATCH_PERCENTAGE, MATCH_NAME, MATCH_COVERAGE, MATCH_STANDARDS };
    enum EElementColumn {
        ELEMENT_NUMBER,
        ELEMENT_LABEL,
        ELEMENT_LIMITS,
        ELEMENT_ADJUSTED_LIMITS,
        ELEMENT_MEASURED,
        ELEMENT_STATUS
    };
    using TElementLabel = std::function<std::string(int32_t atomicNumber)>;

    // The best grade comes first and is selected; its base element comes first.
    CRecognizerOutput(std::vector<TAlloyMatch> matches, TElementLabel elementLabel);

    static TStringList MatchCaptions();
    static TStringList ElementCaptions();
    std::vector<TStringList> MatchRows() const;
    std::vector<TStringList> ElementRows(std::string_view decimalSymbol = ".") const;

    // Null when there are no grades.
    const TAlloyMatch* Selected() const { return m_selected < m_matches.size() ? &m_matches[m_selected] : nullptr; }
    size_t SelectedRow() const { return m_selected; }
    void Select(size_t row);

    TSortMode MatchOrder() const { return m_matchOrder; }
    TSortMode ElementOrder() const { return m_elementOrder; }
    // After a click on a header. The selected grade stays selected.
    void SortMatchesBy(int column);
    void SortElementsBy(int column);

    // The selected grade with its elements, in cells between tabs.
    std::string ClipboardText(std::string_view decimalSymbol) const;

  private:
    void SortMatches();
    void SortElements();

    std::vector<TAlloyMatch> m_matches; // in their shown order
    TElementLabel m_elementLabel;
    size_t m_selected = 0;
    TSortMode m_matchOrder{MATCH_PERCENTAGE, false};
    TSortMode m_elementOrder{ELEMENT_ADJUSTED_LIMITS, false};
};
