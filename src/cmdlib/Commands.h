#pragma once

#include "cmdlib/InstrumentLine.h"

// What the instrument understands: code, length of the whole reply (0: any), wait before it in ms.
constexpr TCommand CMD_READ_CHUNK{0x01, 198};
constexpr TCommand CMD_CLEAR_BUFFER{0x02};
constexpr TCommand CMD_START{0x03};
constexpr TCommand CMD_STOP{0x04};
constexpr TCommand CMD_TIMERS{0x05, 14};
constexpr TCommand CMD_SET_DAC_ORIGINAL{0x06};
constexpr TCommand CMD_READ_ADC{0x07, 19};
constexpr TCommand CMD_LID{0x08, 6};
constexpr TCommand CMD_SET_TASK{0x09};
constexpr TCommand CMD_POSITION{0x0A, 6}; // changer, filter, disk or a status byte, by the parameter
constexpr TCommand CMD_WRITE_SETTINGS{0x0C, 5, 150};
constexpr TCommand CMD_READ_SETTINGS{0x0D, 0};
constexpr TCommand CMD_FIRMWARE{0x0F, 6};
constexpr TCommand CMD_SET_ACTIVE_SLOT{0x11};
constexpr TCommand CMD_GET_ACTIVE_SLOT{0x12, 6};
constexpr TCommand CMD_READ_SLOT{0x13, 107};
constexpr TCommand CMD_WRITE_SLOT{0x14, 5, 150};
constexpr TCommand CMD_STATE{0x1A, 25};
constexpr TCommand CMD_BATTERY{0x1B, 13, 10};
constexpr TCommand CMD_SET_TEMPERATURE_LIMITS{0x1C};
constexpr TCommand CMD_TUBE_STATS{0x1E, 25};
constexpr TCommand CMD_MEMORY_BLOCKS{0x20, 7};
constexpr TCommand CMD_READ_MEMORY{0x21, 133};
constexpr TCommand CMD_WRITE_MEMORY{0x22, 5, 25};
constexpr TCommand CMD_BASE_LINE{0x23, 43};
constexpr TCommand CMD_SET_VIDEO{0x28};
constexpr TCommand CMD_SET_IR_BLOCKING{0x32};
constexpr TCommand CMD_BEFORE_DISCONNECT{0x34};
constexpr TCommand CMD_AFTER_CONNECT{0x35};
constexpr TCommand CMD_STABILIZE{0x50};
constexpr TCommand CMD_STABILIZATION_STATUS{0x51, 33};
constexpr TCommand CMD_SET_COLLIMATOR{0x60};
constexpr TCommand CMD_SET_SHUTTER{0x65};
constexpr TCommand CMD_TEMPERATURES{0x80, 21};
constexpr TCommand CMD_T4_COUNT{0xB0, 6};
constexpr TCommand CMD_T4_INFO{0xB2, 69};
constexpr TCommand CMD_T4_VALUES{0xB4};
constexpr TCommand CMD_SET_DAC_T4{0xB5};
constexpr TCommand CMD_SET_SPINNER{0xBA};
constexpr TCommand CMD_CHANGER_SPINNER{0xBB, 9};
constexpr TCommand CMD_SET_COLLIMATOR_DATA{0xBC};
constexpr TCommand CMD_GET_COLLIMATOR_DATA{0xBD, 9};
constexpr TCommand CMD_ID{0xFF, 29};

constexpr size_t MAX_SETTINGS = 251; // bytes of pulse-processor settings; a slot's number takes one of them

// Parameters side by side, as they travel.
template<class... TValues>
std::string Pack(const TValues&... values) {
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
    return bytes;
}
