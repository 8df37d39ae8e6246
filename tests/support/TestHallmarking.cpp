#include "support/TestHallmarking.h"

#include <QCoreApplication>
#include <QSslConfiguration>
#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <unistd.h>

#include <csignal>
#include <mutex>
#include <sstream>
#include <thread>

namespace {

struct TIdentity {
    std::shared_ptr<EVP_PKEY> key{EVP_EC_gen("P-256"), EVP_PKEY_free};
    std::shared_ptr<X509> certificate{X509_new(), X509_free};
};

// Without an issuer it signs itself.
TIdentity MakeIdentity(const char* name, int extension, const char* value, const TIdentity* issuer = nullptr) {
    constexpr long DAY = 24 * 3600;
    TIdentity identity;
    X509* certificate = identity.certificate.get();
    X509_set_version(certificate, X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), issuer ? 2 : 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -DAY);
    X509_gmtime_adj(X509_getm_notAfter(certificate), DAY);
    X509_set_pubkey(certificate, identity.key.get());
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>(name), -1, -1, 0);
    const TIdentity& signer = issuer ? *issuer : identity;
    X509_set_issuer_name(certificate, X509_get_subject_name(signer.certificate.get()));
    const std::shared_ptr<X509_EXTENSION> made(X509V3_EXT_conf_nid(nullptr, nullptr, extension, value),
                                               X509_EXTENSION_free);
    X509_add_ext(certificate, made.get(), -1);
    EXPECT_GT(X509_sign(certificate, signer.key.get(), EVP_sha256()), 0);
    return identity;
}

QSslCertificate ForQt(X509* certificate) {
    QByteArray bytes(i2d_X509(certificate, nullptr), '\0');
    auto* place = reinterpret_cast<unsigned char*>(bytes.data());
    i2d_X509(certificate, &place);
    return QSslCertificate(bytes, QSsl::Der);
}

bool ReadMore(SSL* connection, std::string& bytes) {
    char piece[4096];
    const int count = SSL_read(connection, piece, sizeof(piece));
    bytes.append(piece, std::max(count, 0));
    return count > 0;
}

std::optional<CTestHallmarkingServer::TRequest> ReadRequest(SSL* connection) {
    constexpr std::string_view END_OF_HEAD = "\r\n\r\n";
    constexpr std::string_view LENGTH = "content-length:";
    std::string bytes;
    while (bytes.find(END_OF_HEAD) == std::string::npos)
        if (!ReadMore(connection, bytes))
            return std::nullopt;
    CTestHallmarkingServer::TRequest request;
    std::istringstream(bytes) >> request.verb >> request.target;
    request.head = QByteArray(bytes.data(), bytes.find(END_OF_HEAD)).toLower().toStdString();
    request.body = bytes.substr(request.head.size() + END_OF_HEAD.size());
    const size_t field = request.head.find(LENGTH);
    const size_t length = field == std::string::npos ? 0 : std::stoul(request.head.substr(field + LENGTH.size()));
    while (request.body.size() < length && ReadMore(connection, request.body)) {
    }
    return request;
}

} // namespace

struct CTestHallmarkingServer::TState {
    void Run() {
        for (int client; (client = accept(listener, nullptr, nullptr)) >= 0; close(client)) {
            const std::shared_ptr<SSL> connection(SSL_new(context.get()), SSL_free);
            SSL_set_fd(connection.get(), client);
            if (SSL_accept(connection.get()) == 1)
                Serve(connection.get());
        }
    }

    void Serve(SSL* connection) {
        const std::optional<TRequest> request = ReadRequest(connection);
        if (!request)
            return;
        std::unique_lock guard(lock);
        requests.push_back(*request);
        std::string bytes = answer;
        const std::function<void()> work = whileSilent;
        guard.unlock();
        if (work) {
            QMetaObject::invokeMethod(qApp, work, Qt::QueuedConnection);
            while (ReadMore(connection, bytes)) {
            }
        } else if (!bytes.empty()) {
            SSL_write(connection, bytes.data(), static_cast<int>(bytes.size()));
        }
    }

    const QSslConfiguration formerTrust = QSslConfiguration::defaultConfiguration();
    const std::shared_ptr<SSL_CTX> context{SSL_CTX_new(TLS_server_method()), SSL_CTX_free};
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int port = 0;

    std::mutex lock;
    std::vector<TRequest> requests;
    std::string answer;
    std::function<void()> whileSilent;
    std::thread thread;
};

CTestHallmarkingServer::CTestHallmarkingServer(ETrust trust) : m_state(std::make_unique<TState>()) {
    std::signal(SIGPIPE, SIG_IGN); // a client may hang up while it is answered
    const TIdentity authority = MakeIdentity("Test authority", NID_basic_constraints, "critical,CA:TRUE");
    const TIdentity server = MakeIdentity("Test server", NID_subject_alt_name, "IP:127.0.0.1", &authority);
    SSL_CTX_use_certificate(m_state->context.get(), server.certificate.get());
    SSL_CTX_use_PrivateKey(m_state->context.get(), server.key.get());
    if (trust == ETrust::Trusted) {
        QSslConfiguration configuration = m_state->formerTrust;
        configuration.setCaCertificates({ForQt(authority.certificate.get())});
        QSslConfiguration::setDefaultConfiguration(configuration);
    }

    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof(address);
    EXPECT_EQ(bind(m_state->listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(m_state->listener, SOMAXCONN), 0);
    getsockname(m_state->listener, reinterpret_cast<sockaddr*>(&address), &size);
    m_state->port = ntohs(address.sin_port);
    m_state->thread = std::thread(&TState::Run, m_state.get());
}

CTestHallmarkingServer::~CTestHallmarkingServer() {
    shutdown(m_state->listener, SHUT_RDWR);
    m_state->thread.join();
    close(m_state->listener);
    QSslConfiguration::setDefaultConfiguration(m_state->formerTrust);
}

std::string CTestHallmarkingServer::Host() const {
    return "127.0.0.1:" + std::to_string(m_state->port);
}

void CTestHallmarkingServer::Answer(const std::string& body, int status, const std::string& headers) {
    AnswerBytes("HTTP/1.1 " + std::to_string(status) + " Whatever\r\nContent-Length: " + std::to_string(body.size()) +
                "\r\n" + headers + "\r\n" + body);
}

void CTestHallmarkingServer::AnswerBytes(const std::string& bytes) {
    const std::lock_guard guard(m_state->lock);
    m_state->answer = bytes;
    m_state->whileSilent = nullptr;
}

void CTestHallmarkingServer::StaySilent(std::function<void()> meanwhile) {
    const std::lock_guard guard(m_state->lock);
    m_state->whileSilent = std::move(meanwhile);
}

std::vector<CTestHallmarkingServer::TRequest> CTestHallmarkingServer::Requests() const {
    const std::lock_guard guard(m_state->lock);
    return m_state->requests;
}
