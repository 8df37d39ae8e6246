#include "platform/Messages.h"

#include <QObject>

#include <algorithm>
#include <unordered_map>

bool CMessageQueue::Post(TMessage message) {
    {
        const std::lock_guard lock(m_lock);
        if (m_closed)
            return false;
        m_messages.push_back(std::move(message));
    }
    m_changed.notify_one();
    return true;
}

std::optional<TMessage> CMessageQueue::Take(std::chrono::milliseconds wait) {
    std::unique_lock lock(m_lock);
    m_changed.wait_for(lock, wait, [this] { return m_closed || !m_messages.empty(); });
    if (m_messages.empty())
        return std::nullopt;
    TMessage message = std::move(m_messages.front());
    m_messages.pop_front();
    return message;
}

bool CMessageQueue::Has(int id) const {
    const std::lock_guard lock(m_lock);
    return std::ranges::any_of(m_messages, [id](const TMessage& message) { return message.id == id; });
}

void CMessageQueue::Discard(int id) {
    const std::lock_guard lock(m_lock);
    std::erase_if(m_messages, [id](const TMessage& message) { return message.id == id; });
}

void CMessageQueue::Close() {
    {
        const std::lock_guard lock(m_lock);
        m_closed = true;
    }
    m_changed.notify_all();
}

// All receivers, and the object through whose events messages reach their thread. The first receiver makes it on that
// thread; it never goes, so that a late sender finds it.
class CPostOffice : public QObject {
  public:
    static CPostOffice& Instance() {
        static CPostOffice* const office = new CPostOffice;
        return *office;
    }

    std::unordered_map<CMessageReceiver::TAddress, CMessageReceiver*> receivers;
    CMessageReceiver::TAddress lastAddress = 0;
};

CMessageReceiver::CMessageReceiver() : m_address(++CPostOffice::Instance().lastAddress) {
    CPostOffice::Instance().receivers[m_address] = this;
}

CMessageReceiver::~CMessageReceiver() {
    CPostOffice::Instance().receivers.erase(m_address);
}

void CMessageReceiver::Post(TAddress receiver, TMessage message) {
    if (receiver == 0)
        return;
    CPostOffice& office = CPostOffice::Instance();
    const auto deliver = [&office, receiver, message = std::move(message)] {
        if (const auto found = office.receivers.find(receiver); found != office.receivers.end())
            found->second->OnMessage(message);
    };
    QMetaObject::invokeMethod(&office, deliver, Qt::QueuedConnection);
}
