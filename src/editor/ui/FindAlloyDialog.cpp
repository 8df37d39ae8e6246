#include "editor/ui/FindAlloyDialog.h"

#include "editor-resources/Ids.h"
#include "editor/AlloyEdit.h"
#include "platform/ui/Application.h"

namespace Kez {

static constexpr struct {
    int box;
    bool TFindAlloySettings::*flag;
} BOXES[] = {
    {IDC_FIND_WHOLE_TEXT, &TFindAlloySettings::wholeText},
    {IDC_FIND_IN_NAMES, &TFindAlloySettings::inNames},
    {IDC_FIND_IN_DESCRIPTIONS, &TFindAlloySettings::inDescriptions},
    {IDC_FIND_IN_COMPOSITIONS, &TFindAlloySettings::inCompositions},
    {IDC_FIND_IN_STANDARDS, &TFindAlloySettings::inStandards},
    {IDC_FIND_IN_COUNTRIES, &TFindAlloySettings::inCountries},
};

CFindAlloyDialog::CFindAlloyDialog(QWidget* parent, const AlloysDB& db, TFindAlloySettings& settings)
    : CDialog(IDD_FIND, parent), m_db(db), m_settings(settings) {
    std::vector<AlloyElement> limits;
    for (const TCompositionCondition& condition : settings.conditions)
        if (Element* element = db.elements.FindByAtomicNumber(condition.atomicNumber))
            limits.push_back({element, condition.minimum, condition.maximum});
    SetText(IDC_FIND_COMPOSITION, FormatComposition(limits));
    SetText(IDC_FIND_TEXT, settings.text);
    for (const auto& row : BOXES)
        SetChecked(row.box, settings.*row.flag);
    SetChecked(settings.byComposition ? IDC_FIND_BY_COMPOSITION : IDC_FIND_BY_TEXT, true);
    OnCommand(IDC_FIND_BY_TEXT, [this] { ShowMode(); });
    OnCommand(IDC_FIND_BY_COMPOSITION, [this] { ShowMode(); });
    OnCommand(IDC_FIND_SELECT_ALL, [this] {
        m_wantsAll = true;
        OnOK();
    });
}

bool CFindAlloyDialog::OnInitDialog() {
    ShowMode();
    return false;
}

void CFindAlloyDialog::ShowMode() {
    const bool byComposition = IsChecked(IDC_FIND_BY_COMPOSITION);
    Show({IDC_FIND_COMPOSITION}, byComposition);
    Show({IDC_FIND_TEXT, IDC_FIND_COLUMNS_GROUP}, !byComposition);
    for (const auto& row : BOXES)
        Show({row.box}, !byComposition);
    FocusOn(byComposition ? IDC_FIND_COMPOSITION : IDC_FIND_TEXT);
}

bool CFindAlloyDialog::ReadComposition(TFindAlloySettings& find) {
    std::vector<AlloyElement> limits;
    const auto error = ParseCompositionText(m_db.elements, GetText(IDC_FIND_COMPOSITION), limits);
    if (error && find.byComposition) {
        Application().Questions().Tell(error->reason);
        FocusOn(IDC_FIND_COMPOSITION, error->first, error->last);
        return false;
    }
    if (error)
        return true; // the search is by text, so the composition may be invalid
    find.conditions.clear();
    for (const AlloyElement& limit : limits)
        find.conditions.push_back({limit.element->atomicNumber, limit.minConcentration, limit.maxConcentration});
    return true;
}

bool CFindAlloyDialog::Read(TFindAlloySettings& find) {
    find.byComposition = IsChecked(IDC_FIND_BY_COMPOSITION);
    find.text = GetText(IDC_FIND_TEXT);
    for (const auto& row : BOXES)
        find.*row.flag = IsChecked(row.box);
    if (!ReadComposition(find))
        return false;
    if (find.byComposition || IsValid(find))
        return true;
    Application().Questions().Tell({find.text.empty() ? IDS_FIND_NEEDS_TEXT : IDS_FIND_NEEDS_COLUMN});
    FocusOn(IDC_FIND_TEXT);
    return false;
}

void CFindAlloyDialog::OnOK() {
    TFindAlloySettings find = m_settings;
    if (!Read(find)) {
        m_wantsAll = false;
        return;
    }
    m_settings = find;
    EndDialog(IDOK);
}

} // namespace Kez
