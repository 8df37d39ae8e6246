#pragma once

#include "platform/ui/PagedDialog.h"

#include <functional>

class CSAPrefsDialog;
class QTreeWidget;
struct TServices;
template<class T>
struct TUserSetting;

// A page of an options dialog. It edits a working copy; whoever runs the dialog stores that after OK.
class CSAPrefsSubDlg : public CPagedDialogPage {
  public:
    CSAPrefsSubDlg(int id, int title, CSAPrefsDialog& dialog);

    std::string GetTitle() const override { return LoadText(m_title); }
    void Activate() override;
    // A page that was never shown holds nothing that the user could have edited.
    bool WasShown() const { return m_wasShown; }
    // The checks and questions that only OK needs, after all pages have been read. False keeps the dialog open.
    virtual bool Confirm() { return true; }

  protected:
    CSAPrefsDialog& Dialog() const { return m_dialog; }

    // As in CDataExchange, but a grey field is never refused, because the user could not correct it. When it holds
    // something wrong, it goes back to the value.
    void ExchangeReal(CDataExchange& exchange, int id, double& value, double lowest, double highest);
    void ExchangeInt(CDataExchange& exchange, int id, int32_t& value, int32_t lowest, int32_t highest);
    // The same for two energies in keV, of which the second must not lie below the first.
    void ExchangeRange(CDataExchange& exchange, int fromId, double& from, int toId, double& to);

    void keyPressEvent(QKeyEvent* event) override;

  private:
    bool IsGrey(int id) const;

    int m_title;
    bool m_wasShown = false;
    CSAPrefsDialog& m_dialog;
};

// A tree of titles beside the page that is chosen in it. A page with a wrong value cannot be left.
class CSAPrefsDialog : public CPagedDialog {
  public:
    // The setting remembers the page at which the dialog was left.
    CSAPrefsDialog(QWidget* parent, const TServices& services, const TUserSetting<int32_t>& startPage,
                   std::string_view caption);

    const TServices& Services() const { return m_services; }

    // Has the last word on OK, after all pages have agreed. False keeps the dialog open.
    void SetLastQuestion(std::function<bool()> question) { m_lastQuestion = std::move(question); }

    // Makes a page of this class, whose constructor takes the dialog and then the arguments.
    template<class TPage, class... TArguments>
    void AddPage(TArguments&... arguments) {
        CPagedDialog::AddPage(std::make_unique<TPage>(*this, arguments...));
    }

    // Pages are known by their dialog numbers. A start page that the dialog does not have changes nothing.
    void SetStartPage(int id);
    int GetCurrentPageId() const; // 0 when none is shown
    // Without a check of the page that is left.
    void ShowPage(int id);
    // At a control of the page while that is shown, else at its title in the tree.
    void ShowBalloon(const CSAPrefsSubDlg& page, int control, const TMessageText& message) const;

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void OnHelp() override;

  private:
    CSAPrefsSubDlg* Page(int index) const { return static_cast<CSAPrefsSubDlg*>(GetPage(index)); }
    int FindPageIndex(int id) const;
    void SelectPage(int index) override;
    void FollowTree();
    void ReturnTo(int index);
    void StoreStartPage(int index) const;

    const TServices& m_services;
    const TUserSetting<int32_t>& m_startPage;
    std::function<bool()> m_lastQuestion;
    QTreeWidget& m_tree;
};
