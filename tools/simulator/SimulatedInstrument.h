#pragma once

#include <QProcess>

#include <string>

// A simulator that runs as long as the object lives.
class CSimulatedInstrument {
  public:
    explicit CSimulatedInstrument(std::initializer_list<const char*> options = {}) {
        QStringList arguments;
        for (const char* option : options)
            arguments += QString::fromUtf8(option);
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(QStringLiteral(WYV_SIMULATOR), arguments);
        ReadPort(ReadLine());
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
        const std::string answer = ReadLine();
        return (ReadPort(answer) ? ReadLine() : answer) == "ok";
    }

    bool IsTubeOn() { return State().find("tube on") != std::string::npos; }
    bool IsShutterOpen() { return State().find("shutter open") != std::string::npos; }

  private:
    std::string State() {
        m_process.write("state\n");
        const std::string state = ReadLine();
        if (ReadLine() != "ok")
            qFatal("The simulator does not tell its state.");
        return state;
    }

    bool ReadPort(const std::string& line) {
        const bool isPort = line.starts_with("port ");
        if (isPort)
            m_port = line.substr(5);
        return isPort;
    }

    std::string ReadLine() {
        while (!m_process.canReadLine() && m_process.waitForReadyRead()) {
        }
        return m_process.readLine().trimmed().toStdString();
    }

    QProcess m_process;
    std::string m_port;
};
