#include <QCoreApplication>
#include <QEvent>

#include <cstdarg>
#include <dlfcn.h>
#include <mutex>
#include <sched.h>
#include <unistd.h>

// Part of every program with windows in a build for the thread sanitizer. Debian's Qt is not built for that sanitizer,
// which therefore sees none of Qt's locks. This file keeps it out of Qt, and shows it the one promise of Qt on which
// our own threads rely: a queued call or signal arrives after all that its sender did before. For that, some functions
// here take the place of those in the libraries.

extern "C" const char* __tsan_default_suppressions() {
    return "called_from_lib:libQt6Core.so.6\n"
           "called_from_lib:libQt6Gui.so.6\n"
           "called_from_lib:libQt6Network.so.6\n"
           "called_from_lib:libQt6DBus.so.6\n"
           "called_from_lib:libglib-2.0.so.0\n";
}

template<class TFunction>
static TFunction* Original(const char* symbol) {
    return reinterpret_cast<TFunction*>(dlsym(RTLD_NEXT, symbol));
}

// Other threads hold it while they send, and the user-interface thread passes through it before each call that arrives.
static std::recursive_mutex sending;

// Qt's own threads may wait until what they send has arrived, and would then never give the lock back.
static std::unique_lock<std::recursive_mutex> LockInOtherThread(bool neverWaits) {
    return neverWaits && gettid() != getpid() ? std::unique_lock(sending) : std::unique_lock<std::recursive_mutex>();
}

bool QMetaObject::invokeMethodImpl(QObject* object, QtPrivate::QSlotObjectBase* call, Qt::ConnectionType type,
                                   void* result) {
    static const auto original = Original<bool(QObject*, QtPrivate::QSlotObjectBase*, Qt::ConnectionType, void*)>(
        "_ZN11QMetaObject16invokeMethodImplEP7QObjectPN9QtPrivate15QSlotObjectBaseEN2Qt14ConnectionTypeEPv");
    const auto lock = LockInOtherThread(type == Qt::QueuedConnection);
    return original(object, call, type, result);
}

void QMetaObject::activate(QObject* sender, const QMetaObject* type, int signal, void** arguments) {
    static const auto original =
        Original<void(QObject*, const QMetaObject*, int, void**)>("_ZN11QMetaObject8activateEP7QObjectPKS_iPPv");
    const auto lock = LockInOtherThread(type->className()[0] != 'Q');
    original(sender, type, signal, arguments);
}

class CArrivingCalls : public QObject {
  public:
    using QObject::QObject;

    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::MetaCall)
            const std::lock_guard lock(sending);
        return false;
    }
};

static void WatchArrivingCalls() {
    qApp->installEventFilter(new CArrivingCalls(qApp));
}

Q_COREAPP_STARTUP_FUNCTION(WatchArrivingCalls)

// QProcess lets its child share the memory until that starts its program. The sanitizer would take the parent for the
// child from then on.
extern "C" int clone(int (*child)(void*), void* stack, int flags, void* argument, ...) noexcept {
    static const auto original = Original<decltype(clone)>("clone");
    va_list more;
    va_start(more, argument);
    int* const descriptor = va_arg(more, int*); // of the new process; Qt passes nothing further
    va_end(more);
    return original(child, stack, flags & ~(CLONE_VM | CLONE_VFORK), argument, descriptor, nullptr, nullptr);
}
