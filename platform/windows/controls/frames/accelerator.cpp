/*
 * Stores accelerator tables by handle and records which frame uses which table. A table comes in
 * as an array from WinCreateAccelTable or as resource text, which WinLoadAccelTable turns into
 * entries with ReadKey, and Keep registers both kinds. WinSetAccelTable then ties a handle to a
 * frame. For a key press, FindAccelerator searches the table and writes the command message for
 * the frame. One mutex guards both maps.
 */
#include "platform/windows/controls/frames/accelerator.h"

#include "platform/control/text/code_page.h"
#include "platform/windows/controls/classes.h"
#include "platform/windows/controls/outline.h"
#include "platform/windows/desk.h"
#include "platform/windows/host/keys.h"
#include "platform/windows/message.h"

#include <algorithm>
#include <cctype>
#include <cstring>

namespace platform {

namespace {

// `frames` holds handles rather than entries, so a frame can name a table that no longer exists.
// Lookups must allow for that.
struct Tables {
    std::mutex mutex;
    std::map<HACCEL, std::vector<ACCEL>> tables;
    std::map<HWND, HACCEL> frames;
};
// The object is never deleted, so windows that are destroyed while the program exits can still use
// it.
Tables& All() {
    static auto* all = new Tables;
    return *all;
}

// Takes the mutex itself, which isn't recursive, so callers must not hold it.
HACCEL Keep(std::vector<ACCEL> entries) {
    std::lock_guard lock(All().mutex);
    HACCEL handle = NewHandle();
    All().tables[handle] = std::move(entries);
    return handle;
}

// Appends the entries for a key such as "Ctrl+Shift+S". A letter gets two entries, one for the small and one
// for the capital letter.
void ReadKey(std::string name, uint16_t command, uint16_t kind, std::vector<ACCEL>& entries) {
    constexpr struct {
        std::string_view prefix;
        uint16_t flag;
    } kModifiers[] = {{"Ctrl+", AF_CONTROL}, {"Shift+", AF_SHIFT}, {"Alt+", AF_ALT}};
    // `kind` is 0, AF_SYSCOMMAND or AF_HELP, and ends up in every entry of this key.
    uint16_t flags = kind;
    // Repeats until a pass finds no prefix, so the order of the modifiers doesn't matter. With
    // "Shift+Ctrl+S", the first pass removes "Shift+" and the second "Ctrl+". A prefix must be
    // followed by something, so "Ctrl++" leaves the key "+".
    for (bool found = true; found;) {
        found = false;
        for (const auto& modifier : kModifiers)
            if (name.size() > modifier.prefix.size() && name.starts_with(modifier.prefix)) {
                name.erase(0, modifier.prefix.size());
                flags |= modifier.flag;
                found = true;
            }
    }
    if (const NamedKey* key = FindKey(name.c_str()))
        return entries.push_back({uint16_t(flags | AF_VIRTUALKEY), key->key, command});
    std::string character = FromUtf8(name);
    // A name that is neither a known key nor exactly one byte after the conversion gets no entry.
    if (character.size() != 1) return;
    uint8_t c = uint8_t(character[0]);
    entries.push_back({uint16_t(flags | AF_CHAR), uint16_t(std::toupper(c)), command});
    if (std::isalpha(c)) entries.push_back({uint16_t(flags | AF_CHAR), uint16_t(std::tolower(c)), command});
}

// Whether `character` is a digit that Shift turns into `symbol` on an American keyboard. For example, Shift
// turns 1 into an exclamation mark. Accelerator tables contain the symbol. But when a script of user input
// (host/script.h) presses "Ctrl+Shift+1", the message contains the digit.
bool IsShifted(uint16_t character, uint16_t symbol) {
    constexpr std::string_view plain = "0123456789", shifted = ")!@#$%^&*(";
    // The limit comes first because the cast to char would cut 0x131 to 0x31, the digit 1.
    const size_t at = character < 0x80 ? plain.find(char(character)) : plain.npos;
    return at != plain.npos && symbol == uint16_t(shifted[at]);
}

} // namespace

bool FindAccelerator(HACCEL accel, const QMSG& key, HWND frame, QMSG* command) {
    uint16_t flags = LowWord(key.mp1), character = LowWord(key.mp2), code = HighWord(key.mp2);
    if (flags & KC_KEYUP) return false;
    // The modifier bits of entries and messages are the same, so they can be compared below
    // without a conversion.
    static_assert(int(AF_SHIFT) == KC_SHIFT && int(AF_CONTROL) == KC_CTRL && int(AF_ALT) == KC_ALT);
    constexpr uint16_t modifiers = KC_SHIFT | KC_CTRL | KC_ALT;
    std::lock_guard lock(All().mutex);
    auto table = All().tables.find(accel);
    if (table == All().tables.end()) return false;
    for (const ACCEL& entry : table->second) {
        // A character of 0 never matches, so a key that types nothing can only match an
        // AF_VIRTUALKEY entry.
        bool same = entry.fs & AF_VIRTUALKEY
                        ? flags & KC_VIRTUALKEY && code == entry.key
                        : character && (character == entry.key ||
                                        (flags & KC_SHIFT && IsShifted(character, entry.key)));
        // The modifiers must be equal, not just included: an entry for Ctrl+S doesn't react to
        // Ctrl+Shift+S. The first entry that matches wins.
        if (!same || (entry.fs & modifiers) != (flags & modifiers)) continue;
        *command = key;
        command->hwnd = frame;
        command->msg = entry.fs & AF_SYSCOMMAND ? uint32_t(WM_SYSCOMMAND)
                       : entry.fs & AF_HELP     ? uint32_t(WM_HELP)
                                                : uint32_t(WM_COMMAND);
        command->mp1 = entry.cmd;
        command->mp2 = Words(CMDSRC_ACCELERATOR, 0);
        return true;
    }
    return false;
}

} // namespace platform

using namespace platform;

// The entries are copied, so the caller keeps its own table.
HACCEL WinCreateAccelTable(const ACCELTABLE* table) {
    return Keep({table->aaccel, table->aaccel + table->cAccel});
}

size_t WinCopyAccelTable(HACCEL accel, ACCELTABLE* table, size_t size) {
    std::lock_guard lock(All().mutex);
    auto found = All().tables.find(accel);
    if (found == All().tables.end()) return Fail(PMERR_INVALID_HANDLE);
    const std::vector<ACCEL>& entries = found->second;
    size_t whole = offsetof(ACCELTABLE, aaccel) + entries.size() * sizeof(ACCEL);
    if (size == 0) return whole;
    if (size < offsetof(ACCELTABLE, aaccel)) return Fail(PMERR_INVALID_PARAMETER);
    // Copies only whole entries. With a header of 4 bytes and entries of 6, a size of 17 has room
    // for (17 - 4) / 6 = 2 entries, and 16 bytes are returned.
    size_t count = std::min(entries.size(), (size - offsetof(ACCELTABLE, aaccel)) / sizeof(ACCEL));
    table->cAccel = uint16_t(count), table->codepage = uint16_t(CodePage());
    std::copy_n(entries.begin(), count, table->aaccel);
    return offsetof(ACCELTABLE, aaccel) + count * sizeof(ACCEL);
}

// Frames that use the table keep its handle. FindAccelerator then finds no table and returns
// false.
bool WinDestroyAccelTable(HACCEL accel) {
    std::lock_guard lock(All().mutex);
    return All().tables.erase(accel) || Fail(PMERR_INVALID_HANDLE);
}

// A handle of 0 removes the frame's entry. Any other handle must belong to an existing table.
bool WinSetAccelTable(HACCEL accel, HWND frame) {
    std::lock_guard lock(All().mutex);
    if (accel && !All().tables.contains(accel)) return Fail(PMERR_INVALID_HANDLE);
    if (accel)
        All().frames[frame] = accel;
    else
        All().frames.erase(frame);
    return true;
}

HACCEL WinQueryAccelTable(HWND frame) {
    std::lock_guard lock(All().mutex);
    auto found = All().frames.find(frame);
    return found == All().frames.end() ? 0 : found->second;
}

HACCEL WinLoadAccelTable(Module* module, int id) {
    Resource text = module ? FindResource(module, kAcceleratorResource, id) : Resource();
    if (!text) return Fail(PMERR_INVALID_PARAMETER);
    std::vector<ACCEL> entries;
    for (const OutlineNode& node : ParseOutline({static_cast<const char*>(text.data), text.size})) {
        uint16_t kind = node.Has("syscommand") ? uint16_t(AF_SYSCOMMAND)
                        : node.Has("help")     ? uint16_t(AF_HELP)
                                               : uint16_t(0);
        // A line without a command number gets command 0, and larger numbers are cut to 16 bits.
        ReadKey(node.Kind(), uint16_t(node.Number(1, 0)), kind, entries);
    }
    return Keep(std::move(entries));
}
