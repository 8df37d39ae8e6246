#pragma once

#include "common/TextLists.h"
#include "common/ui/ListRows.h"
#include "reports/SortMode.h"

#include <QTreeWidget>

#include <functional>
#include <span>

// What the lists in the windows of reports have in common.

enum class ECellAlignment;
Qt::Alignment QtAlignment(ECellAlignment alignment);

void SetListColumns(QTreeWidget& list, const TStringList& captions, std::span<const Qt::Alignment> alignments = {});
// Replaces all rows. The list sends no signals meanwhile.
void FillList(QTreeWidget& list, const std::vector<TStringList>& rows);

// Also scrolls to it. The list sends no signals.
void SelectRow(QTreeWidget& list, int row);

// The owner sorts and fills the list itself, and then shows the order.
void OnColumnClick(QTreeWidget& list, std::function<void(int column)> handler);
void ShowSortMode(QTreeWidget& list, TSortMode mode);
