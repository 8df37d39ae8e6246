#include "editor/ui/StandardPropertiesDialog.h"

#include "editor-resources/Ids.h"
#include "editor/AlloyEdit.h"
#include "platform/ui/QtText.h"

#include <QComboBox>

namespace Kez {

CStandardPropertiesDialog::CStandardPropertiesDialog(QWidget* parent, COpenAlloysDb& db, Standard* standard,
                                                     std::string_view name)
    : CDialog(IDD_STANDARD, parent), m_db(db), m_standard(standard) {
    setWindowTitle(QtText(LoadText(standard ? IDS_EDIT_STANDARD_TITLE : IDS_NEW_STANDARD_TITLE)));
    std::vector<std::string> countries;
    for (const auto& country : db.Model().countries)
        countries.push_back(country->name);
    for (const std::string& country : SortedNames(std::move(countries)))
        Control<QComboBox>(IDC_STANDARD_COUNTRY)->addItem(QtText(country));
    SetText(IDC_STANDARD_NAME, standard ? standard->name : name);
    SetText(IDC_STANDARD_COUNTRY, standard && standard->country ? standard->country->name : "");
    SetText(IDC_STANDARD_DESCRIPTION, standard ? LinesForField(standard->description) : "");
}

void CStandardPropertiesDialog::OnOK() {
    const auto error = ApplyStandardEdit(
        m_db, m_standard,
        {GetText(IDC_STANDARD_NAME), GetText(IDC_STANDARD_COUNTRY), GetText(IDC_STANDARD_DESCRIPTION)});
    if (!error)
        return EndDialog(IDOK);
    if (!error->reason.text.empty())
        m_db.Questions().Tell(error->reason);
    FocusOn(IDC_STANDARD_NAME);
}

} // namespace Kez
