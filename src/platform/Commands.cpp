#include "platform/Commands.h"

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
        run(id);
    }
}
