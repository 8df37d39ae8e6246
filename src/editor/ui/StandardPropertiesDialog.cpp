#include "editor/ui/StandardPropertiesDialog.h"

#include "editor/AlloyEdit.h"
#include "platform/ui/QtText.h"

#include <QComboBox>

namespace Kez {

CStandardPropertiesDialog::CStandardPropertiesDialog(QWidget* parent, COpenAlloysDb& db, Standard* standard,
                                                     std::string_view name)
    : CDialog(151, parent), m_db(db), m_standard(standard) {
    setWindowTitle(QtText(LoadText(standard ? 321 : 320)));
    std::vector<std::string> countries;
    for (const auto& country : db.Model().countries)
        countries.push_back(country->name);
    for (const std::string& country : SortedNames(std::move(countries)))
        Control<QComboBox>(1033)->addItem(QtText(country));
    SetText(1031, standard ? standard->name : name);
    SetText(1033, standard && standard->country ? standard->country->name : "");
    SetText(1035, standard ? LinesForField(standard->description) : "");
}

void CStandardPropertiesDialog::OnOK() {
    const auto error = ApplyStandardEdit(m_db, m_standard, {GetText(1031), GetText(1033), GetText(1035)});
    if (!error)
        return EndDialog(IDOK);
    if (!error->message.empty())
        m_db.Questions().Tell({0, {error->message}});
    FocusOn(1031);
}

} // namespace Kez
