#include "alloys/AlloyEntities.h"

namespace AlloysDBSpace {

const AlloyElement* Alloy::FindElement(int32_t atomicNumber) const {
    const auto found = std::find_if(elements.begin(), elements.end(), [&](const AlloyElement& limit) {
        return limit.element->atomicNumber == atomicNumber;
    });
    return found == elements.end() ? nullptr : &*found;
}

} // namespace AlloysDBSpace
