#pragma once

#include "common/AutoListData.h"
#include "handheld/CommandSet.h"

#include <QDate>

THandheldTime StartOfDay(QDate day);
THandheldTime EndOfDay(QDate day); // its last millisecond
QDate DayOf(THandheldTime time);
// Like "2026-05-31 14:05:09".
std::string FormatHandheldTime(THandheldTime time);

// The measurements that a query has found, and as items those of them whose name contains the filter.
class CMeasDownloadLVData : public CAutoListViewData {
  public:
    enum EColumn { COLUMN_NUMBER, COLUMN_TIME, COLUMN_NAME };

    // After these two the items are in the handheld's order. Letter case counts neither for filter nor for sorting.
    void SetMeasurements(std::vector<TMeasEntry> measurements);
    void SetFilter(std::string_view filter);

    int CountMeasurements() const { return static_cast<int>(m_measurements.size()); }
    const TMeasEntry& Measurement(int item) const { return m_measurements[m_items[item]]; }

    // The places of items among all measurements stay when filter or order change. Hidden ones have no item.
    std::vector<int> PlacesOf(const std::vector<int>& items) const;
    std::vector<int> ItemsAt(const std::vector<int>& places) const;

    int GetItemCount() const override { return static_cast<int>(m_items.size()); }
    std::string GetItemText(int item, int column) const override;
    std::vector<int> Sort(int column, int order) override; // upwards in time means the newest first

  private:
    void ApplyFilter();

    std::vector<TMeasEntry> m_measurements;
    std::vector<std::string> m_lowerNames;
    std::string m_lowerFilter;
    std::vector<int> m_items; // places
};
