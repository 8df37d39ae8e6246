#pragma once

#include "document/Comparison.h"

// The numbers are stored.
enum class ETermOrder : int32_t { AsListed, ByName, FactorDescending, FactorAscending };

// The working copy of an entry's properties while the user edits them. It refers to nothing in the document, which may
// change meanwhile.
class CComparePropsEdit {
  public:
    // An entry that may be added up. With the factor 0 it is not.
    struct TRow {
        EEntryId entry;
        size_t position; // in the comparison
        std::string name;
        double factor;
    };

    // With EEntryId::None, of a new combination.
    CComparePropsEdit(const CComparison& comparison, EEntryId entry, ETermOrder order);

    TCompareProperties properties; // without the terms

    // The path of the entry's file, else its name.
    const std::string& Subject() const { return m_subject; }
    // Only a combination has factors.
    bool IsCombination() const { return m_isCombination; }
    const std::vector<TRow>& Rows() const { return m_rows; }
    // An empty text is 1. False, and nothing changes, for a text that is no number.
    bool SetFactor(size_t row, std::string_view text);

    ETermOrder Order() const { return m_order; }
    // What a click on the column's title does.
    void SortByName();
    void SortByFactor();

    // It needs a letter or a digit.
    bool IsNameValid() const;
    // With the terms when a factor was edited.
    TCompareProperties Result() const;

  private:
    void Sort(ETermOrder order);

    std::string m_subject;
    bool m_isCombination = true;
    std::vector<TRow> m_rows;
    ETermOrder m_order = ETermOrder::AsListed;
    bool m_factorsChanged = false;
};
