#include "platform/Commands.h"

#include "platform/Defects.h"

void CCommandTarget::AddCommands(int last, TCommand command) {
    const auto next = m_commands.lower_bound(command.first);
    if (next != m_commands.end() && next->second.first <= last)
        return ReportDefect("Command " + std::to_string(std::max(command.first, next->second.first)) +
                            " has a handler already.");
    m_commands.emplace(last, std::move(command));
}

void CCommandTarget::RemoveCommand(int id) {
    if (HandlesCommand(id))
        m_commands.erase(m_commands.lower_bound(id));
}

std::vector<int> CCommandTarget::HandledCommands() const {
    std::vector<int> ids;
    for (const auto& [last, command] : m_commands)
        for (int id = command.first; id <= last; ++id)
            ids.push_back(id);
    return ids;
}

const CCommandTarget::TCommand* CCommandTarget::FindCommand(int id) const {
    const auto found = m_commands.lower_bound(id);
    return found != m_commands.end() && found->second.first <= id ? &found->second : nullptr;
}

TCommandState CCommandTarget::CommandState(int id) const {
    const TCommand* command = FindCommand(id);
    if (!command)
        return {.enabled = false};
    return command->rule ? command->rule(id) : TCommandState{};
}

void CCommandTarget::RunCommand(int id) const {
    if (const TCommand* command = FindCommand(id)) {
        const std::function<void(int)> run = command->run; // it may destroy the target
        const std::shared_ptr<const void> alive = KeepAlive();
        run(id);
    }
}
