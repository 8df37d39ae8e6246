#include "periodic/LineOriginals.h"

#include "common/ByteStream.h"
#include "common/Numbers.h"
#include "common/Paths.h"
#include "services/DataFolders.h"

// The file begins with this number; the records follow.
static constexpr int32_t RECORD_SIZE = 16;

template<class TStream, class TRecord>
static void Exchange(TStream& stream, TRecord& record) {
    stream.Value(record.Xkey);
    stream.Value(record.Energy);
    stream.Value(record.NewProbability);
}

bool IsSameEnergy(const TLineValues& a, const TLineValues& b) {
    return FormatDoubleFixed(a.Energy, 4) == FormatDoubleFixed(b.Energy, 4);
}

bool IsSameProbability(const TLineValues& a, const TLineValues& b) {
    return FormatDoubleFixed(a.NewProbability, 6) == FormatDoubleFixed(b.NewProbability, 6);
}

std::filesystem::path LineOriginalsPath(const std::filesystem::path& database) {
    return DatabaseEditsFolder() / database.filename().replace_extension(".xraysorg");
}

TLineOriginals LoadLineOriginals(const std::filesystem::path& path) {
    const TResult<std::string> bytes = ReadWholeFile(path);
    if (!bytes)
        return {};
    CByteReader reader(*bytes);
    if (reader.Read<int32_t>() != RECORD_SIZE || reader.Left() % RECORD_SIZE != 0)
        return {};
    TLineOriginals originals(reader.Left() / RECORD_SIZE);
    for (TLineOriginal& original : originals)
        Exchange(reader, original);
    return originals;
}

TStatus SaveLineOriginals(const std::filesystem::path& path, const TLineOriginals& originals) {
    if (originals.empty())
        return RemoveFile(path);
    CByteWriter writer;
    writer.Value(RECORD_SIZE);
    for (const TLineOriginal& original : originals)
        Exchange(writer, original);
    const TStatus folder = CreateDirectoryPath(path.parent_path());
    return folder ? ReplaceWholeFile(path, writer.Written()) : folder;
}
