// Converts the record of an object to a setup string or to a dump.
#include "desktop/tools/deskkit/settings.h"

#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/keys/builders.h"
#include "desktop/tools/deskkit/names.h"
#include "platform/control/bytes.h"

using namespace deskkit;
using desktools::Format;

namespace {

// Holds the text that pszGetObjectSettings and DumpObjectData hand out as a plain pointer. Both
// share this one string, so a caller that needs a dump and a setup string together must copy the
// first before it asks for the second.
std::string SettingsBuffer;

// The functions that convert the record of an object to a setup string. Each one appends the settings from
// one block of the record, which has the name `block`. If several rows match a block, all their functions are
// called, in this order.
constexpr struct {
    const char* block;
    KeyBuilder* build;
    // Null lets the row match objects of any class. Otherwise the class name of the record, not of
    // the block, must be equal to this text. For example, a WPPalette block in a WPColorPalette
    // record goes to GetWPPaletteOptions and then to GetWPColorPaletteOptions, but not to
    // GetWPFontPaletteOptions.
    const char* onlyForClass = nullptr;
} ClassBlockBuilders[] = {
    {"PrintDest", GetPrintDestOptions},
    {"WPProgramRef", GetWPProgramOptions},
    {"WPProgramFile", GetWPProgramFileOptions},
    {"WPUrl", GetWPUrlOptions},
    {"WPHost", GetWPHostOptions},
    {"WPFolder", GetWPFolderOptions},
    {"WPDataFile", GetWPDataFileOptions},
    {"WPShadow", GetWPShadowOptions},
    {"WPAbstract", GetWPAbstractOptions},
    {"WPFileSystem", GetWPFsysOptions},
    {"WPObject", GetWPObjectOptions},
    {"WPRPrinter", GetWPRPrinterOptions},
    {"WPNetLink", GetWPRPrinterOptions},
    {"WPServer", GetWPRPrinterOptions},
    {"WPNetgrp", GetWPRPrinterOptions},
    {"WPDisk", GetWPDiskOptions},
    {"WPPalette", GetWPPaletteOptions},
    {"WPLaunchPad", GetWPLaunchPadOptions},
    {"TD01", GetTrayDockOptions},
    {"WPDesktop", GetWPDesktopOptions},
    {"WPPalette", GetWPFontPaletteOptions, "WPFontPalette"},
    {"WPPalette", GetWPColorPaletteOptions, "WPColorPalette"},
};

const char* Keep(std::string text) { return (SettingsBuffer = std::move(text)).c_str(); }

const char* NoRecord(HOBJECT object) { return Keep(Format("OBJECT %5.5X : No classdata found!", object)); }

// The text of a dump, which ends with a note when it is full.
class Dump {
public:
    [[gnu::format(printf, 2, 3)]] void DumpPrintf(const char* format, ...) {
        constexpr size_t kLastPosition = 0x7FFF;
        if (full_) return;
        va_list arguments;
        va_start(arguments, format);
        // The size is tested before the text is added, so the last piece may run past the limit.
        // With 32,767 bytes the next piece is still added in full; with 32,768 the note takes its
        // place, and later calls return at once.
        full_ = text.size() > kLastPosition;
        text += full_ ? "*** INTERNAL BUFFER FULL ***" : desktools::FormatList(format, arguments);
        va_end(arguments);
    }

    void HexLines(std::string_view bytes) {
        constexpr size_t kPerLine = 16;
        for (size_t start = 0; start < bytes.size(); start += kPerLine) {
            // This is a copy because the loop below changes it: each byte is first printed in
            // hexadecimal and then, if it would end or break the text column, replaced by a dot.
            std::string line(bytes.substr(start, kPerLine));
            for (char& byte : line) {
                // Without the cast, a byte such as AB could be extended with its sign and printed
                // as FFFFFFAB.
                DumpPrintf("%2.2X ", uint8_t(byte));
                if (byte == '\0' || byte == '\a' || byte == '\n' || byte == '\r') byte = '.';
            }
            // Each missing byte gets three blanks, as wide as its two digits and blank, so that
            // the text column of a short last line stays aligned. A line of 5 bytes gets 11 * 3 =
            // 33 blanks.
            DumpPrintf("%*s  %s\n", int(kPerLine - line.size()) * 3, "", line.c_str());
        }
    }

    void Tag(const SavedClassTag& tag) {
        DumpPrintf("Tag %4d (%2zu bytes):", tag.number, tag.value.size());
        // A damaged record may hold a number of fewer than 4 bytes, so no more bytes are requested
        // than the value has. Bytes after the fourth are not shown.
        const size_t width = std::min<size_t>(tag.value.size(), 4);
        switch (tag.type) {
        case SavedClassTag::kLong:
            return DumpPrintf("Long : %8.8X\n", platform::ByteReader(tag.value).Number(width));
        // Printing stops at the first zero byte, although the size in the tag's heading counts all
        // bytes of the value.
        case SavedClassTag::kText: return DumpPrintf("Text : %s\n", tag.value.c_str());
        case SavedClassTag::kBlock: return DumpPrintf("Block:\n"), HexLines(tag.value);
        default: return DumpPrintf("Unknown tagformat %d\n", tag.type);
        }
    }

    std::string text;

private:
    bool full_ = false;
};

} // namespace

std::string deskkit::SetupStringOf(HOBJECT object, const SavedObjectData& record, bool nameBlocks) {
    std::string setup;
    for (const SavedClassBlock& block : record.blocks) {
        if (nameBlocks) setup += Format("Classdata from %s:\n", block.name.c_str());
        // The search goes on after a match, because a block can have several rows. A block without
        // a matching row adds no settings.
        for (const auto& row : ClassBlockBuilders)
            if (block.name == row.block && (!row.onlyForClass || record.className == row.onlyForClass))
                row.build(object, &setup, block);
    }
    return setup;
}

std::string deskkit::DumpOf(const SavedObjectData& record) {
    Dump dump;
    dump.DumpPrintf("CLASS: %s\n", record.className.c_str());
    for (uint8_t byte : record.header) dump.DumpPrintf("%2.2X ", byte);
    dump.DumpPrintf("\n");
    for (const SavedClassBlock& block : record.blocks) {
        // This is the length as stored. If it disagrees with the tags listed below it, the record
        // may be damaged.
        dump.DumpPrintf("\nCLASSDATA : %s LenData  : %2d\n", block.name.c_str(), block.dataLength);
        for (const SavedClassTag& tag : block.tags) dump.Tag(tag);
    }
    dump.DumpPrintf("Additional data:\n");
    dump.HexLines(record.additional);
    dump.DumpPrintf("\n");
    return dump.text;
}

const char* pszGetObjectSettings(HOBJECT object, std::string* className, bool dump) {
    if (dump) ResetBlockBuffer();
    SavedObjectData record;
    // Without a record, `className` keeps the value that the caller gave it.
    if (!GetClassInfo(HINI_PROFILE, object, &record)) return dump ? NoRecord(object) : nullptr;
    if (className) *className = record.className;
    const std::string setup = SetupStringOf(object, record, dump);
    if (!dump) return Keep(setup);
    std::string location;
    GetObjectLocation(object, &location);
    return Keep(
        Format("Class: %s\n%sLocation: %s", record.className.c_str(), setup.c_str(), location.c_str()));
}

const char* DumpObjectData(HOBJECT object) {
    SavedObjectData record;
    return GetClassInfo(HINI_PROFILE, object, &record) ? Keep(DumpOf(record)) : NoRecord(object);
}
