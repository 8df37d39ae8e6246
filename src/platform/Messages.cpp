#include "platform/Messages.h"

#include <QObject>

#include <unordered_map>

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
