#pragma once

#include "platform/Files.h"

#include <sys/wait.h>
#include <unistd.h>

#include <exception>
#include <functional>

// Runs the work in a process of its own and gives its exit status as waitpid does: 0 when the work gave true.
inline int RunInProcess(const std::function<bool()>& work) {
    const pid_t child = fork();
    if (child == 0)
        _exit(work() ? 0 : 1);
    int status = -1;
    waitpid(child, &status, 0);
    return status;
}

// The process with this parent and name; 0 when there is none.
inline pid_t FindChild(pid_t parent, const std::string& name) {
    for (const std::filesystem::directory_entry& entry : std::filesystem::directory_iterator("/proc")) {
        const TResult<std::string> status = ReadWholeFile(entry.path() / "status");
        if (status && status->starts_with("Name:\t" + name + "\n") &&
            status->find("\nPPid:\t" + std::to_string(parent) + "\n") != std::string::npos)
            return std::stoi(entry.path().filename());
    }
    return 0;
}

// The same for one that has been started, but may not have its name yet.
inline pid_t AwaitChild(pid_t parent, const std::string& name) {
    pid_t child = 0;
    while (child == 0)
        child = FindChild(parent, name);
    return child;
}
