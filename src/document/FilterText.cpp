#include "document/FilterText.h"

#include "document/Ids.h"
#include "platform/Resources.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileTexts.h"

std::string FormatProfileFilterText(const THardwareProfile& profile, int position, bool longForm) {
    const TProfileFilter* filter = GetProfileFilter(profile, position);
    if (!filter)
        return {};
    return IsProfileFilterEmpty(*filter) ? LoadText(IDS_EMPTY_FILTER) : FormatFilterDescription(*filter, longForm);
}

std::string FormatPosition(int position, std::string_view description) {
    if (position == 0)
        return {};
    return description.empty() ? std::to_string(position) : SafeFormat("%d (%s)", position, description);
}
