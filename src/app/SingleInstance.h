#pragma once

#include "platform/Files.h"

#include <QLocalServer>

#include <filesystem>
#include <vector>

// Only one program works with a data root. A later start hands its files to that one and ends. The files travel over
// a socket that only the same user can reach.
class CSingleInstance : public QObject {
    Q_OBJECT

  public:
    CSingleInstance();

    // True when this is the only instance; it then listens for others until the object goes. False when another one
    // has received the files. An error when another one runs and cannot be reached, or nobody could reach this one.
    TResult<bool> EnsureSingleInstance(const std::vector<std::filesystem::path>& files);

    // What was handed over since the last call, in its order.
    std::vector<std::filesystem::path> TakeFiles() { return std::exchange(m_files, {}); }

  Q_SIGNALS:
    // The program was started again, with or without files.
    void StartedAgain();

  private:
    void Receive(QLocalSocket& sender);

    CFileLock m_lock;
    QLocalServer m_listener;
    std::vector<std::filesystem::path> m_files;
};
