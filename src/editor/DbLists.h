#pragma once

#include "alloys/AlloysDB.h"
#include "common/AutoListData.h"

// The elements and the standards of a database as rows of lists.
namespace Kez {

using namespace AlloysDBSpace;

enum EElementColumn { ELEMENT_COLUMN_NUMBER, ELEMENT_COLUMN_SYMBOL, ELEMENT_COLUMN_NAME };
enum EStandardColumn {
    STANDARD_COLUMN_NAME,
    STANDARD_COLUMN_DESCRIPTION,
    STANDARD_COLUMN_COUNTRY,
    STANDARD_COLUMN_ALLOYS
};

class CElementListData : public CAutoListViewData {
  public:
    explicit CElementListData(const AlloysDB& db);

    const Element& Row(int item) const { return *m_rows[item]; }

    int GetItemCount() const override { return static_cast<int>(m_rows.size()); }
    std::string GetItemText(int item, int column) const override;
    std::vector<int> Sort(int column, int order) override;

  private:
    std::vector<const Element*> m_rows;
};

class CStandardListData : public CAutoListViewData {
  public:
    explicit CStandardListData(const AlloysDB& db);

    Standard& Row(int item) const { return *m_rows[item]; }
    void Add(Standard& standard) { m_rows.push_back(&standard); } // at the end
    void Remove(const std::vector<int>& items);

    int GetItemCount() const override { return static_cast<int>(m_rows.size()); }
    std::string GetItemText(int item, int column) const override;
    std::vector<int> Sort(int column, int order) override;

  private:
    std::vector<Standard*> m_rows;
};

} // namespace Kez
