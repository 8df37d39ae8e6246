#pragma once

#include "platform/Questions.h"

#include <cstdint>
#include <limits>
#include <string>

class CDialog;

// With up to 15 digits. A value that was stored as a float is shown with the digits of that float: 0.1.
std::string FormatReal(double value);

// Values of a dialog and their controls: one call for each, in the order in which they are checked. The same calls
// show the values and read them back. Reading stops at the first field that is wrong: its message is shown, the focus
// and the selection are there, and the calls after it do nothing.
//
// A value whose control the user has left as it was shown comes back exactly as it was stored: also a number with more
// digits than its field shows, a text beyond the limit of its length, or an index for which there is no row.
//
// A control that is missing or of the wrong kind is a defect: the exchange fails, and the value stays.
class CDataExchange {
  public:
    static constexpr double LOWEST = std::numeric_limits<double>::lowest();
    static constexpr double HIGHEST = std::numeric_limits<double>::max();

    CDataExchange(CDialog& dialog, bool save) : m_dialog(dialog), m_save(save) {}

    // Whether values are read from the controls; otherwise they are shown.
    bool IsSaving() const { return m_save; }
    bool HasFailed() const { return m_failed; }

    void Text(int id, std::string& value);
    void Int(int id, int32_t& value, int32_t lowest = std::numeric_limits<int32_t>::min(),
             int32_t highest = std::numeric_limits<int32_t>::max());
    void Real(int id, double& value, double lowest = LOWEST, double highest = HIGHEST);
    void Check(int id, bool& value);
    // The chosen one of a group of radio buttons, from 0; -1 for none.
    void Radio(int firstId, int32_t& index);
    // See CDialog::GetIndex.
    void Index(int id, int32_t& index);
    // The same for an enumeration whose values count the buttons or rows from 0.
    template<class TEnum>
    requires std::is_enum_v<TEnum>
    void Radio(int firstId, TEnum& value) {
        auto index = static_cast<int32_t>(value);
        Radio(firstId, index);
        value = static_cast<TEnum>(index);
    }
    template<class TEnum>
    requires std::is_enum_v<TEnum>
    void Index(int id, TEnum& value) {
        auto index = static_cast<int32_t>(value);
        Index(id, index);
        value = static_cast<TEnum>(index);
    }

    // A check of the dialog's own has failed at this control.
    void Fail(int id, const TMessageText& message);

  private:
    bool Expect(int id, bool suits, const char* defect);
    bool ExpectText(int id);
    void Refuse(int id, int text, std::vector<TTextArgument> arguments = {});
    void KeepIndex(int id, int32_t shown, int32_t& index);

    CDialog& m_dialog;
    bool m_save;
    bool m_failed = false;
};
