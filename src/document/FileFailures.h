#pragma once

#include "platform/Questions.h"

#include <filesystem>
#include <span>

// A file that the user has chosen, and why it is not used.
struct TFileFailure {
    std::filesystem::path file;
    TMessageText reason;
};

// Of one that is missing, or no spectrum.
TFileFailure UnreadableFile(const std::filesystem::path& file);

// In one message, however many there are; nothing without any.
void TellFailures(CQuestions& questions, std::span<const TFileFailure> failures);
