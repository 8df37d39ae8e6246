#include "reports/MeasurementLog.h"

#include "common/Paths.h"
#include "common/TextFiles.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "reports/Ids.h"

#include <QStandardPaths>

#include <algorithm>
#include <limits>
#include <ranges>

#include <fcntl.h>
#include <unistd.h>

static constexpr std::string_view LINE_END = "\r\n";
static constexpr std::chrono::milliseconds LONGEST_WAIT{2000};
static constexpr int64_t LONGEST_HEADER = 1 << 16;
// More than this behind a remembered offset is not one line of ours.
static constexpr int64_t LONGEST_LINE = 1 << 20;
// At the end of a log, where the latest line of a measurement and the letters in use are looked for.
static constexpr int64_t RECENT_BYTES = 1 << 18;

static std::string ReasonText(const TError& error) {
    const bool isRefused = error.code == ERROR_ACCESS_REFUSED || error.code == ERROR_IN_USE;
    return isRefused ? LoadText(IDS_LOG_ACCESS_DENIED) : error.text;
}

// Never empties the file. A folder that takes no lock file may still hold a log that can be written.
static TStatus OpenLocked(const std::filesystem::path& path, CFileLock& lock, QFile& file) {
    if (TResult<CFileLock> taken = WaitForFileLock(path, LONGEST_WAIT))
        lock = *std::move(taken);
    else if (taken.Error().code == ERROR_IN_USE)
        return taken.Error();
    const int descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (descriptor < 0)
        return errno == ENOENT ? MakeError(IDS_LOG_FOLDER_MISSING) : SystemError();
    file.open(descriptor, QIODevice::ReadWrite | QIODevice::Unbuffered, QFileDevice::AutoCloseHandle);
    return {};
}

CMeasurementLog::CMeasurementLog(CSettings settings, const TMeasurementLogSettings& log)
    : m_settings(std::move(settings)), m_path(log.Path), m_hasElements(!log.Elements.empty()), m_isAutomatic(log.Auto),
      m_lines(log, CsvFormatInit()) {}

TError CMeasurementLog::NotWritten(const TError& reason) const {
    return MakeError(IDS_LOG_NOT_WRITTEN, m_path.string(), ReasonText(reason));
}

TStatus CMeasurementLog::OpenMeasurementLog() {
    if (!m_hasElements)
        return MakeError(IDS_LOG_HAS_NO_ELEMENTS);
    if (const TStatus opened = OpenLocked(m_path, m_lock, m_file); !opened)
        return NotWritten(opened.Error());
    const TStatus checked = CheckHeader();
    if (!checked)
        m_file.close();
    return checked;
}

static bool HasSameCells(std::string_view line, std::string_view other, const TCsvFormat& format) {
    return std::ranges::equal(CsvParseLine(line, format), CsvParseLine(other, format), {}, &TCsvCell::text,
                              &TCsvCell::text);
}

// Whether lines without a mark show by their letters that they are in UTF-8.
static bool HasUtf8Letters(std::string_view lines) {
    return std::ranges::any_of(lines, [](unsigned char byte) { return byte >= 0x80; }) && IsValidUtf8(lines);
}

// The file may come from a computer with other regional settings, and a spreadsheet or an editor may have written it
// anew. They leave out the mark of UTF-8.
TStatus CMeasurementLog::CheckHeader() {
    const TResult<std::string> start = ReadAt(0, LONGEST_HEADER);
    if (!start)
        return NotWritten(start.Error());
    m_isNew = start->empty();
    const bool hasMark = start->starts_with(UTF8_MARK);
    std::string_view lines = std::string_view(*start).substr(hasMark ? UTF8_MARK.size() : 0);
    const std::string_view line = TakeLine(lines);
    m_isUtf8 = hasMark || HasUtf8Letters(std::string(line) + RecentLines(m_file.size()));
    const std::string header = Decode(line);
    for (const TCsvFormat& format : {m_lines.Format(), TCsvFormat{".", ","}, TCsvFormat{",", ";"}}) {
        m_lines.SetFormat(format);
        if (m_isNew || HasSameCells(header, Decode(Encode(m_lines.Header())), format))
            return {};
    }
    return MakeError(IDS_LOG_HEADER_DIFFERS, m_path.string());
}

bool CMeasurementLog::FitCodePage(std::span<const TLogEntry> entries) const {
    return std::ranges::all_of(entries, [this](const TLogEntry& entry) { return FitsCodePage(m_lines.Line(entry)); });
}

bool CMeasurementLog::HasLettersOf(std::span<const TLogEntry> entries) const {
    return m_isNew || m_isUtf8 || FitCodePage(entries);
}

TResult<std::string> CMeasurementLog::ReadAt(int64_t offset, int64_t count) {
    std::string bytes(count, '\0');
    const ssize_t got = pread(m_file.handle(), bytes.data(), bytes.size(), offset);
    if (got < 0)
        return SystemError();
    bytes.resize(got);
    return bytes;
}

std::string CMeasurementLog::RecentLines(int64_t size) {
    const int64_t start = std::max<int64_t>(size - RECENT_BYTES, 0);
    const TResult<std::string> end = ReadAt(start, size - start);
    if (!end)
        return {};
    return start == 0 ? *end : end->substr(end->find('\n') + 1);
}

// Two samples may be alike in all cells but the acquisition number.
bool CMeasurementLog::IsRepeated(const TLogEntry& entry, const TStringList& recentLines) const {
    const int32_t acquisition = entry.data.acquisitionId;
    for (const std::string& line : std::views::reverse(recentLines))
        if (acquisition != 0 && line.find(std::to_string(acquisition)) != line.npos &&
            m_lines.AcquisitionOf(Decode(line)) == acquisition)
            return line == Encode(m_lines.Line(entry));
    return false;
}

// The last line of the file if it is the average of this block, else nothing. The file may have been edited since, so
// the remembered offset alone proves nothing.
std::string CMeasurementLog::FindFormerAverage(int32_t blockId, int64_t size) {
    const auto [formerId, offset] = LoadReplaceableLine(m_settings);
    if (blockId == 0 || blockId != formerId || offset <= 0 || offset >= size || size - offset > LONGEST_LINE)
        return {};
    const TResult<std::string> end = ReadAt(offset - 1, size - offset + 1);
    if (!end || std::ssize(*end) != size - offset + 1 || end->front() != '\n')
        return {};
    const std::string line = end->substr(1);
    const bool isOneLine = line.find('\n') >= line.size() - 1;
    return isOneLine && m_lines.AcquisitionOf(Decode(line)) == 0 ? line : "";
}

// The file ends with these bytes afterwards, and is on the disk.
TStatus CMeasurementLog::ReplaceEnd(int64_t offset, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = pwrite(m_file.handle(), bytes.data(), bytes.size(), offset);
        if (written < 0 && errno == EINTR)
            continue;
        if (written < 0)
            return SystemError();
        bytes.remove_prefix(written);
        offset += written;
    }
    if (ftruncate(m_file.handle(), offset) != 0 || fdatasync(m_file.handle()) != 0)
        return SystemError();
    return {};
}

TStatus CMeasurementLog::WriteLogEntries(std::span<const TLogEntry> entries, int32_t blockId) {
    if (entries.empty())
        return {};
    const int64_t size = lseek(m_file.handle(), 0, SEEK_END);
    if (size < 0)
        return NotWritten(SystemError());
    const std::string replaced = FindFormerAverage(blockId, size);
    const int64_t start = size - std::ssize(replaced);

    std::string bytes;
    if (size == 0) {
        m_isUtf8 = !FitsCodePage(m_lines.Header()) || !FitCodePage(entries);
        bytes.append(m_isUtf8 ? UTF8_MARK : "").append(Encode(m_lines.Header())).append(LINE_END);
    } else if (const TResult<std::string> before = ReadAt(start - 1, 1); !before) {
        return NotWritten(before.Error());
    } else if (*before != "\n") {
        bytes = LINE_END;
    }
    int64_t lastLine = 0;
    const TStringList recentLines = m_isAutomatic ? SplitStringList(RecentLines(size), LINE_END) : TStringList();
    for (const TLogEntry& entry : entries) {
        if (IsRepeated(entry, recentLines))
            continue;
        lastLine = start + std::ssize(bytes);
        bytes += Encode(m_lines.Line(entry)).append(LINE_END);
    }

    if (lastLine == 0)
        return {};

    if (const TStatus written = ReplaceEnd(start, bytes); !written) {
        // This needs no more room than the file had. If it fails too, the first reason is the one to tell.
        (void)ReplaceEnd(start, replaced);
        return NotWritten(written.Error());
    }
    // The lines are safe. If this is not stored, the next average is appended instead of replacing this one.
    const bool isReplaceable = blockId != 0 && lastLine <= std::numeric_limits<int32_t>::max();
    (void)SaveReplaceableLine(m_settings, isReplaceable ? TReplaceableLine{blockId, static_cast<int32_t>(lastLine)}
                                                        : TReplaceableLine{});
    return {};
}

TStatus ClearMeasurementLog(const std::filesystem::path& path) {
    CFileLock lock;
    QFile file;
    TStatus status = OpenLocked(path, lock, file);
    if (status && ftruncate(file.handle(), 0) != 0)
        status = SystemError();
    return status ? status : MakeError(IDS_LOG_NOT_EMPTIED, path.string(), ReasonText(status.Error()));
}

static TStatus OpenInTextEditor(const std::filesystem::path& path, const TError& withoutEditor) {
    for (const char* editor : {"gnome-text-editor", "gedit", "kate", "kwrite", "mousepad", "pluma"}) {
        const QString program = QStandardPaths::findExecutable(QLatin1String(editor));
        if (!program.isEmpty())
            return StartProgram(program.toStdString(), {MakeAbsolutePath(path, "").string()});
    }
    return withoutEditor;
}

void ViewMeasurementLog(const std::filesystem::path& path, const QObject& asker, TOpenFailure onFailure) {
    ShellOpen(path, asker, [path, onFailure = std::move(onFailure)](const TError& reason) {
        if (const TStatus shown = FileExists(path) ? OpenInTextEditor(path, reason) : reason; !shown)
            onFailure(shown.Error());
    });
}
