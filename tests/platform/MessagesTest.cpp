#include "platform/Messages.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;

TEST(MessageQueue, GivesMessagesInOrderUntilClosed) {
    CMessageQueue queue;
    std::jthread sender([&queue] {
        for (int i = 0; i < 1000; i++)
            queue.Post({.id = i, .content = std::string("text")});
        queue.Close();
    });
    int expected = 0;
    while (const std::optional<TMessage> message = queue.Take(60s)) {
        ASSERT_EQ(message->id, expected++);
        ASSERT_EQ(std::any_cast<std::string>(message->content), "text");
    }
    EXPECT_EQ(expected, 1000);
    EXPECT_FALSE(queue.Post({.id = 1}));
    EXPECT_FALSE(queue.Take(60s));
}

TEST(MessageQueue, FindsAndDiscardsByNumber) {
    CMessageQueue queue;
    for (const int id : {1, 2, 1, 3})
        queue.Post({.id = id});
    queue.Discard(1);
    EXPECT_FALSE(queue.Has(1));
    EXPECT_TRUE(queue.Has(3));
    EXPECT_EQ(queue.Take(0s)->id, 2);
    EXPECT_EQ(queue.Take(0s)->id, 3);
    EXPECT_FALSE(queue.Take(0s));
}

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
