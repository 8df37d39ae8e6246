#pragma once

#include "periodic/Ids.h"
#include "periodic/ui/PeriodicTable.h"
#include "support/Controls.h"

// A step of a CDialogScript: the user toggles these elements in the periodic table and closes it.
inline std::function<void(CPeriodicTable&)> Toggle(TElementList elements) {
    return [elements](CPeriodicTable& table) {
        for (const int32_t number : elements)
            table.SetElementSelected(number, !table.IsElementSelected(number));
        Click(table, IDOK);
    };
}
