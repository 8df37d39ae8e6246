#include "program/SteppedThreads.h"

#include <QGuiApplication>
#include <QHashSeed>

#include <condition_variable>
#include <memory>
#include <semaphore>
#include <system_error>
#include <thread>
#include <vector>

#include <dlfcn.h>
#include <poll.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <unistd.h>

// The linker takes the functions below in place of those of the system. Qt's own threads are left alone. The thread
// sanitizer is to see threads that run at once.
#ifndef __SANITIZE_THREAD__

using namespace std::chrono_literals;

namespace {

struct TSteppedThread {
    pthread_t handle{};
    std::binary_semaphore mayRun{0};
    std::binary_semaphore waits{0}; // or has ended
    bool hasEnded = false;
};

struct TStart {
    std::unique_ptr<std::thread::_State> work;
    std::shared_ptr<TSteppedThread> thread;
};

constexpr std::chrono::nanoseconds FIRST_TIME = 1'800'000'000s; // a day in January 2027

std::vector<std::shared_ptr<TSteppedThread>> TheThreads;
std::chrono::nanoseconds TheTime = FIRST_TIME;
bool IsStepping = false;
thread_local TSteppedThread* TheOwn = nullptr; // none: the main thread, or one of Qt's

bool IsMainThread() {
    static thread_local const bool isMain = gettid() == getpid();
    return isMain;
}

// Whether the calling thread lives in the time of the stepped program.
bool IsStepped() {
    return TheOwn || (IsStepping && IsMainThread());
}

void Step(TSteppedThread& thread) {
    if (thread.hasEnded)
        return;
    thread.mayRun.release();
    thread.waits.acquire();
}

void WaitForNextStep() {
    TheOwn->waits.release();
    TheOwn->mayRun.acquire();
}

void* Run(void* argument) {
    const std::unique_ptr<TStart> start(static_cast<TStart*>(argument));
    if (!start->thread) {
        start->work->_M_run();
        return nullptr;
    }
    TheOwn = start->thread.get();
    TheOwn->mayRun.acquire();
    start->work->_M_run();
    start->work.reset();
    TheOwn->hasEnded = true;
    std::exchange(TheOwn, nullptr)->waits.release();
    return nullptr;
}

timespec ToTimespec(std::chrono::nanoseconds time) {
    return {.tv_sec = time / 1s, .tv_nsec = (time % 1s).count()};
}

template<class TFunction>
TFunction* SystemFunction(const char* name) {
    return reinterpret_cast<TFunction*>(dlsym(RTLD_NEXT, name));
}

const bool IsPrepared = [] {
    setenv("QT_NO_GLIB", "1", 1); // its event loop would sleep in another function
    QHashSeed::setDeterministicGlobalSeed();
    return true;
}();

} // namespace

void std::thread::_M_start_thread(_State_ptr work, void (*)()) {
    auto thread = IsStepped() ? std::make_shared<TSteppedThread>() : nullptr;
    auto start = std::make_unique<TStart>(TStart{std::move(work), thread});
    if (const int error = pthread_create(&_M_id._M_thread, nullptr, &Run, start.get()))
        throw std::system_error(error, std::generic_category());
    (void)start.release();
    if (thread) {
        thread->handle = _M_id._M_thread;
        TheThreads.push_back(std::move(thread));
    }
}

// Whoever waits for a thread to end lets it run.
void std::thread::join() {
    const auto isThis = [this](const auto& thread) { return pthread_equal(thread->handle, _M_id._M_thread); };
    if (const auto found = std::ranges::find_if(TheThreads, isThis); found != TheThreads.end()) {
        const std::shared_ptr<TSteppedThread> thread = *found;
        while (!thread->hasEnded)
            Step(*thread);
        std::erase(TheThreads, thread);
    }
    pthread_join(_M_id._M_thread, nullptr);
    _M_id = {};
}

// A waiting thread wakes in each step and looks whether it may go on, as it must be ready to do at any time.
void std::condition_variable::wait(std::unique_lock<std::mutex>& lock) noexcept {
    if (!TheOwn) {
        pthread_cond_wait(native_handle(), lock.mutex()->native_handle());
        return;
    }
    lock.unlock();
    WaitForNextStep();
    lock.lock();
}

extern "C" int pthread_cond_clockwait(pthread_cond_t* condition, pthread_mutex_t* mutex, clockid_t clock,
                                      const timespec* end) {
    static const auto wait = SystemFunction<decltype(pthread_cond_clockwait)>("pthread_cond_clockwait");
    if (!TheOwn)
        return wait(condition, mutex, clock, end);
    pthread_mutex_unlock(mutex);
    WaitForNextStep();
    return pthread_mutex_lock(mutex);
}

extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
    if ((clock != CLOCK_MONOTONIC && clock != CLOCK_REALTIME) || !IsStepped())
        return static_cast<int>(syscall(SYS_clock_gettime, clock, time));
    *time = ToTimespec(TheTime);
    return 0;
}

// The other ways to ask for the time of day.
extern "C" int timespec_get(timespec* time, int base) noexcept {
    clock_gettime(CLOCK_REALTIME, time);
    return base;
}

extern "C" int gettimeofday(timeval* time, void*) noexcept {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    *time = {.tv_sec = now.tv_sec, .tv_usec = now.tv_nsec / 1000};
    return 0;
}

extern "C" time_t time(time_t* time) noexcept {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return time ? *time = now.tv_sec : now.tv_sec;
}

// Qt's event loop sleeps here.
extern "C" int ppoll(pollfd* files, nfds_t count, const timespec* time, const sigset_t* signals) {
    static constexpr timespec NO_TIME{};
    static const auto poll = SystemFunction<decltype(ppoll)>("ppoll");
    if (!IsStepped() || (time && time->tv_sec == 0 && time->tv_nsec == 0))
        return poll(files, count, time, signals);
    if (const int ready = poll(files, count, &NO_TIME, signals))
        return ready;
    for (size_t i = 0; i < TheThreads.size(); i++)
        Step(*std::shared_ptr(TheThreads[i]));
    if (time)
        TheTime += std::chrono::seconds(time->tv_sec) + std::chrono::nanoseconds(time->tv_nsec);
    return poll(files, count, time || !TheThreads.empty() ? &NO_TIME : nullptr, signals);
}

CSteppedThreads::CSteppedThreads() {
    IsStepping = QGuiApplication::platformName() == QStringLiteral("offscreen");
}

CSteppedThreads::~CSteppedThreads() {
    IsStepping = false;
}

#else

CSteppedThreads::CSteppedThreads() = default;
CSteppedThreads::~CSteppedThreads() = default;

#endif
