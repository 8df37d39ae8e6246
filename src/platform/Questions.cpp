#include "platform/Questions.h"

#include "platform/Resources.h"

std::string FormatMessageText(const TMessageText& message) {
    return FormatArguments(message.text == 0 ? "%s" : CurrentResources().Text(message.text), message.arguments);
}
