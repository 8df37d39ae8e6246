#pragma once

#include <string>
#include <string_view>
#include <vector>

// A web page with its pictures and style sheets in one file ("*.mht"), taken apart for printing.
struct TWebArchive {
    struct TPart {
        std::string address;
        std::string bytes;
    };

    std::string page; // in its own encoding
    std::vector<TPart> parts;

    // By the address that the page gives, which may be relative. Null when the file does not hold it.
    const TPart* Find(std::string_view address) const;
};

// A file that is no archive is a page by itself.
TWebArchive ReadWebArchive(std::string_view file);

// The same file without the line breaks that its encoding has put anywhere into the text, to keep lines short. Any
// other file comes back as it is.
std::string JoinCutLines(std::string_view file);
