#pragma once

#include "platform/ui/PagedDialog.h"
#include "reports/ReportSession.h"

class QTreeWidget;

// A page of the report window: a list that can be sorted and copied, and what the page concludes from it. Only the
// shown page is kept up to date.
class CReportPage : public CPagedDialogPage {
  public:
    EReportPage Kind() const { return m_kind; }
    // The list as it is shown.
    TReportList List() const;
    // With the columns in the proportions that they have on the screen.
    void PrintList();

    std::string GetTitle() const override { return LoadText(Id()); }
    // Shows the session's present data.
    void Update();

  protected:
    CReportPage(int id, EReportPage kind, CPagedDialog& parent, CReportSession& session);

    const TReportData& Data() const { return m_session.Data(); }
    // The list has its texts. This adds their colours, and fills the page's other controls.
    virtual void Refresh() = 0;
    int ColumnOf(int id) const { return PlaceOfColumn(m_columns, id); }
    void ColourCell(int row, int columnId, ERowOrigin origin);

    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

    CReportSession& m_session;
    QTreeWidget& m_list;

  private:
    int32_t ElementOfRow(int row) const;
    void FillPage();
    void SortBy(int column);
    void SetColumnWidths();

    EReportPage m_kind;
    std::vector<TReportColumn> m_columns;
    std::vector<int> m_openingWidths;
};

class CReportConcentrationsPage : public CReportPage {
  public:
    CReportConcentrationsPage(CPagedDialog& parent, CReportSession& session);

  protected:
    CReportConcentrationsPage(int id, EReportPage kind, CPagedDialog& parent, CReportSession& session)
        : CReportPage(id, kind, parent, session) {}

    void Refresh() override;
};

class CReportAlloyPage : public CReportConcentrationsPage {
  public:
    CReportAlloyPage(CPagedDialog& parent, CReportSession& session);

  protected:
    void Refresh() override;
};

class CReportCaratagePage : public CReportConcentrationsPage {
  public:
    CReportCaratagePage(CPagedDialog& parent, CReportSession& session);

  protected:
    void Refresh() override;
};

class CReportCoalPage : public CReportConcentrationsPage {
  public:
    CReportCoalPage(CPagedDialog& parent, CReportSession& session);

  protected:
    void Refresh() override;
};

class CReportCompliancePage : public CReportPage {
  public:
    CReportCompliancePage(CPagedDialog& parent, CReportSession& session);

  protected:
    void Refresh() override;

  private:
    void EditStandards();
};
