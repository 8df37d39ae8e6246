#include "ScriptedPort.h"

#include "cmdlib/WyvUSB.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace std::chrono_literals;

// Frames worked out by hand from the protocol's tables.
struct TExchange {
    const char* name;
    const char* request;
    const char* reply;
    bool (*isRight)(CWyvUSBApp& app);
};

static const TExchange EXCHANGES[] = {
    {"one byte", "AA 03 0F EE", "AA 05 00 0F 04 E8", [](auto& app) { return app.GetFirmwareVersion() == 4; }},
    {"both special bytes are escaped", "AA 04 0A 55 01 48", "AA 05 00 0A 55 00 9C",
     [](auto& app) { return app.GetBackdoorByte(0xAA) == 0x55; }},
    {"lid closed", "AA 03 08 F5", "AA 05 00 08 01 F2", [](auto& app) { return app.GetLID() == ELidState::Closed; }},
    {"lid open", "AA 03 08 F5", "AA 05 00 08 00 F3", [](auto& app) { return app.GetLID() == ELidState::Open; }},
    {"lid neither", "AA 03 08 F5", "AA 05 00 08 02 F1", [](auto& app) { return app.GetLID() == ELidState::Unknown; }},
    {"live time before real time", "AA 03 05 F8", "AA 0D 00 05 01 02 03 10 27 00 FA 00 01 B6",
     [](auto& app) {
         const auto timers = app.GetTimers();
         return timers && timers->liveTime == 10000 && timers->realTime == 65786;
     }},
    {"readings and counters", "AA 03 07 F6", "AA 12 00 07 01 02 03 04 05 06 07 93 34 12 00 56 34 12 56",
     [](auto& app) {
         const auto adc = app.ReadADC();
         return adc && adc->raw[7] == 0x93 && adc->countRate == 0x1234 && adc->secondCounter == 0x123456;
     }},
    {"filters count from 129", "AA 04 0A 81 71", "AA 05 00 0A 00 F1", [](auto& app) { return app.SetFilter(0); }},
    {"and go round", "AA 04 0A 49 A9", "AA 05 00 0A 00 F1", [](auto& app) { return app.SetFilter(200); }},
    {"changer counts from 1", "AA 04 0A 01 F1", "AA 05 00 0A 00 F1", [](auto& app) { return app.SetChanger(0); }},
    {"the disk is 253", "AA 04 0A FD F5", "AA 05 00 0A 00 F1", [](auto& app) { return app.RaiseChangerDisk(); }},
    {"0 switches the spinner on", "AA 05 BA 00 05 3C", "AA 04 00 BA 42",
     [](auto& app) { return app.SetSpinner(true, 5); }},
    {"1 switches it off", "AA 05 BA 01 00 40", "AA 04 00 BA 42", [](auto& app) { return app.SetSpinner(false, 0); }},
    {"spinner, changer's second state, first", "AA 03 BB 42", "AA 08 00 BB 02 03 01 09 2E",
     [](auto& app) {
         const auto status = app.GetChangerSpinnerStatus();
         return status && status->spinner == 2 && status->secondChanger == 3 && status->changer == 1;
     }},
    {"shutter in nine bytes", "AA 0C 65 00 01 00 00 00 00 00 00 00 8E", "AA 04 00 65 97",
     [](auto& app) { return app.SetShutter(1); }},
    {"0 ignores the blocking", "AA 04 32 00 CA", "AA 04 00 32 CA",
     [](auto& app) { return app.SET_IGNORE_IR_BLOCKING(true); }},
    {"crystal, detector, tube in signed decimals", "AA 06 1C B0 40 45 A9", "AA 04 00 1C E0",
     [](auto& app) {
         return app.SET_ULTIMATE_TEMPERATURES({45, -30, 40});
     }},
    {"the old high voltage cuts off", "AA 07 06 A0 0F F4 03 4D", "AA 04 00 06 F6",
     [](auto& app) {
         app.SelectDAC(EDAC::Original);
         return app.SetVoltageCurrent(40, 10.125);
     }},
    {"the new one rounds", "AA 0B B5 A0 0F 00 00 F5 03 00 00 99", "AA 04 00 B5 47",
     [](auto& app) {
         app.SelectDAC(EDAC::T4);
         return app.SetVoltageCurrent(40, 10.125);
     }},
    {"state", "AA 03 1A E3", "AA 18 00 1A 2C 0B FF 07 60 EA 00 00 CC D8 00 00 A4 38 00 00 D1 34 00 00 C2",
     [](auto& app) {
         const auto state = app.GET_STATE();
         return state && state->status == 0x0B2C && state->secondStatus == 7 && state->realTime == 60 &&
                state->liveTime == 55.5 && state->countRate == 14500 && state->secondCounter == 13521;
     }},
    {"battery", "AA 03 1B E2", "AA 0C 00 1B 02 09 07 09 E8 1C 84 03 33",
     [](auto& app) {
         const auto battery = app.GET_BATTERY();
         return battery && battery->flags == 2 && battery->level == 7 && battery->values[0] == 7400 &&
                battery->values[1] == 900;
     }},
    {"drive position below 0", "AA 08 BC 01 FE FF FF FF 40", "AA 04 00 BC 40",
     [](auto& app) { return app.SET_COLLIMATOR_DATA(1, -2); }},
    {"base line in the middle of nothing", "AA 03 23 DA",
     "AA 2A 00 23 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 09 "
     "01 02 03 09 09 09 09 09 72",
     [](auto& app) { return app.GetBaseLineLevel() == 0x030201; }},
    {"as many values as asked for", "AA 03 B4 49", "AA 0C 00 B4 FF FF FF FF 70 11 01 00 C2",
     [](auto& app) {
         return app.GET_ADC_T4_VALUES(2) == std::vector<int32_t>{-1, 70000};
     }},
    {"settings of no length", "AA 03 0D F0", "AA 04 00 0D EF", [](auto& app) { return app.ReadSettings() == ""; }},
};

TEST(Frames, AreThoseOfTheProtocol) {
    CWyvUSBApp& app = *CWyvUSBApp::pWyvUSBApp;
    for (const TExchange& exchange : EXCHANGES) {
        const auto port = std::make_shared<CScriptedPort>();
        port->replies = {{Hex(exchange.reply)}};
        app.SetHandleToUSB(port);
        EXPECT_TRUE(exchange.isRight(app)) << exchange.name;
        EXPECT_EQ(port->requests, std::vector{Hex(exchange.request)}) << exchange.name;
    }
    app.SetHandleToUSB(nullptr);
}

TEST(Frames, TheLongestReplyFits) {
    CWyvUSBApp& app = *CWyvUSBApp::pWyvUSBApp;
    const auto port = std::make_shared<CScriptedPort>();
    port->replies = {{Hex("AA FF 00 0D") + std::string(251, '\0') + Hex("F4")}};
    app.SetHandleToUSB(port);
    EXPECT_EQ(app.ReadSettings(), std::string(251, '\0'));
    app.SetHandleToUSB(nullptr);
}

TEST(Frames, WhatDoesNotFitIsNeverSent) {
    CWyvUSBApp& app = *CWyvUSBApp::pWyvUSBApp;
    const auto port = std::make_shared<CScriptedPort>();
    app.SetHandleToUSB(port);
    EXPECT_FALSE(app.SET_ULTIMATE_TEMPERATURES({85, -30, 40}));
    EXPECT_FALSE(app.SET_ULTIMATE_TEMPERATURES({45, -80, 40}));
    EXPECT_FALSE(app.WriteSettings(std::string(252, 'x')));
    EXPECT_FALSE(app.WriteSettingsSlot(0, std::string(251, 'x')));
    EXPECT_FALSE(app.GET_ADC_T4_VALUES(63));
    EXPECT_FALSE(app.WRITE_EEPROM_BLOCK(0, "short"));
    app.SelectDAC(EDAC::Original);
    EXPECT_FALSE(app.SetVoltageCurrent(40, 700)); // 65536 would come out as a small current
    EXPECT_FALSE(app.SetVoltageCurrent(-1, 10));
    EXPECT_FALSE(app.SetVoltageCurrent(std::nan(""), 10));
    app.SetChNumber(0, 0, 0);
    EXPECT_FALSE(app.GetBuffer());
    app.SetChNumber(4097, 0, 4097);
    EXPECT_FALSE(app.GetBuffer());
    EXPECT_TRUE(port->requests.empty());
    app.SetHandleToUSB(nullptr);
}

// What comes back for "AA 03 0F EE", whether the answer 4 is found in it, and after how many requests.
struct TSpoilt {
    const char* name;
    std::vector<const char*> replies;
    bool isAnswered;
    size_t requests;
};

static const TSpoilt SPOILT[] = {
    {"checksum", {"AA 05 00 0F 04 E9", "AA 05 00 0F 04 E8"}, true, 2},
    {"refused each time", {"AA 04 01 0F EC", "AA 04 01 0F EC", "AA 04 01 0F EC", "AA 04 01 0F EC"}, false, 4},
    {"another command's answer", {"AA 05 00 0E 04 E9", "AA 05 00 0F 04 E8"}, true, 2},
    {"longer than the answer", {"AA 06 00 0F 04 04 E3", "AA 05 00 0F 04 E8"}, true, 2},
    {"shorter than any answer", {"AA 03 00 FD", "AA 05 00 0F 04 E8"}, true, 2},
    {"cut short", {"AA 05 00 0F", "", "", ""}, false, 4},
    {"a start byte inside", {"AA 05 00 0F AA 05 00 0F 04 E8"}, true, 1},
    {"rubbish before", {"55 05 00 0F 04 AA 05 00 0F 04 E8"}, true, 1},
    {"a needless escape stands for its byte", {"AA 05 00 0F 55 04 E8"}, true, 1},
    {"a doubled escape", {"AA 05 00 0F 55 55 04 E8"}, true, 1},
    {"silence", {}, false, 4},
};

TEST(Transfer, SpoiltRepliesEndInAClearResult) {
    CWyvUSBApp& app = *CWyvUSBApp::pWyvUSBApp;
    for (const TSpoilt& spoilt : SPOILT) {
        const auto port = std::make_shared<CScriptedPort>();
        for (const char* reply : spoilt.replies)
            port->replies.push_back({Hex(reply)});
        app.SetHandleToUSB(port);
        EXPECT_EQ(app.GetFirmwareVersion(), spoilt.isAnswered ? std::optional<uint8_t>(4) : std::nullopt)
            << spoilt.name;
        EXPECT_EQ(port->requests.size(), spoilt.requests) << spoilt.name;
        std::vector<CScriptedPort::TMs> pauses{20ms, 40ms, 60ms};
        pauses.resize(spoilt.requests - 1);
        EXPECT_EQ(port->pauses, pauses) << spoilt.name;

        port->replies.clear();
        port->instrument = [](std::string_view request) {
            return CScriptedPort::TReply{Hex(request == Hex("AA 03 0F EE") ? "AA 05 00 0F 07 E5" : "AA 04 01 FF FC")};
        };
        EXPECT_EQ(app.GetFirmwareVersion(), 7) << "after " << spoilt.name;
    }
    app.SetHandleToUSB(nullptr);
}

TEST(Transfer, EndsOnALineThatNeverStopsTalkingOrIsDead) {
    CWyvUSBApp& app = *CWyvUSBApp::pWyvUSBApp;
    for (const char* noise : {"AA", "55", "00"}) {
        const auto port = std::make_shared<CScriptedPort>();
        port->endlessStream = Hex(noise);
        app.SetHandleToUSB(port);
        const auto start = port->Now();
        EXPECT_FALSE(app.GetFirmwareVersion());
        EXPECT_LT(port->Now() - start, 5s);
    }
    const auto port = std::make_shared<CScriptedPort>();
    port->isBroken = true;
    port->replies = {{Hex("AA 05 00 0F 04 E8")}};
    app.SetHandleToUSB(port);
    EXPECT_FALSE(app.GetFirmwareVersion());
    app.SetHandleToUSB(nullptr);
    EXPECT_FALSE(app.GetFirmwareVersion());
}
