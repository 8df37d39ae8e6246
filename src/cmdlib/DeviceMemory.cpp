#include "cmdlib/WyvUSB.h"

#include "cmdlib/Commands.h"

#include <algorithm>

constexpr uint32_t BLOCK = 128;

// The stored profile: a header of signature and length, and the packed profile behind it.
constexpr uint32_t HEADER_ADDRESS = 72;
constexpr uint32_t PROFILE_ADDRESS = 256;
constexpr uint32_t MAX_PROFILE = 65280;
constexpr std::string_view SIGNATURE("PROFILE", 8); // its NUL included

std::optional<uint16_t> CWyvUSBApp::GET_EEPROM_BLOCK_NUMBER() {
    return AskFor<uint16_t>(CMD_MEMORY_BLOCKS);
}

std::optional<std::string> CWyvUSBApp::READ_EEPROM_BLOCK(uint16_t block) {
    const std::optional<TReply> reply = Ask(CMD_READ_MEMORY, Pack(block));
    return reply ? std::optional(reply->Bytes(4, BLOCK)) : std::nullopt;
}

bool CWyvUSBApp::WRITE_EEPROM_BLOCK(uint16_t block, std::string_view data) {
    return data.size() == BLOCK && Tell(CMD_WRITE_MEMORY, Pack(block).append(data));
}

std::optional<uint32_t> CWyvUSBApp::GetEepromSize() {
    const std::optional<uint16_t> blocks = GET_EEPROM_BLOCK_NUMBER();
    return blocks ? std::optional(*blocks * BLOCK) : std::nullopt;
}

std::optional<std::string> CWyvUSBApp::ReadEeprom(uint32_t address, uint32_t length) {
    const auto lock = LockLine();
    const std::optional<uint32_t> size = GetEepromSize();
    const uint64_t end = uint64_t{address} + length;
    if (!size || (length > 0 && end > *size))
        return std::nullopt;
    std::string blocks;
    for (uint32_t start = address - address % BLOCK; length > 0 && start < end; start += BLOCK) {
        const std::optional<std::string> block = READ_EEPROM_BLOCK(start / BLOCK);
        if (!block)
            return std::nullopt;
        blocks += *block;
    }
    return length > 0 ? blocks.substr(address % BLOCK, length) : std::string();
}

bool CWyvUSBApp::WriteEeprom(uint32_t address, std::string_view data) {
    const auto lock = LockLine();
    const std::optional<uint32_t> size = GetEepromSize();
    if (!size || (!data.empty() && address + data.size() > *size))
        return false;
    while (!data.empty()) {
        const uint32_t offset = address % BLOCK;
        const std::string_view part = data.substr(0, BLOCK - offset);
        std::string block(part);
        if (part.size() < BLOCK) {
            const std::optional<std::string> old = READ_EEPROM_BLOCK(address / BLOCK);
            if (!old)
                return false;
            block = std::string(*old).replace(offset, part.size(), part);
        }
        if (!WRITE_EEPROM_BLOCK(address / BLOCK, block))
            return false;
        address += part.size();
        data.remove_prefix(part.size());
    }
    return true;
}

std::optional<uint32_t> CWyvUSBApp::ReadHardwareProfileSize() {
    const std::optional<std::string> header = ReadEeprom(HEADER_ADDRESS, SIGNATURE.size() + sizeof(uint32_t));
    if (!header)
        return std::nullopt;
    uint32_t size = 0;
    if (header->starts_with(SIGNATURE.substr(0, 7)))
        header->copy(reinterpret_cast<char*>(&size), sizeof(size), SIGNATURE.size());
    return size;
}

std::optional<std::string> CWyvUSBApp::ReadHardwareProfile(uint32_t length) {
    return length <= MAX_PROFILE ? ReadEeprom(PROFILE_ADDRESS, length) : std::nullopt;
}

// The header announces the profile only once all of it is there.
bool CWyvUSBApp::WriteHardwareProfile(std::string_view profile) {
    const auto lock = LockLine();
    const std::optional<uint32_t> size = GetEepromSize();
    if (!size || profile.size() > MAX_PROFILE || PROFILE_ADDRESS + profile.size() > *size)
        return false;
    const auto writeHeader = [this](size_t length) {
        return WriteEeprom(HEADER_ADDRESS, std::string(SIGNATURE) + Pack(static_cast<uint32_t>(length)));
    };
    return writeHeader(0) && WriteEeprom(PROFILE_ADDRESS, profile) && writeHeader(profile.size());
}
