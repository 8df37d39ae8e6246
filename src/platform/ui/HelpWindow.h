#pragma once

#include <QString>

#include <filesystem>
#include <string_view>
#include <vector>

enum class EHelpOrder { Subject, Title };

struct THelpPage {
    QString subject;
    QString name; // of its file, without ".html"
    QString title;
};

// The pages in the order of the folder's "contents.txt", where each subject is a line, with the names of its pages
// indented below it. A page whose file is missing has no title.
std::vector<THelpPage> HelpPages(const std::filesystem::path& folder);

// Shows the list of pages and one of them, the first without a name. The window stays, and can be used, while dialogs
// come and go. Escape closes it.
void ShowHelpWindow(const std::filesystem::path& folder, EHelpOrder order, std::string_view page = {});
