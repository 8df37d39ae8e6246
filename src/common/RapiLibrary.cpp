#include "common/RapiLibrary.h"

#include "platform/Files.h"

#include <cstdlib>

#include <dlfcn.h>

template<class TCall>
static bool Bind(void* library, const char* name, TCall*& call) {
    call = reinterpret_cast<TCall*>(dlsym(library, name));
    return call;
}

std::shared_ptr<const TRapiCalls> LoadRapiLibrary() {
    const char* named = std::getenv("WYV_RAPI_LIBRARY");
    const std::filesystem::path path = named ? named : ProgramFolder() / "librapi.so";
    // It stays loaded: threads of its own may outlive a connection.
    void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    if (!library)
        return nullptr;
    TRapiCalls calls;
#define RAPI_BIND(name) &&Bind(library, #name, calls.name)
    const bool isComplete = true RAPI_CALLS(RAPI_BIND);
#undef RAPI_BIND
    dlclose(library);
    return isComplete ? std::make_shared<const TRapiCalls>(calls) : nullptr;
}
