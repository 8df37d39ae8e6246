#include "cmdlib/port/DevicePort.h"

#include "cmdlib/port/PortSearch.h"
#include "cmdlib/port/SerialPort.h"

#include <condition_variable>
#include <mutex>

static bool WaitUnlessStopped(std::chrono::milliseconds time, const std::stop_token& stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, time, [] { return false; });
    return !stop.stop_requested();
}

bool CDevicePort::Wait(std::chrono::milliseconds time, const std::stop_token& stop) {
    return WaitUnlessStopped(time, stop);
}

bool CPortOpener::Wait(std::chrono::milliseconds time, const std::stop_token& stop) {
    return WaitUnlessStopped(time, stop);
}

TAttachedInstrument CPortOpener::FindInstrument() {
    const std::vector<TAttachedInstrument> instruments = FindInstruments();
    return instruments.empty() ? TAttachedInstrument() : instruments.front();
}

std::vector<TAttachedInstrument> CSerialPortOpener::FindInstruments() {
    return FindSpectrometers();
}

TResult<std::shared_ptr<CDevicePort>> CSerialPortOpener::Open(const std::filesystem::path& port) {
    const TResult<std::shared_ptr<CSerialPort>> opened = CSerialPort::Open(port);
    if (!opened)
        return opened.Error();
    return std::shared_ptr<CDevicePort>(*opened);
}
