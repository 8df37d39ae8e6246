#include "ScriptedPort.h"

#include "cmdlib/Commands.h"
#include "cmdlib/WyvUSB.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

using namespace std::chrono_literals;

// An instrument whose every memory block is filled with the block's number, behind a line that a test makes slow or
// deaf.
class LateReplies : public testing::Test {
  protected:
    LateReplies() { Connect(); }
    ~LateReplies() override { app.SetHandleToUSB(nullptr); }

    void Connect() {
        port = std::make_shared<CScriptedPort>();
        port->instrument = [this](std::string_view request) {
            return CScriptedPort::TReply{isLost() ? "" : Answer(request), delay()};
        };
        app.SetHandleToUSB(port);
    }

    static std::string Reply(const TCommand& command, const std::string& payload) {
        std::string frame = Pack(static_cast<uint8_t>(payload.size() + 4), uint8_t{0}, command.code) + payload;
        frame += static_cast<char>(-std::accumulate(frame.begin(), frame.end(), 0));
        std::string wire = Hex("AA");
        for (const char byte : frame)
            wire += byte == '\xAA' ? Hex("55 01") : byte == '\x55' ? Hex("55 00") : std::string(1, byte);
        return wire;
    }
    static std::string Block(int number) { return std::string(128, static_cast<char>(number)); }

    // The tests keep their parameters below the bytes that are escaped.
    std::string Answer(std::string_view request) const {
        const auto code = static_cast<uint8_t>(request[2]);
        if (code == CMD_READ_MEMORY.code)
            return Reply(CMD_READ_MEMORY, Block(request[3]));
        if (code == CMD_READ_CHUNK.code)
            return Reply(CMD_READ_CHUNK, (request[3] == wrongChunk ? '\0' : request[3]) + std::string(192, '\1'));
        if (code == CMD_ID.code)
            return Reply(CMD_ID, std::string(24, 'i'));
        return Reply({code}, code == CMD_FIRMWARE.code || code == CMD_LID.code ? "\1" : "");
    }

    // How many of the reads succeed. None may give another block.
    int ReadBlocks(int count) {
        int answered = 0;
        for (int block = 0; block < count; ++block) {
            const std::optional<std::string> read = app.READ_EEPROM_BLOCK(block);
            EXPECT_TRUE(!read || *read == Block(block)) << "block " << int{read->front()} << " for " << block;
            answered += read.has_value();
        }
        return answered;
    }

    CWyvUSBApp& app = *CWyvUSBApp::pWyvUSBApp;
    std::shared_ptr<CScriptedPort> port;
    std::function<CScriptedPort::TMs()> delay = [] { return 1ms; };
    std::function<bool()> isLost = [] { return false; };
    int wrongChunk = -1;
};

TEST_F(LateReplies, NeverPassForAnotherRequestsAtAnyDelay) {
    for (auto late = 100ms; late < 1min && !HasFailure(); late += late < 1s ? 10ms : late / 4) {
        SCOPED_TRACE(late.count());
        Connect();
        delay = [=] { return late; };
        const int answered = ReadBlocks(80);
        if (late <= 200ms) {
            EXPECT_EQ(answered, 80);
        }

        // Once the last late reply has come, the line works as before.
        delay = [] { return 1ms; };
        port->Pause(late);
        ReadBlocks(1);
        EXPECT_EQ(ReadBlocks(10), 10);
    }
}

TEST_F(LateReplies, NorWhenDelaysVaryAndRepliesGetLost) {
    std::mt19937 random(1);
    delay = [&] { return CScriptedPort::TMs(random() % 4 == 0 ? random() % 1500 : 1); };
    isLost = [&] { return random() % 5 == 0; };
    int answered = 0;
    for (int round = 0; round < 50 && !HasFailure(); ++round) {
        answered += ReadBlocks(40);
        app.GetID();
        app.GetFirmwareVersion();
    }
    EXPECT_GT(answered, 1000);
}

TEST_F(LateReplies, OneLostReplyCostsOneRepetitionAndOneQuestion) {
    isLost = [&] { return port->requests.size() == 3; };
    EXPECT_EQ(ReadBlocks(20), 20);
    EXPECT_EQ(port->requests.size(), 22u);
}

TEST_F(LateReplies, RequestsStillGoOutDuringALongSilenceAndAreAnsweredAfterIt) {
    isLost = [] { return true; };
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(ReadBlocks(1), 0);
        EXPECT_FALSE(app.GetID());
        EXPECT_FALSE(app.SET_DAC_ORIGINAL(0, 0));
        ASSERT_EQ(port->requests.back(), Hex("AA 07 06 00 00 00 00 F3"));
    }
    isLost = [] { return false; };
    EXPECT_EQ(ReadBlocks(10), 10);
}

TEST_F(LateReplies, WhatWaitsBeforeARequestIsNotItsReply) {
    port->Send({Reply(CMD_READ_MEMORY, Block(77)), 0ms});
    EXPECT_EQ(ReadBlocks(1), 1);
}

TEST_F(LateReplies, ASpectrumWithAnotherChunkThanWasAskedForIsRefused) {
    app.SetChNumber(4096, 0, 4096);
    ASSERT_TRUE(app.GetBuffer());
    wrongChunk = 40;
    EXPECT_FALSE(app.GetBuffer());
}
