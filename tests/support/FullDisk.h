#pragma once

#include <csignal>

#include <sys/resource.h>

// For one scope no file can become longer than this, as on a disk that is full.
class CFullDisk {
  public:
    explicit CFullDisk(rlim_t longestFile) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_usual);
        const rlimit full{longestFile, m_usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~CFullDisk() { setrlimit(RLIMIT_FSIZE, &m_usual); }
    CFullDisk(const CFullDisk&) = delete;
    CFullDisk& operator=(const CFullDisk&) = delete;

  private:
    rlimit m_usual{};
};
