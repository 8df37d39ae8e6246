#pragma once

#include "platform/Commands.h"
#include "platform/Resources.h"
#include "platform/ui/DataExchange.h"
#include "platform/ui/DialogTemplate.h"

#include <QDialog>

#include <functional>
#include <initializer_list>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

class CCommandRouter;
class QPushButton;

// A dialog built from the resource with its number: native controls, found by their ids. They exist from the
// constructor on, so a derived class may connect and fill them there. A template with EStyle::Child makes a page or
// pane of its parent: its owner shows and hides it, and nothing that happens in it does.
//
// Enter presses the default button, or the one with the focus; in a field of several lines Ctrl+Enter does.
//
// OnCommand connects the button with that id, and the item of the dialog's own menu, whose rule it may bring. Handlers
// run for what the user does, never for what the dialog's operations set.
//
// An id that the dialog does not have, or an operation that does not suit the control, is reported as a defect. Only
// Control may be asked for any id.
class CDialog : public QDialog, public CCommandTarget {
    Q_OBJECT

  public:
    explicit CDialog(int id, QWidget* parent = nullptr);
    ~CDialog() override;

    int Id() const { return m_id; }

    // Runs until a button ends the dialog: the number of that button, IDOK or IDCANCEL as a rule. One that
    // was hidden instead gives IDCANCEL.
    int DoModal();
    // Runs OnInitDialog. DoModal and the first show do it by themselves; a page that must be ready before it is shown
    // calls it.
    void Create();
    void EndDialog(int result); // a page or pane only has the result afterwards

    // Controls to values, with their checks; or, with `save` false, values to controls. False: a field is wrong, the
    // user has been told and the focus is there.
    bool UpdateData(bool save = true);

    // None when there is no such control, or it is of another class.
    template<class T = QWidget>
    T* Control(int id) const {
        return dynamic_cast<T*>(FindControl(id));
    }
    // Puts a control of the dialog's own in the place of the one with this id, with its size, label and place in the
    // tab order.
    template<class T>
    T* Place(int id, T* control) {
        PlaceControl(id, control);
        return control;
    }

    // Texts as the user reads them: "&" is a character like any other.
    std::string GetText(int id) const;
    void SetText(int id, std::string_view text); // a combo box shows the row with this text, or none
    // A text of a button, label or group in which "&" marks the access key.
    void SetCaption(int id, std::string_view caption);

    // For dialogs that check their fields themselves. A field remembers the value that it was shown for: while its text
    // is unchanged, reading gives that value exactly, however the text rounds it. CDataExchange works the same way.
    void ShowReal(int id, double value) { ShowReal(id, value, FormatReal(value)); }
    void ShowReal(int id, double value, std::string_view text);
    std::optional<double> ReadReal(int id) const; // none: the text is no number
    void ShowText(int id, std::string_view value);
    std::string ReadText(int id) const;
    bool IsEdited(int id) const; // its text is not what ShowReal, ShowText or the exchange left there

    // The chosen row of a combo box or list box, or page of a stack; -1 for none.
    int GetIndex(int id) const;
    void SetIndex(int id, int index);

    void SetPicture(int id, int picture); // on a button or a picture control; 0: none
    void SetSign(int id, EIcon icon);
    bool IsChecked(int id) const;
    void SetChecked(int id, bool checked);
    void SetReadOnly(int id, bool readOnly);
    // Labels, units and arrows follow their controls. What is hidden leaves no gap.
    void Enable(std::span<const int> ids, bool enable = true);
    void Enable(std::initializer_list<int> ids, bool enable = true) {
        Enable(std::span(ids.begin(), ids.end()), enable);
    }
    void Show(std::span<const int> ids, bool show = true);
    void Show(std::initializer_list<int> ids, bool show = true) { Show(std::span(ids.begin(), ids.end()), show); }
    // The focus goes to a control, and all of a field's text is selected; or the part of GetText from `first` to before
    // `last`, in bytes.
    void FocusOn(int id);
    void FocusOn(int id, int first, int last);

    // Enter in these fields presses the button that takes their values, not the dialog's default one.
    void EnterPresses(int button, std::initializer_list<int> fields);

    // For a pane in another dialog: its controls come where that one stands in the tab order.
    void TabAt(QWidget& place);

    // For menus and keys of the dialog's own: they run its commands.
    CCommandRouter& Commands();

    void reject() final; // Escape and the window's close button: OnCancel
    void setVisible(bool visible) override;
    QSize sizeHint() const override;

  protected:
    // Called once before the dialog shows, to fill lists and values; UpdateData(false) follows. True: the focus goes to
    // the first control; false: it has been set.
    virtual bool OnInitDialog() { return true; }
    // One call of the exchange for each value.
    virtual void DoDataExchange(CDataExchange&) {}
    virtual void OnOK();     // UpdateData, then the end
    virtual void OnCancel(); // the end
    virtual void OnHelp();   // F1 and the help button: the dialog's topic

    // Every change of a field, date, check box or radio button, and every choice in a list or a combo box.
    void OnChange(int id, std::function<void()> handler);

    void keyPressEvent(QKeyEvent* event) override;
    QSize Room() const; // for a window on the screen
    void changeEvent(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    bool event(QEvent* event) override;

  private:
    friend class CDataExchange;

    // What a control showed for a value, and that value.
    struct TShownValue {
        std::string text;
        std::variant<std::string, double> value;
    };

    QWidget* FindControl(int id) const;
    QWidget* NeedControl(int id) const; // reports one that is missing
    void ReportControl(int id, std::string_view defect) const;
    const TShownValue* Unedited(int id) const;
    void PlaceControl(int id, QWidget* widget);
    void ForgetControlsIn(const QWidget& container);
    void FitToContent();
    void ConnectButton(const TDialogControl& control);
    void OnButton(int id);
    void FocusFirst();
    QPushButton* DefaultButton() const;
    QPushButton* EnterButton() const; // for the field that has the focus

    int m_id;
    QSize m_size;                           // of a dialog with coordinates
    CCommandRouter* m_commands = nullptr;   // a child, made when it is needed
    std::vector<TDialogControl> m_controls; // in the order of the template
    std::map<int, TShownValue> m_shown;
    std::map<int, int32_t> m_indexesWithoutRow; // see CDataExchange
    std::map<const QWidget*, int> m_enterButtons;
    bool m_created = false;
    bool m_filling = false;
};
