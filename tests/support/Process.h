#pragma once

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
