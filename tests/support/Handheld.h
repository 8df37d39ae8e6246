#pragma once

#include "platform/Files.h"
#include "platform/Settings.h"
#include "support/DeviceKeys.h"
#include "support/Fixture.h"
#include "support/StandInDevice.h"

#include <cstdlib>
#include <fstream>

#include <dlfcn.h>

// A handheld analyser, connected as long as the object lives.
class CTestHandheld {
  public:
    CTestHandheld() : m_library(dlopen(HANDHELD_STAND_IN, RTLD_NOW | RTLD_LOCAL)) {
        setenv("WYV_RAPI_LIBRARY", HANDHELD_STAND_IN, 1);
        std::filesystem::create_directories(m_folder / "files");
        Plug();
    }
    ~CTestHandheld() {
        Device() = {};
        unsetenv("WYV_RAPI_LIBRARY");
        dlclose(m_library);
    }
    CTestHandheld(const CTestHandheld&) = delete;
    CTestHandheld& operator=(const CTestHandheld&) = delete;

    void Plug() { Device().folder = m_folder.Path(); }
    void Unplug() { Device().folder.clear(); }
    // Counts the calls anew. The link breaks at this one, for good or for it alone; 0: never.
    void FailAtCall(int call, bool recovers = false) {
        Device().calls = 0;
        Device().failingCall = call;
        Device().recovers = recovers;
    }
    // The link breaks for good when this function of its library is called.
    void FailAt(const char* function) { Device().failingFunction = function; }
    void Mend() {
        Device().failingFunction.clear();
        Device().failingCall = 0;
    }
    TStandInDevice& Device() { return *static_cast<TStandInDevice*>(dlsym(m_library, "StandInDevice")); }

    // Where a path of the device lies here.
    std::filesystem::path Local(std::string_view devicePath) const {
        return m_folder / "files" / PathFromStored(devicePath).relative_path();
    }
    void WriteFile(std::string_view devicePath, std::string_view content) const {
        std::filesystem::create_directories(Local(devicePath).parent_path());
        std::ofstream(Local(devicePath)) << content;
    }
    // HKEY_CURRENT_USER.
    CSettings Registry() const { return {RegistryFile(), ""}; }
    std::filesystem::path RegistryFile() const { return m_folder / "registry.db"; }

  private:
    CTemporaryFolder m_folder;
    void* m_library;
};
