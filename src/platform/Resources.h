#pragma once

#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

// Numbered texts, in tables of plain C++: one for each subsystem.
struct TTextResource {
    int id;
    const char* text; // UTF-8
};

// Data of a named kind, like the kind "SQL" with the name "ALLOYSDB_CREATE".
struct TDataResource {
    const char* kind;
    const char* name;
    std::string_view data;
};

// The texts, data and window templates of one program. It keeps views of the tables, which are constants.
class CResourceLibrary {
  public:
    // A number that stands in two tables is a mistake: the first holds, and HasDuplicates tells tests.
    void AddTexts(std::span<const TTextResource> texts);
    void AddData(std::span<const TDataResource> data);

    // Empty when there is no such text.
    std::string_view Text(int id) const;
    bool HasText(int id) const { return m_texts.contains(id); }
    // Empty when there is no such data; names are compared without regard to case.
    std::string_view Data(std::string_view kind, std::string_view name) const;
    bool HasDuplicates() const { return m_duplicates; }

  private:
    std::unordered_map<int, std::string_view> m_texts;
    std::unordered_map<std::string, std::string_view> m_data;
    bool m_duplicates = false;
};

// The library that all numbers mean; start-up names it once. It must live as long as the program.
void SetCurrentResources(const CResourceLibrary& library);
const CResourceLibrary& CurrentResources();

// A text of the current library.
std::string LoadText(int id);
