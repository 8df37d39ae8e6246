#pragma once

#include "platform/Questions.h"
#include "results/UserFields.h"

// That the report window shows, and that its dialog lets the user define.
constexpr size_t MAX_USER_FIELDS = 10;

// One field's definition as the user types it.
struct TUserFieldForm {
    std::string name;
    EUserFieldType type = EUserFieldType::Text;
    bool mandatory = false;
    bool keepRecentValues = true;
    std::string fixedValues; // one in each line
    bool fixedValuesOnly = false;
};

// The working copy of a product's user fields while their dialog is open. One field is the edited one, unless there is
// none at all.
class CUserFieldsEditor {
  public:
    explicit CUserFieldsEditor(TUserFields definitions) : m_definitions(std::move(definitions)) {}

    const TUserFields& Definitions() const { return m_definitions; }
    // The first field becomes the edited one.
    void Replace(TUserFields definitions);
    void ShowSampleFields(bool sampleName, bool comment);

    bool HasFields() const { return !m_definitions.fields.empty(); }
    size_t Edited() const { return m_edited; }
    void Select(size_t index) { m_edited = index; }
    TUserFieldForm Form() const;
    // Gives the edited field what the form says. A message tells why its name cannot stand; nothing is changed then.
    std::optional<TMessageText> Store(const TUserFieldForm& form);

    bool CanAdd() const { return m_definitions.fields.size() < MAX_USER_FIELDS; }
    // Behind the edited field, and becomes the edited one.
    void Add();
    void Delete();
    // By one place: -1 is up, 1 is down.
    bool CanMove(int direction) const { return m_edited + direction < m_definitions.fields.size(); }
    void Move(int direction);

  private:
    TUserFields m_definitions;
    size_t m_edited = 0;
};
