#include "document/DocumentFile.h"

#include "common/Elements.h"
#include "document/SpectrumNames.h"
#include "platform/Files.h"
#include "spectrum/SpectrumBlocks.h"

// The tube and the properties follow the comparison. Behind a damaged one they are found by the properties' tag.
static void ReadTubeAndProperties(std::string_view image, size_t comparisonStart, CByteReader reader,
                                  TDocumentFile& file) {
    const bool isInStep = reader.IsGood() && reader.Left() >= TUBE_BLOCK_SIZE &&
                          image.substr(reader.Position() + TUBE_BLOCK_SIZE).starts_with(REGISTRY_TAG);
    const size_t registry = isInStep ? image.npos : image.find(REGISTRY_TAG, comparisonStart + TUBE_BLOCK_SIZE);
    if (registry != image.npos) {
        reader = CByteReader(image);
        reader.MoveTo(registry - TUBE_BLOCK_SIZE);
    }
    ReadTubeBlock(reader, file.spectrum);
    ReadRegistryBlock(reader, file.store);
}

std::optional<TDocumentFile> ReadDocumentFile(std::string_view image, const std::filesystem::path& path,
                                              TStoredComparison& comparison) {
    TDocumentFile file{.spectrum = {.realTime = -1}};
    TDocumentHeader header;
    CByteReader reader(image);
    ReadSpectrumStart(reader, file.spectrum, &header);
    for (const int32_t index : ReadMarkedElements(reader)) {
        if (index < 0 || index >= ELEMENT_COUNT)
            return std::nullopt;
        AddElementToList(file.markedElements, index + 1, ELEMENT_COUNT);
    }
    if (!reader.IsGood())
        return std::nullopt;

    const size_t comparisonStart = reader.Position();
    comparison = ReadCompareBlock(reader, path);
    if (reader.IsGood())
        comparison.bytes = image.substr(comparisonStart, reader.Position() - comparisonStart);
    ReadTubeAndProperties(image, comparisonStart, reader, file);
    file.back = header.back;
    file.properties.comment = header.comment;
    LoadMetadata(file.store, file.properties, file.spectrum);
    return file;
}

std::string WriteDocumentFile(TDocumentFile& file, std::string_view compareBlock) {
    StoreMetadata(file.properties, file.spectrum, file.store);
    // The program's selection may hold entries that are no elements; a file with one of them could not be opened.
    std::erase_if(file.markedElements, [](int32_t number) { return number < 1 || number > ELEMENT_COUNT; });

    const TDocumentHeader header{file.back, file.properties.comment};
    CByteWriter writer;
    WriteSpectrumStart(writer, file.spectrum, &header);
    WriteMarkedElements(writer, file.markedElements);
    writer.Bytes(compareBlock);
    WriteTubeBlock(writer, file.spectrum);
    WriteRegistryBlock(writer, file.store);
    return writer.Written();
}

TStatus EditSpectrumFile(const std::filesystem::path& path, const std::function<bool(TDocumentProperties&)>& edit) {
    const TResult<std::string> image = ReadWholeFile(path);
    if (!image)
        return image.Error();
    TStoredComparison comparison;
    std::optional<TDocumentFile> file = ReadDocumentFile(*image, path, comparison);
    if (!file || comparison.bytes.empty())
        return TError{ERROR_DAMAGED, FormatSystemError(ERROR_DAMAGED)};
    file->spectrum.task = HasSpectrumExtension(path, true) ? SPECTRUM_TASK_LIGHT : SPECTRUM_TASK_MAIN;
    return edit(file->properties) ? ReplaceWholeFile(path, WriteDocumentFile(*file, comparison.bytes)) : TStatus();
}
