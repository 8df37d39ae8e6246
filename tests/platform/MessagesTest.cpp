#include "platform/Messages.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

#include <thread>

struct CRecorder : CMessageReceiver {
    std::vector<int> ids;
    std::thread::id thread;
    void OnMessage(const TMessage& message) override {
        ids.push_back(message.id);
        thread = std::this_thread::get_id();
    }
};

TEST(MessageReceiver, GetsMessagesOnItsThreadInOrderWhileItLives) {
    CRecorder receiver;
    auto gone = std::make_unique<CRecorder>();
    std::thread([to = receiver.Address(), late = gone->Address()] {
        for (int i = 0; i < 100; i++) {
            CMessageReceiver::Post(to, {.id = i});
            CMessageReceiver::Post(late, {.id = i});
        }
        CMessageReceiver::Post(0, {});
    }).join();
    gone.reset();
    EXPECT_TRUE(receiver.ids.empty());
    QCoreApplication::processEvents();
    ASSERT_EQ(receiver.ids.size(), 100u);
    EXPECT_TRUE(std::ranges::is_sorted(receiver.ids));
    EXPECT_EQ(receiver.thread, std::this_thread::get_id());
}
