#pragma once

#include <QString>

#include <filesystem>
#include <string_view>
#include <vector>

enum class EHelpOrder { Number, Title };

struct THelpPage {
    QString name; // of its file, without ".html"
    QString title;
};

// The pages that the resource library names and the folder has, each once, by the numbers of their topics.
std::vector<THelpPage> HelpPages(const std::filesystem::path& folder);

// Shows the list of pages and one of them, the first without a name, beside the window in front. Escape closes it.
void ShowHelpWindow(const std::filesystem::path& folder, EHelpOrder order, std::string_view page = {});
