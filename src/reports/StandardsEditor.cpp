#include "reports/StandardsEditor.h"

#include "common/FindBy.h"
#include "reports/Ids.h"

// With all decimals that it has, at least those of the standard.
static std::string TypedLimits(TSpecStandard& standard, const std::vector<TLimitInterval>& limits) {
    static constexpr int MOST_DECIMALS = 15;
    const int32_t precision = standard.precision;
    std::string text = standard.FormatLimits(limits);
    while (standard.ParseLimits(text) != limits && standard.precision++ < MOST_DECIMALS)
        text = standard.FormatLimits(limits);
    standard.precision = precision;
    return text;
}

static CStandardsEditor::TDraft MakeDraft(TSpecStandard standard) {
    CStandardsEditor::TDraft draft{{}, standard.measurementUnit, standard.precision, standard.markings};
    for (const TElementLimits& limits : standard.elementLimits)
        draft.limits.push_back(
            {limits.number, TypedLimits(standard, limits.passed), TypedLimits(standard, limits.failed)});
    return draft;
}

CStandardsEditor::CStandardsEditor(CSpecStandardStore store, const CPropertyStore& productSettings)
    : m_opened(store), m_store(std::move(store)), m_chosenTitle(m_store.GetReportStandardTitle(productSettings)) {
    m_store.SortByTitle();
    ShowStandard(std::max(m_store.GetReportStandardIndex(productSettings), 0));
}

const TSpecStandardEntry* CStandardsEditor::CurrentEntry() const {
    return m_current == NONE ? nullptr : &m_store.Entries()[m_current];
}

void CStandardsEditor::ShowStandard(int index) {
    m_current = std::min(index, static_cast<int>(m_store.Entries().size()) - 1);
    m_draft = CurrentEntry() ? MakeDraft(CurrentEntry()->standard) : TDraft();
}

TSpecStandard CStandardsEditor::DraftWithoutLimits() const {
    TSpecStandard standard;
    standard.title = CurrentEntry() ? CurrentEntry()->standard.title : "";
    standard.measurementUnit = m_draft.unit;
    standard.precision = m_draft.precision;
    standard.markings = m_draft.markings;
    return standard;
}

std::optional<CStandardsEditor::TFault> CStandardsEditor::ReadLimits(TSpecStandard& standard) const {
    for (int row = 0; row < std::ssize(m_draft.limits); row++) {
        const TLimitsRow& texts = m_draft.limits[row];
        const auto passed = standard.ParseLimits(texts.passed);
        if (!passed)
            return TFault{row, COLUMN_PASSED, IDS_BAD_ACCEPTED_LIMITS};
        const auto failed = standard.ParseLimits(texts.failed);
        if (!failed)
            return TFault{row, COLUMN_FAILED, IDS_BAD_REJECTED_LIMITS};
        // The file would hold another limit than the user has typed.
        for (const auto& [limits, column] : {std::pair(passed, COLUMN_PASSED), std::pair(failed, COLUMN_FAILED)})
            if (standard.ParseLimits(standard.FormatLimits(*limits)) != limits)
                return TFault{row, column, IDS_LIMITS_NEED_DECIMALS};
        if (!standard.elementLimits.emplace_back(TElementLimits{texts.number, *passed, *failed}).IsValid())
            return TFault{row, COLUMN_ELEMENT, IDS_LIMITS_OVERLAP};
    }
    return std::nullopt;
}

std::optional<CStandardsEditor::TFault> CStandardsEditor::CommitCurrent() {
    const TSpecStandardEntry* entry = CurrentEntry();
    if (!entry || entry->readOnly)
        return std::nullopt;
    // A standard that was only looked at keeps its file. But products know their standard by its title, so two files
    // of one title are left to the store to refuse.
    const auto hasItsTitle = [&](const auto& other) {
        return EqualNoCase(other.standard.title, entry->standard.title);
    };
    if (m_draft == MakeDraft(entry->standard) && std::ranges::count_if(m_store.Entries(), hasItsTitle) == 1)
        return std::nullopt;

    TSpecStandard standard = DraftWithoutLimits();
    if (const std::optional<TFault> fault = ReadLimits(standard))
        return fault;
    if (const TStatus replaced = m_store.ReplaceStandard(m_current, standard); !replaced)
        return TFault{.refusal = replaced.Error()};
    return std::nullopt;
}

void CStandardsEditor::Choose(int index) {
    m_chosenTitle = index == NONE ? "" : m_store.Entries()[index].standard.title;
}

// Its file tells which standard it was.
std::string CStandardsEditor::TitleNow(const std::string& former) const {
    const int opened = m_opened.FindByTitle(former);
    const std::filesystem::path file = opened == NONE ? "" : m_opened.Entries()[opened].filePath;
    const TSpecStandardEntry* now =
        file.empty() ? nullptr : FindBy(m_store.Entries(), &TSpecStandardEntry::filePath, file);
    return now ? now->standard.title : former;
}

std::optional<CStandardsEditor::TFault> CStandardsEditor::Select(int index) {
    if (index == m_current || index < 0)
        return std::nullopt;
    const std::optional<TFault> fault = CommitCurrent();
    if (!fault)
        ShowStandard(index);
    return fault;
}

std::optional<CStandardsEditor::TFault> CStandardsEditor::Add() {
    if (const std::optional<TFault> fault = CommitCurrent())
        return fault;
    const int added = m_store.AddStandard();
    const std::string title = m_store.Entries()[added].standard.title;
    m_store.SortByTitle();
    ShowStandard(m_store.FindByTitle(title));
    return std::nullopt;
}

TStatus CStandardsEditor::Delete() {
    const bool wasChosen = m_current == Chosen();
    const TStatus deleted = m_store.DeleteStandard(m_current);
    if (deleted && wasChosen)
        Choose(NONE);
    if (deleted)
        ShowStandard(m_current);
    return deleted;
}

TStatus CStandardsEditor::Rename(std::string_view title) {
    const bool isChosen = m_current == Chosen();
    const TStatus renamed = m_store.RenameStandard(m_current, title);
    if (renamed) {
        m_store.SortByTitle();
        m_current = m_store.FindByTitle(title);
        if (isChosen)
            Choose(m_current);
    }
    return renamed;
}

TElementList CStandardsEditor::Elements() const {
    TElementList elements;
    for (const TLimitsRow& row : m_draft.limits)
        elements.push_back(row.number);
    return elements;
}

void CStandardsEditor::SetElements(const TElementList& elements) {
    std::vector<TLimitsRow> rows;
    for (const int32_t number : elements) {
        if (number < 1 || number > ELEMENT_COUNT) // the files of standards hold no others
            continue;
        const TLimitsRow* kept = FindBy(m_draft.limits, &TLimitsRow::number, number);
        rows.push_back(kept ? *kept : TLimitsRow{number});
    }
    m_draft.limits = std::move(rows);
}
