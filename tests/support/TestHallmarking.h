#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

// A web server on the loopback address that stands for the hallmarking service. It speaks TLS through OpenSSL, on a
// thread of its own, with a certificate of an authority that is made for it. Links.cmake: set(LINKS
// hallmarking_fixture).
class CTestHallmarkingServer {
  public:
    struct TRequest {
        std::string verb;
        std::string target;
        std::string head; // with the first line, in lower case
        std::string body;
    };

    // The program trusts the authority while the server lives, unless it is told not to.
    enum class ETrust { Trusted, Untrusted };
    explicit CTestHallmarkingServer(ETrust trust = ETrust::Trusted);
    ~CTestHallmarkingServer();

    std::string Host() const; // with its port
    std::string Address() const { return "https://" + Host() + "/MANAK/getxrfJobdetails?reqno=%s&jobno=%s"; }

    // What all requests get from now on.
    void Answer(const std::string& body, int status = 200, const std::string& headers = "");
    // These bytes, and then the connection is closed.
    void AnswerBytes(const std::string& bytes);
    // Nothing, until the client gives up. `meanwhile` runs in the event loop of the test's thread.
    void StaySilent(std::function<void()> meanwhile);

    std::vector<TRequest> Requests() const;

  private:
    struct TState;
    std::unique_ptr<TState> m_state;
};

// The job of most tests: three tags, the last with its elements in another order.
constexpr const char* THREE_TAGS = R"([
    {"tag_id": "T1", "declare_purity": "916", "gold": "", "silver": ""},
    {"tag_id": "T2", "declare_purity": "750", "gold": ""},
    {"tag_id": "T3", "declare_purity": "585", "silver": "", "copper": "", "gold": ""}])";
constexpr const char* POST_ACCEPTED = R"([{"success": "Saved"}])";
