#pragma once

#include "products/SpecStandardStore.h"
#include "xraydata/ElementSelection.h"

// The working copy of the specification standards while their manager is open. The limits of the shown standard are
// texts until they are committed, which must succeed before another standard is shown.
class CStandardsEditor {
  public:
    static constexpr int NONE = -1;

    struct TLimitsRow {
        int32_t number = 0;
        std::string passed = {};
        std::string failed = {};
        bool operator==(const TLimitsRow&) const = default;
    };

    // Unit and precision may be ones that the manager does not offer; they stay until the user chooses others.
    struct TDraft {
        std::vector<TLimitsRow> limits;
        std::string unit;
        int32_t precision = 0;
        std::array<std::string, TSpecStandard::MARKING_COUNT> markings;
        bool operator==(const TDraft&) const = default;
    };

    enum EColumn { COLUMN_ELEMENT, COLUMN_PASSED, COLUMN_FAILED };

    // Either the limits in a cell are wrong, or the store refuses the standard.
    struct TFault {
        int row = NONE;
        EColumn column = COLUMN_ELEMENT;
        int text = 0; // takes the element's label
        TError refusal = {};
    };

    // Shows the standard that judges the product's results, else the first.
    CStandardsEditor(CSpecStandardStore store, const CPropertyStore& productSettings);

    // Sorted by title.
    const CSpecStandardStore& Store() const { return m_store; }
    int Current() const { return m_current; }
    const TSpecStandardEntry* CurrentEntry() const; // null when the store is empty
    TDraft& Draft() { return m_draft; }

    // What judges the product's results from now on: its index, or NONE. The title may be that of a missing standard.
    int Chosen() const { return m_store.FindByTitle(m_chosenTitle); }
    const std::string& ChosenTitle() const { return m_chosenTitle; }
    void Choose(int index);
    // The title that a standard of another product has now.
    std::string TitleNow(const std::string& former) const;

    std::optional<TFault> CommitCurrent();
    // These two commit first, and do nothing else after a fault.
    std::optional<TFault> Select(int index);
    std::optional<TFault> Add();
    TStatus Delete();
    // What is not committed yet stays in the draft.
    TStatus Rename(std::string_view title);

    TElementList Elements() const;
    // Elements that stay keep their limits.
    void SetElements(const TElementList& elements);

  private:
    void ShowStandard(int index);
    TSpecStandard DraftWithoutLimits() const;
    std::optional<TFault> ReadLimits(TSpecStandard& standard) const;

    const CSpecStandardStore m_opened;
    CSpecStandardStore m_store;
    std::string m_chosenTitle;
    int m_current = NONE;
    TDraft m_draft;
};
