#pragma once

#include "platform/Messages.h"
#include "platform/Settings.h"

#include <map>
#include <mutex>
#include <set>
#include <thread>

// The instruments whose tubes may be on, by their serial numbers. Only this object knows them: the devices tell it, and
// it outlives them. The settings, the tube's guard, the status line and all warnings follow it.
//
// An instrument stands in the settings from before its tube goes on until it has confirmed that the tube is off. So the
// next start of the program knows what was left on, also after a power cut. Any thread may call.
class CTubeRecord {
  public:
    // Begins with what the program has left when it ran last. The listener hears of each change of Doubts.
    explicit CTubeRecord(const CSettings& settings, CMessageReceiver::TAddress listener = 0);
    ~CTubeRecord();

    // An exposure is being prepared. The instrument is written down meanwhile, so that its start need not wait.
    void Prepare(const std::string& serial);
    // Before the tube goes on, or when it is found on. Returns when the instrument is written down. The guard shares
    // the open file of its port.
    void SetOn(const std::string& serial, int port);
    // The instrument has confirmed it, or the user knows.
    void SetOff(const std::string& serial);
    // The tube should be off, but nothing confirms that. It is in doubt then, if it was ever on.
    void SetUnconfirmed(const std::string& serial);

    bool MayBeOn(const std::string& serial) const;
    std::set<std::string> Doubts() const;
    // Whether there is a doubt that the user has not been told of. From now on he has.
    bool TakeNews();

  private:
    enum class ETube { Prepared, On, InDoubt, Told };
    using TTubes = std::map<std::string, ETube>;

    void Write(const std::string& serial);
    void AwaitWriting();
    void Erase(TTubes::iterator tube);
    void TellListener() const;

    CSettings m_settings;
    const CMessageReceiver::TAddress m_listener;
    mutable std::mutex m_lock;
    TTubes m_tubes;
    std::string m_guarded;
    std::thread m_writer;
};
