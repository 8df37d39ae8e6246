#include "editor/ui/FindAlloyDialog.h"

#include "editor/AlloyEdit.h"
#include "platform/ui/Application.h"

namespace Kez {

enum EControlId { BY_TEXT = 1048, BY_COMPOSITION = 1049, TEXT = 1037, COMPOSITION = 1044 };

static constexpr struct {
    int box;
    bool TFindAlloySettings::*flag;
} BOXES[] = {
    {1042, &TFindAlloySettings::wholeText},      {1038, &TFindAlloySettings::inNames},
    {1041, &TFindAlloySettings::inDescriptions}, {1043, &TFindAlloySettings::inCompositions},
    {1039, &TFindAlloySettings::inStandards},    {1040, &TFindAlloySettings::inCountries},
};

CFindAlloyDialog::CFindAlloyDialog(QWidget* parent, const AlloysDB& db, TFindAlloySettings& settings)
    : CDialog(153, parent), m_db(db), m_settings(settings) {
    std::vector<AlloyElement> limits;
    for (const TCompositionCondition& condition : settings.conditions)
        if (Element* element = db.elements.FindByAtomicNumber(condition.atomicNumber))
            limits.push_back({element, condition.minimum, condition.maximum});
    SetText(COMPOSITION, FormatComposition(limits));
    SetText(TEXT, settings.text);
    for (const auto& row : BOXES)
        SetChecked(row.box, settings.*row.flag);
    SetChecked(settings.byComposition ? BY_COMPOSITION : BY_TEXT, true);
    OnCommand(BY_TEXT, [this] { ShowMode(); });
    OnCommand(BY_COMPOSITION, [this] { ShowMode(); });
    OnCommand(1051, [this] {
        m_wantsAll = true;
        OnOK();
    });
}

bool CFindAlloyDialog::OnInitDialog() {
    ShowMode();
    return false;
}

void CFindAlloyDialog::ShowMode() {
    const bool byComposition = IsChecked(BY_COMPOSITION);
    Show({COMPOSITION}, byComposition);
    Show({TEXT, 1050}, !byComposition);
    for (const auto& row : BOXES)
        Show({row.box}, !byComposition);
    FocusOn(byComposition ? COMPOSITION : TEXT);
}

bool CFindAlloyDialog::ReadComposition(TFindAlloySettings& find) {
    std::vector<AlloyElement> limits;
    const auto error = ParseCompositionText(m_db.elements, GetText(COMPOSITION), limits);
    if (error && find.byComposition) {
        Application().Questions().Tell({0, {error->message}});
        FocusOn(COMPOSITION, error->first, error->last);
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
    find.byComposition = IsChecked(BY_COMPOSITION);
    find.text = GetText(TEXT);
    for (const auto& row : BOXES)
        find.*row.flag = IsChecked(row.box);
    if (!ReadComposition(find))
        return false;
    if (find.byComposition || IsValid(find))
        return true;
    Application().Questions().Tell({find.text.empty() ? 362 : 363});
    FocusOn(TEXT);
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
