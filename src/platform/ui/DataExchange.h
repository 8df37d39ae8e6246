#pragma once

#include "platform/Questions.h"

#include <cstdint>
#include <limits>
#include <string>

class CDialog;
class QWidget;

// Values of a dialog and their controls: one call for each, in the order in which they are checked. The same calls
// show the values and read them back. Reading stops at the first field that is wrong: its message is shown, the focus
// and the selection are there, and the calls after it do nothing.
class CDataExchange {
  public:
    CDataExchange(CDialog& dialog, bool save) : m_dialog(dialog), m_save(save) {}

    // Whether values are read from the controls; otherwise they are shown.
    bool IsSaving() const { return m_save; }
    bool HasFailed() const { return m_failed; }

    void Text(int id, std::string& value, size_t maximumCharacters = 0);
    void Int(int id, int32_t& value, int32_t lowest = std::numeric_limits<int32_t>::min(),
             int32_t highest = std::numeric_limits<int32_t>::max());
    // Shown with up to 15 digits.
    void Real(int id, double& value, double lowest = std::numeric_limits<double>::lowest(),
              double highest = std::numeric_limits<double>::max());
    void Check(int id, bool& value);
    // The chosen one of a group of radio buttons, from 0; -1 for none.
    void Radio(int firstId, int32_t& index);
    // The chosen row of a combo box or list box; -1 for none.
    void Index(int id, int32_t& index);

    // A check of the dialog's own has failed at this control.
    void Fail(int id, const TMessageText& message);

  private:
    CDialog& m_dialog;
    bool m_save;
    bool m_failed = false;
};
