#include "reports/UserFieldsEditor.h"

#include "common/TextLists.h"
#include "platform/Resources.h"
#include "reports/Ids.h"
#include "results/Ids.h"

void CUserFieldsEditor::Replace(TUserFields definitions) {
    m_definitions = std::move(definitions);
    m_edited = 0;
}

void CUserFieldsEditor::ShowSampleFields(bool sampleName, bool comment) {
    m_definitions.hideSampleName = !sampleName;
    m_definitions.hideComment = !comment;
}

TUserFieldForm CUserFieldsEditor::Form() const {
    if (!HasFields())
        return {};
    const TUserField& field = m_definitions.fields[m_edited];
    return {field.name,
            field.type,
            field.mandatory,
            field.keepRecentValues,
            JoinStringList(field.fixedValues, '\n'),
            field.fixedValuesOnly};
}

std::optional<TMessageText> CUserFieldsEditor::Store(const TUserFieldForm& form) {
    if (!HasFields())
        return std::nullopt;
    TUserField& field = m_definitions.fields[m_edited];
    if (form.name.empty())
        return TMessageText{IDS_USER_FIELD_NEEDS_VALUE};
    // A colon ends a name where it stands before its value, a bar where the log's settings list it.
    if (const size_t bad = form.name.find_first_of(form.name == field.name ? ":" : ":|"); bad != std::string::npos)
        return TMessageText{IDS_USER_FIELD_BAD_CHARACTER, {form.name.substr(bad, 1)}};
    if (!IsUserFieldNameUnique(m_definitions, form.name, m_edited))
        return TMessageText{IDS_USER_FIELD_NAME_TAKEN};

    field.name = form.name;
    field.type = form.type;
    field.mandatory = form.mandatory;
    field.keepRecentValues = form.keepRecentValues;
    field.fixedValues = SplitStringList(form.fixedValues, "|\r\n");
    std::erase(field.fixedValues, "");
    field.fixedValuesOnly = form.fixedValuesOnly;
    return std::nullopt;
}

void CUserFieldsEditor::Add() {
    if (!CanAdd())
        return;
    m_edited = HasFields() ? m_edited + 1 : 0;
    TUserField field;
    field.name = MakeUniqueUserFieldName(m_definitions, LoadText(IDS_NEW_USER_FIELD), static_cast<int>(m_edited) + 1);
    m_definitions.fields.insert(m_definitions.fields.begin() + m_edited, std::move(field));
}

void CUserFieldsEditor::Delete() {
    if (!HasFields())
        return;
    m_definitions.fields.erase(m_definitions.fields.begin() + m_edited);
    if (m_edited > 0 && m_edited == m_definitions.fields.size())
        m_edited--;
}

void CUserFieldsEditor::Move(int direction) {
    if (!CanMove(direction))
        return;
    std::swap(m_definitions.fields[m_edited], m_definitions.fields[m_edited + direction]);
    m_edited += direction;
}
