#include "app/SingleInstance.h"

#include "app/Ids.h"
#include "common/Paths.h"
#include "common/Sha256.h"
#include "platform/Resources.h"

#include <QLocalSocket>
#include <QStandardPaths>

namespace fs = std::filesystem;

// In a hand-over each path ends with a byte 0, which no path can hold. An empty path ends the list.
static constexpr char END_OF_PATH = '\0';
static constexpr char RECEIVED[] = "ok";

// In the user's own folder for sockets, and named after the data root.
static QString ListenerName() {
    static constexpr size_t NAME_BYTES = 8; // the whole path of a socket must be short
    std::error_code error;
    const std::string root = Sha256(fs::weakly_canonical(DataRoot(), error).string()).substr(0, NAME_BYTES);
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + QStringLiteral("/wyv-") +
           QString::fromLatin1(QByteArray::fromStdString(root).toHex());
}

static bool SendArgumentsToInstance(const std::vector<fs::path>& files) {
    QLocalSocket socket;
    socket.connectToServer(ListenerName());
    if (!socket.waitForConnected())
        return false;
    std::string list;
    for (const fs::path& file : files)
        list += file.string() + END_OF_PATH;
    socket.write(QByteArray::fromStdString(list + END_OF_PATH));
    return socket.waitForReadyRead();
}

CSingleInstance::CSingleInstance() {
    m_listener.setSocketOptions(QLocalServer::UserAccessOption);
    connect(&m_listener, &QLocalServer::newConnection, this, [this] {
        while (QLocalSocket* sender = m_listener.nextPendingConnection()) {
            connect(sender, &QLocalSocket::readyRead, this, [this, sender] { Receive(*sender); });
            connect(sender, &QLocalSocket::disconnected, sender, &QObject::deleteLater);
        }
    });
}

TResult<bool> CSingleInstance::EnsureSingleInstance(const std::vector<fs::path>& files) {
    // A data root that takes no lock takes no database either; the user hears of that when the products are loaded.
    (void)CreateDirectoryPath(DataRoot());
    if (TResult<CFileLock> lock = CFileLock::Take(DataRoot() / "Wyv")) {
        m_lock = *std::move(lock);
    } else if (lock.Error().code == ERROR_IN_USE) {
        if (SendArgumentsToInstance(files))
            return false;
        return MakeError(IDS_INSTANCE_NOT_REACHED, DataRoot().string());
    }
    QLocalServer::removeServer(ListenerName()); // that of a program that was killed
    if (!m_listener.listen(ListenerName()))
        return MakeError(IDS_INSTANCE_CANNOT_LISTEN, m_listener.errorString().toStdString());
    return true;
}

void CSingleInstance::Receive(QLocalSocket& sender) {
    const QByteArrayList pieces = sender.peek(sender.bytesAvailable()).split(END_OF_PATH);
    const qsizetype count = pieces.indexOf(QByteArray());
    if (count < 0 || count == pieces.size() - 1)
        return; // the rest is still on its way
    for (const QByteArray& path : pieces.first(count))
        m_files.emplace_back(path.toStdString());
    sender.write(RECEIVED);
    sender.flush();
    sender.disconnectFromServer();
    // What the signal starts may run the event loop, in which the socket goes.
    QMetaObject::invokeMethod(this, &CSingleInstance::StartedAgain, Qt::QueuedConnection);
}
