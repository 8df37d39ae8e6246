#include "editor/ClipboardAlloys.h"

#include "alloys/AlloyEdits.h"
#include "alloys/CompositionLimits.h"
#include "common/TextSearch.h"
#include "editor-resources/Ids.h"

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <unordered_set>

namespace Kez {

static std::string Opening(std::string_view tag) {
    return SafeFormat("<•%s•>", tag);
}

static std::string Closing(std::string_view tag) {
    return SafeFormat("</•%s•>", tag);
}

static std::string Field(std::string_view indent, std::string_view tag, std::string_view text) {
    return SafeFormat("%s%s%s%s\r\n", indent, Opening(tag), text, Closing(tag));
}

static std::string Block(std::string_view indent, std::string_view tag, std::string_view lines,
                         std::string_view end = "\r\n") {
    return SafeFormat("%s%s\r\n%s%s%s%s", indent, Opening(tag), lines, indent, Closing(tag), end);
}

static std::string WriteStandard(const Standard& standard) {
    return Block("", "STANDARD",
                 Field("\t", "NAME", standard.name) + Field("\t", "DESCR", standard.description) +
                     Field("\t", "COUNTRY", standard.country ? standard.country->name : ""));
}

static std::string WriteAlloy(AlloysDB& db, const Alloy& alloy) {
    std::string text = Field("\t", "NAME", alloy.name) + Field("\t", "DESCR", alloy.description);
    std::string lines;
    for (const AlloyElement& limit : alloy.elements)
        lines += Field("\t\t", "ELEMENT", FormatCompositionLimit(limit, 8));
    text += Block("\t", "ELEMENTS", lines);
    if (const auto standards = db.GetStandards(alloy)) {
        lines.clear();
        for (const Standard* standard : *standards)
            lines += Field("\t\t", "STANDARD", standard->name);
        text += Block("\t", "STANDARDS", lines);
    }
    return Block("", "ALLOY", text);
}

std::string WriteClipboardAlloys(AlloysDB& db, const std::vector<Alloy*>& alloys) {
    static constexpr std::string_view EMPTY_LINE_AFTER = "\r\n\r\n";
    std::string standards;
    for (const Standard* standard : StandardsOfAlloys(db, alloys))
        standards += WriteStandard(*standard);
    std::string records;
    for (const Alloy* alloy : alloys)
        records += WriteAlloy(db, *alloy);
    return Block("", "KEZDATA",
                 "\r\n" + Block("", "KEZSTANDARDS", standards, EMPTY_LINE_AFTER) +
                     Block("", "KEZALLOYS", records, EMPTY_LINE_AFTER));
}

// Takes the next part with this tag off the text, with what stands before it; nothing when there is no whole one.
static std::optional<std::string_view> TakePart(std::string_view& text, std::string_view tag) {
    const std::string opening = Opening(tag);
    const std::string closing = Closing(tag);
    const size_t start = FindNoCase(text, opening);
    const size_t end = start == text.npos ? text.npos : FindNoCase(text, closing, start + opening.size());
    if (end == text.npos)
        return {};
    const std::string_view part = text.substr(start + opening.size(), end - start - opening.size());
    text.remove_prefix(end + closing.size());
    return part;
}

static std::optional<std::string_view> FindPart(std::string_view text, std::string_view tag) {
    return TakePart(text, tag);
}

static std::string FieldOf(std::string_view record, std::string_view tag) {
    return std::string(FindPart(record, tag).value_or(""));
}

// Adds a standard, unless the database already has one of this name.
static void ReadStandard(AlloysDB& db, std::string_view record) {
    const std::string name = FieldOf(record, "NAME");
    if (name.empty() || db.standards.FindByName(name))
        return;
    Standard& standard = *db.standards.AddNew();
    standard.name = name;
    standard.description = FieldOf(record, "DESCR");
    const std::string country = FieldOf(record, "COUNTRY");
    if (country.empty())
        return;
    standard.country = db.countries.FindByName(country);
    if (!standard.country) {
        standard.country = db.countries.AddNew();
        standard.country->name = country;
    }
}

namespace {

struct TAlloyRecord {
    std::string name;
    std::string description;
    std::vector<AlloyElement> elements;
    std::vector<Standard*> standards;
};

} // namespace

// Nothing when the record is wrong: without a name, without limits or with two for one element.
static std::optional<TAlloyRecord> ReadAlloy(const AlloysDB& db, std::string_view text) {
    TAlloyRecord record = {FieldOf(text, "NAME"), FieldOf(text, "DESCR"), {}, {}};
    std::optional<std::string_view> lines = FindPart(text, "ELEMENTS");
    if (record.name.empty() || !lines)
        return {};
    while (const auto line = TakePart(*lines, "ELEMENT")) {
        AlloyElement limit;
        if (ParseCompositionLimit(db.elements, *line, limit) != ELimitFault::None ||
            std::ranges::find(record.elements, limit.element, &AlloyElement::element) != record.elements.end())
            return {};
        record.elements.push_back(limit);
    }
    lines = FindPart(text, "STANDARDS");
    while (const auto name = lines ? TakePart(*lines, "STANDARD") : std::nullopt)
        if (Standard* standard = db.standards.FindByName(*name))
            record.standards.push_back(standard);
    return record;
}

static void Fill(Alloy& alloy, TAlloyRecord& record) {
    alloy.name = std::move(record.name);
    alloy.description = std::move(record.description);
    alloy.elements = std::move(record.elements);
    for (Standard* standard : record.standards)
        standard->alloys.Add(alloy);
}

TPastedAlloys ReadClipboardAlloys(COpenAlloysDb& db, std::string_view text) {
    AlloysDB& model = db.Model();
    const std::optional<std::string_view> data = FindPart(text, "KEZDATA");
    if (!data) {
        db.Questions().Tell({IDS_CLIPBOARD_HAS_NO_ALLOYS});
        return {};
    }
    std::string_view standards = FindPart(*data, "KEZSTANDARDS").value_or("");
    while (const auto record = TakePart(standards, "STANDARD"))
        ReadStandard(model, *record);

    std::unordered_map<std::string, Alloy*> known; // by name, to keep large pastes quick
    for (const auto& alloy : model.alloys)
        known.emplace(ToLower(alloy->name), alloy.get());

    TPastedAlloys pasted;
    std::unordered_set<const Alloy*> handled;
    std::optional<EAnswer> replace;
    bool hasInvalid = false;
    std::string_view alloys = FindPart(*data, "KEZALLOYS").value_or("");
    while (const auto part = replace == EAnswer::Cancel ? std::nullopt : TakePart(alloys, "ALLOY")) {
        std::optional<TAlloyRecord> record = ReadAlloy(model, *part);
        if (!record) {
            hasInvalid = true;
            continue;
        }
        Alloy*& alloy = known[ToLower(record->name)];
        if (alloy) {
            if (!replace)
                replace = db.Questions().Ask({IDS_ASK_REPLACE_ALLOYS, {}, EIcon::Question}, EButtons::YesNoCancel);
            if (replace != EAnswer::Yes || handled.contains(alloy))
                continue;
            ResetAlloy(model, *alloy);
            pasted.replaced.push_back(alloy);
        } else {
            alloy = model.alloys.AddNew();
            pasted.added.push_back(alloy);
        }
        handled.insert(alloy);
        Fill(*alloy, *record);
    }

    const TStatus written = model.Transact([&]() -> TStatus {
        TStatus stored = model.StoreAll();
        if (stored)
            stored = UpdateAlloys(model, pasted.replaced);
        return stored ? StoreAllStandardLinks(model) : stored;
    });
    if (!db.ReportResult(written, CHANGE_PASTED))
        return {};
    if (hasInvalid && replace != EAnswer::Cancel)
        db.Questions().Tell({IDS_CLIPBOARD_HAS_BAD_ALLOYS});
    return pasted;
}

} // namespace Kez
