#include "services/StoredSelection.h"

#include "common/Elements.h"
#include "common/UserSettings.h"

// The setting has one character for each element, from hydrogen on.

TElementList LoadUserMarks(const CSettings& settings) {
    const std::string marks = Get(settings, USER_MARKS).substr(0, ELEMENT_COUNT);
    TElementList elements;
    for (size_t i = 0; i < marks.size(); i++)
        if (marks[i] == '1')
            elements.push_back(static_cast<int32_t>(i + 1));
    return elements;
}

TStatus SaveUserMarks(CSettings& settings, const TElementList& elements) {
    std::string marks;
    for (int number = 1; number <= ELEMENT_COUNT; number++)
        marks += ElementListContains(elements, number) ? '1' : '0';
    return Set(settings, USER_MARKS, marks);
}
