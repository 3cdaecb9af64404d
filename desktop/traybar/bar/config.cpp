// The configuration file consists of a header of 233 bytes and one record of 20 bytes for each widget.
// Numbers are little-endian. The fields of the header, with their sizes in bytes:
//
//     "TDC2", CRC (4), version (4), monitors (4), current tray (4), confirmation, bubble help, on top,
//     always shown, position (1 each), icon size, screen width, number of records (2 each), zeros
//
// The fields of a record:
//
//     left, top, right, bottom (2 each), data (4), zeros (4), type, clicked (1 each), identifier (2)
//
// The CRC is calculated over the whole file, with zeros in place of the CRC itself.
#include "desktop/traybar/bar/config.h"

#include "desktop/traybar/base/library.h"
#include "platform/control/bytes.h"

#include <array>

namespace traybar {

namespace {

using platform::ByteReader;
using platform::Bytes;

constexpr std::string_view kMagic = "TDC2";
constexpr uint32_t kVersion = 4;
constexpr size_t kHeaderSize = 233, kRecordSize = 20, kCrcSize = 4;
// The options that are on or off, in the order of their bytes in the header of the file. Do not add an option
// here, because all fields behind it would move. Store a new option after the number of records, where
// earlier files contain zeros.
constexpr bool BarOptions::*kFlags[] = {&BarOptions::confirmLockupShutdown, &BarOptions::bubbleHelp,
                                        &BarOptions::alwaysOnTop, &BarOptions::displayAlways};
constexpr uint16_t kSmallestIcons = 8, kLargestIcons = 64;

constexpr std::array<uint32_t, 256> kCrcTable = [] {
    std::array<uint32_t, 256> table = {};
    for (uint32_t byte = 0; byte < table.size(); byte++) {
        table[byte] = byte;
        for (int bit = 0; bit < 8; bit++) table[byte] = table[byte] >> 1 ^ (table[byte] & 1 ? 0xEDB88320 : 0);
    }
    return table;
}();

uint32_t CrcOfFile(std::string_view bytes) {
    return Crc32(std::string(bytes).replace(kMagic.size(), kCrcSize, kCrcSize, '\0'));
}

std::string EncodeRecord(const WidgetRecord& record) {
    std::string bytes;
    for (int32_t edge : {record.rect.xLeft, record.rect.yTop, record.rect.xRight, record.rect.yBottom})
        bytes += Bytes(uint32_t(edge), 2);
    return bytes + Bytes(record.data, 4) + Bytes(0, 4) + char(record.type) + char(record.clicked) +
           Bytes(record.id, 2);
}

WidgetRecord DecodeRecord(std::string_view bytes) {
    ByteReader reader(bytes);
    WidgetRecord record;
    for (int32_t* edge : {&record.rect.xLeft, &record.rect.yTop, &record.rect.xRight, &record.rect.yBottom})
        *edge = int32_t(reader.Number(2));
    record.data = reader.Number(4);
    reader.Take(4);
    record.type = WidgetType(reader.Number(1));
    record.clicked = reader.Number(1);
    record.id = uint16_t(reader.Number(2));
    return record;
}

} // namespace

std::string ConfigFilePath() { return BarFilePath("TRAYBAR.CFG"); }

std::string EncodeConfig(const StatusBarConfig& config) {
    const BarOptions& options = config.options;
    std::string bytes = std::string(kMagic) + Bytes(0, kCrcSize) + Bytes(kVersion, 4) +
                        Bytes(options.resourceMask, 4) + Bytes(config.currentTray, 4);
    for (const auto flag : kFlags) bytes += char(options.*flag);
    bytes += char(options.position) + Bytes(options.iconSize, 2) + Bytes(config.screenWidth, 2) +
             Bytes(uint32_t(config.records.size()), 2);
    bytes.resize(kHeaderSize);
    for (const WidgetRecord& record : config.records) bytes += EncodeRecord(record);
    return bytes.replace(kMagic.size(), kCrcSize, Bytes(Crc32(bytes), kCrcSize));
}

ConfigState DecodeConfig(std::string_view bytes, StatusBarConfig* config) {
    ByteReader header(bytes);
    if (bytes.size() < kHeaderSize + kRecordSize || header.Take(kMagic.size()) != kMagic ||
        header.Number(kCrcSize) != CrcOfFile(bytes))
        return ConfigState::Corrupt;
    if (header.Number(4) != kVersion) return ConfigState::OldVersion;

    *config = {};
    BarOptions& options = config->options;
    options.resourceMask = header.Number(4);
    config->currentTray = header.Number(4);
    for (const auto flag : kFlags) options.*flag = header.Number(1);
    options.position = header.Number(1) == kBarAtTop ? kBarAtTop : kBarAtBottom;
    if (const uint32_t size = header.Number(2); size >= kSmallestIcons && size <= kLargestIcons)
        options.iconSize = uint16_t(size);
    config->screenWidth = uint16_t(header.Number(2));

    std::string_view rest = bytes.substr(kHeaderSize);
    for (uint32_t left = header.Number(2); left && rest.size() >= kRecordSize; left--) {
        config->records.push_back(DecodeRecord(rest));
        rest.remove_prefix(kRecordSize);
    }
    return ConfigState::Sound;
}

void FitToScreen(StatusBarConfig* config, uint16_t screenWidth) {
    const int32_t gain = screenWidth - config->screenWidth;
    int32_t shift = 0;
    for (WidgetRecord& record : config->records) {
        const bool stretches = record.type == WidgetType::Dock;
        record.rect.xLeft = uint16_t(record.rect.xLeft + shift);
        record.rect.xRight = uint16_t(record.rect.xRight + shift + (stretches ? gain : 0));
        if (stretches) shift = gain;
    }
    config->screenWidth = screenWidth;
}

uint32_t Crc32(std::string_view bytes) {
    uint32_t crc = ~0u;
    for (char byte : bytes) crc = crc >> 8 ^ kCrcTable[uint8_t(crc) ^ uint8_t(byte)];
    return ~crc;
}

} // namespace traybar
