#pragma once

#include <QProcess>

#include <string>

// A simulator that runs as long as the object lives.
class CSimulatedInstrument {
  public:
    explicit CSimulatedInstrument(const QStringList& options = {}) {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(QStringLiteral(WYV_SIMULATOR), options);
        m_port = ReadLine().substr(5);
        ReadLine();
    }
    ~CSimulatedInstrument() {
        m_process.closeWriteChannel();
        m_process.waitForFinished();
    }

    const std::string& Port() const { return m_port; }

    // One line of those that "simulator --help" lists; true once it is done.
    bool Control(const std::string& line) {
        m_process.write((line + "\n").c_str());
        return ReadLine() == "ok";
    }

  private:
    std::string ReadLine() {
        while (!m_process.canReadLine() && m_process.waitForReadyRead()) {
        }
        return m_process.readLine().trimmed().toStdString();
    }

    QProcess m_process;
    std::string m_port;
};
