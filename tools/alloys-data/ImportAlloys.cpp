#include "ImportAlloys.h"

#include "common/Csv.h"
#include "platform/Text.h"

#include <map>
#include <optional>

using namespace AlloysDBSpace;

namespace {

enum EColumn { FAMILY, GRADE, OTHER_NAMES, STANDARD, COUNTRY, COMPOSITION, SOURCE, COLUMN_COUNT };

template<class TWork>
void ForEachPart(std::string_view text, char separator, TWork work) {
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        if (const std::string_view part = TrimText(text.substr(0, end)); !part.empty())
            work(part);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}

// "16.0-18.0", "<0.08", ">99.9", "=92.5" in percent.
std::optional<AlloyElement> ParseLimit(Element* element, std::string_view text) {
    const size_t dash = text.find('-');
    const std::string_view number = text.substr(text.find_first_of("<>=") == 0 ? 1 : 0);
    const std::optional<double> low = ParseDouble(dash == text.npos ? number : text.substr(0, dash));
    const std::optional<double> high = dash == text.npos ? low : ParseDouble(text.substr(dash + 1));
    if (!low || !high || *low < 0 || *high < *low || *high > 100)
        return std::nullopt;
    return AlloyElement{element, text[0] == '<' ? 0 : *low / 100, text[0] == '>' ? 1 : *high / 100};
}

// The empty text when all is well, else what is wrong.
std::string ParseComposition(const ElementTable& elements, std::string_view text, Alloy& alloy) {
    std::string fault;
    std::optional<size_t> balance;
    double low = 0;
    double high = 0;
    ForEachPart(text, ';', [&](std::string_view part) {
        const size_t blank = std::min(part.find(' '), part.size());
        const std::string_view limits = TrimText(part.substr(blank));
        Element* element = elements.FindByName(part.substr(0, blank));
        std::optional<AlloyElement> limit;
        if (element && limits == "balance" && !balance) {
            balance = alloy.elements.size();
            limit = AlloyElement{element, 0, 0};
        } else if (element && !limits.empty()) {
            limit = ParseLimit(element, limits);
        }
        if (!limit || alloy.FindElement(element->atomicNumber)) {
            fault = part;
            return;
        }
        low += limit->minConcentration;
        high += limit->maxConcentration;
        alloy.elements.push_back(*limit);
    });
    // What the others leave.
    if (balance) {
        alloy.elements[*balance].minConcentration = std::max(0.0, 1 - high);
        alloy.elements[*balance].maxConcentration = std::max(0.0, 1 - low);
    }
    return fault;
}

} // namespace

TStatus ImportAlloys(AlloysDB& db, std::string_view table) {
    std::vector<TCsvRow> rows;
    std::map<std::string, int> uses; // of a name
    ForEachPart(table, '\n', [&](std::string_view line) {
        rows.push_back(CsvParseLine(line, TCsvFormat()));
        rows.back().resize(COLUMN_COUNT);
        ++uses[rows.back()[GRADE].text];
    });

    for (size_t i = 1; i < rows.size(); ++i) { // the first holds the captions
        const TCsvRow& row = rows[i];
        Alloy& alloy = *db.alloys.AddNew();
        alloy.name = row[GRADE].text;
        if (uses[alloy.name] > 1)
            alloy.name += " (" + row[STANDARD].text + ")";
        alloy.description = row[FAMILY].text;
        if (!row[OTHER_NAMES].text.empty())
            alloy.description += "; " + row[OTHER_NAMES].text;
        const std::string fault = ParseComposition(db.elements, row[COMPOSITION].text, alloy);
        if (alloy.name.empty() || !fault.empty())
            return TError{ERROR_DAMAGED, SafeFormat("Line %d, %s: %s", i + 1, alloy.name, fault)};

        Standard* standard = db.standards.FindByName(row[STANDARD].text);
        if (!standard) {
            standard = db.standards.AddNew();
            standard->name = row[STANDARD].text;
            standard->country = db.countries.FindByName(row[COUNTRY].text);
            if (!standard->country) {
                standard->country = db.countries.AddNew();
                standard->country->name = row[COUNTRY].text;
            }
        }
        standard->alloys.Add(alloy);
    }
    return db.StoreAll();
}
