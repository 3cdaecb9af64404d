/*
 * Supplies the bar's texts, message boxes, switches and file storage. Texts come from the string
 * table of the TRAYBAR module or from the caller, and pass through LoadText on their way to a
 * message box, which limits their length. Saving first compares the new bytes with what is stored,
 * and creates folders only when the file was not found.
 */
#include "desktop/traybar/base/library.h"

#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/text/code_page.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/pointer.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>

namespace traybar {

namespace {

constexpr size_t kLongestText = 255;

bool HasDoubleBytes() {
    for (int byte = 0x80; byte <= 0xFF; byte++)
        if (platform::IsLeadByte(uint8_t(byte))) return true;
    return false;
}

uint32_t AskUser(const std::string& text, uint32_t buttons) {
    constexpr uint32_t kBoxId = 1;
    return WinMessageBox(HWND_DESKTOP, HWND_DESKTOP, text.c_str(), LoadText(kTextTitle).c_str(), kBoxId,
                         buttons | MB_SYSTEMMODAL | MB_MOVEABLE);
}

// For "C:\OS2\DLL\A.CFG", the search starts behind "C:\" and creates "C:\OS2", then "C:\OS2\DLL".
// The last part is taken for the file's name. Results are ignored, since a folder may already
// exist.
void MakeFoldersOf(const std::string& path) {
    constexpr size_t kRootLength = 3;
    for (size_t end = path.find('\\', kRootLength); end != path.npos; end = path.find('\\', end + 1))
        DosCreateDir(path.substr(0, end).c_str());
}

} // namespace

platform::Module* BarModule() {
    static platform::Module* const module = platform::LoadModule("TRAYBAR");
    return module;
}

void SetBarFont(HWND window) {
    const std::string font = HasDoubleBytes() ? "8.Helv Combined" : "8.Helv";
    WinSetPresParam(window, PP_FONTNAMESIZE, font.c_str(), int(font.size() + 1));
}

std::string LoadText(const TextRef& text, std::string_view argument) {
    if (!text.id) return Shortened(text.text, kLongestText);
    std::string loaded = platform::LoadText(BarModule(), text.id);
    // A failed search gives npos, the largest value, so the minimum is the earlier placeholder, or
    // npos if there is none.
    const size_t gap = std::min(loaded.find("%s"), loaded.find("%d"));
    if (gap != loaded.npos) loaded.replace(gap, 2, argument);
    return Shortened(loaded, kLongestText);
}

// Advances by whole characters. With a limit of 4, three single bytes and a character of two bytes
// give 3 bytes, because the next end would be 5.
std::string Shortened(std::string text, size_t bytes) {
    size_t end = 0;
    while (end < text.size()) {
        const size_t next = end + size_t(platform::CharLength(std::string_view(text).substr(end)));
        if (next > bytes) break;
        end = next;
    }
    return text.substr(0, end);
}

// Replaces each control character by a blank. Characters of two bytes need no special treatment, because
// their second byte is never a control character.
std::string WithoutControls(std::string text) {
    // Without the cast, bytes from 0x80 up would be negative where char is signed, and would
    // become blanks too.
    std::ranges::replace_if(
        text, [](char byte) { return uint8_t(byte) < ' '; }, ' ');
    return text;
}

void ConfigMessage(TextId text) { AskUser(LoadText(text), MB_CANCEL); }

bool ConfirmBox(const TextRef& question, std::string_view argument) {
    // The second button, No, is the default, so pressing Enter at once does not confirm.
    return AskUser(LoadText(question, argument), MB_YESNO | MB_DEFBUTTON2) == MBID_YES;
}

bool HasSwitch(const char* name) { return std::getenv(name) != nullptr; }

bool IsKeyDown(uint16_t key) { return WinGetKeyState(key) & 0x8000; }

std::string BarFilePath(std::string_view name) {
    return platform::BootDrive() + (":\\OS2\\DLL\\" + std::string(name));
}

bool SaveBarFile(const std::string& path, std::string_view bytes) {
    std::string old;
    const int error = platform::ReadWholeFile(path, kLargestBarFile, &old);
    // Skips the write only if both the file and its good copy already hold these bytes.
    if (!error && old == bytes && platform::ReadGoodCopy(path, kLargestBarFile) == bytes) return true;
    if (error == ENOENT) MakeFoldersOf(path);
    return platform::WriteStoredFile(path, bytes) == 0;
}

} // namespace traybar
