#include "platform/Questions.h"

#include "platform/Resources.h"

#include <utility>

std::string FormatMessageText(const TMessageText& message) {
    return FormatArguments(message.text == 0 ? "%s" : CurrentResources().Text(message.text), message.arguments);
}

void CQuestions::Tell(const TMessageText& message) {
    if (m_collected && message.icon != EIcon::Stop)
        m_collected->push_back(message);
    else
        Ask(message, EButtons::Ok);
}

std::vector<TMessageText> CQuestions::CollectMessages(const std::function<void()>& work) {
    std::vector<TMessageText> messages;
    std::vector<TMessageText>* former = std::exchange(m_collected, &messages);
    work();
    m_collected = former;
    return messages;
}
