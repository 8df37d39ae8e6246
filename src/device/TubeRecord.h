#pragma once

#include "platform/Messages.h"

#include <condition_variable>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <thread>

// The instruments whose tubes may be on, by the serial numbers of their USB bridges. Only this object knows them: the
// devices tell it, and it outlives them. The tube's guard, the status line and all warnings follow it.
//
// An instrument stands in the file from before its tube goes on until it has confirmed that the tube is off. So the
// next start of the program knows what was left on, also after a power cut. Any thread may call.
class CTubeRecord {
  public:
    // Begins with what the program has left in the file when it ran last. The listener hears of each change of Doubts.
    explicit CTubeRecord(std::filesystem::path file, CMessageReceiver::TAddress listener = 0);

    // An exposure is being prepared. The instrument is written down meanwhile, so that its start need not wait. The
    // user knows it by the name.
    void Prepare(const std::string& bridge, const std::string& name);
    // Before the tube goes on, or when it is found on. Waits until the instrument is written down, but not long for a
    // disk that hangs. The guard shares the open file of its port.
    void SetOn(const std::string& bridge, const std::string& name, int port);
    // The instrument has confirmed it, or the user knows.
    void SetOff(const std::string& bridge);
    // The tube should be off, but nothing confirms that. It is in doubt then, if it was ever on.
    void SetUnconfirmed(const std::string& bridge);

    bool MayBeOn(const std::string& bridge) const;
    // Their names, by their bridges.
    std::map<std::string, std::string> Doubts() const;
    // Whether there is a doubt that the user has not been told of. From now on he has.
    bool TakeNews();

  private:
    enum class EState { Prepared, On, InDoubt, Told };
    struct TTube {
        std::string name;
        EState state;
    };

    std::string Content() const;
    void KeepWritten(const std::stop_token& end);
    void TellListener() const;

    const std::filesystem::path m_file;
    const CMessageReceiver::TAddress m_listener;
    mutable std::mutex m_lock;
    std::condition_variable_any m_changed;
    std::map<std::string, TTube> m_tubes;
    std::string m_guarded;
    std::optional<std::string> m_written; // the content of the file; none while that changes
    std::jthread m_writer;                // ends when all is written
};
