#include "periodic/SelectionFile.h"

#include "common/ByteStream.h"
#include "common/Elements.h"
#include "platform/Files.h"

#include <algorithm>

TResult<TElementList> LoadElementSelection(const std::filesystem::path& path) {
    const TResult<std::string> bytes = ReadWholeFile(path);
    if (!bytes)
        return bytes.Error();
    CByteReader reader(*bytes);
    TElementList elements;
    for (int32_t left = std::min(reader.Read<int32_t>(), ELEMENT_COUNT); left > 0; --left) {
        const auto index = reader.Read<int32_t>();
        if (index >= 0 && index < ELEMENT_COUNT)
            elements.push_back(index + 1);
        else
            reader.Fail();
    }
    if (!reader.IsGood())
        return DamagedError();
    return TableElementsOf(elements);
}

TStatus SaveElementSelection(const std::filesystem::path& path, const TElementList& elements) {
    const TElementList stored = TableElementsOf(elements);
    CByteWriter writer;
    writer.Value(static_cast<int32_t>(stored.size()));
    for (const int32_t number : stored)
        writer.Value(number - 1);
    return ReplaceWholeFile(path, writer.Written());
}

TElementList TableElementsOf(TElementList elements) {
    std::erase_if(elements, [](int32_t number) { return number < 1 || number > ELEMENT_COUNT; });
    std::ranges::sort(elements);
    elements.erase(std::unique(elements.begin(), elements.end()), elements.end());
    return elements;
}
