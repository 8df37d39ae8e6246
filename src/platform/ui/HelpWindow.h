#pragma once

#include <QString>

#include <filesystem>
#include <vector>

enum class EHelpOrder { Number, Name };

struct THelpTopic {
    int number;
    QString title;
};

std::vector<THelpTopic> HelpTopics(const std::filesystem::path& folder);

// Shows the list of topics and one of them, the first without a number, beside the window in front.
void ShowHelpWindow(const std::filesystem::path& folder, EHelpOrder order, int topic = 0);
