#pragma once

#include <algorithm>

// The first record of a list with this value in a member; null when there is none.
template<class TList, class TMember, class TValue>
auto FindBy(TList& list, TMember member, const TValue& value) {
    const auto record = std::ranges::find(list, value, member);
    return record != list.end() ? &*record : nullptr;
}
