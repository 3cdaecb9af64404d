// Shows messages to the user in a window, on the console, or on a text screen.
#include "platform/windows/controls/dialogs/message_box.h"

#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/library.h"
#include "platform/console/input.h"
#include "platform/console/video.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/terminal_text.h"

#include <algorithm>

namespace {

bool HasConsole() {
    std::span<const VioCell> cells;
    return VioGetBuf(&cells) == NO_ERROR;
}

void ShowPopUp(const char* title, std::string_view text) {
    constexpr int kTitleRow = 12, kTextRow = 14, kColumn = 5;
    constexpr char kPrompt[] = "Press any key...";
    // Without a terminal, nobody can see the text screen, so the message is also printed.
    const std::string all = std::string(title) + ": " + std::string(text) + '\n' + kPrompt + '\n';
    fputs(platform::TerminalText(platform::ShownUtf8(all)).c_str(), stderr);
    // The text screen must be opened before anything is written to it, and stays until a key has
    // been read.
    VioPopUp();
    VioWrtCharStr(title, kTitleRow, kColumn);
    int row = kTextRow;
    while (!text.empty()) {
        // Each line gets a row of its own, also an empty one: "A", an empty line and "B" fill rows
        // 14 to 16. The last line has no line break after it, so min() keeps the removal within
        // the text.
        const std::string_view line = text.substr(0, text.find('\n'));
        VioWrtCharStr(line, row++, kColumn);
        text.remove_prefix(std::min(text.size(), line.size() + 1));
    }
    // One row stays free above the prompt.
    VioWrtCharStr(kPrompt, row + 1, kColumn);
    KBDKEYINFO key;
    KbdCharIn(&key, true);
    VioEndPopUp();
}

} // namespace

bool MessageBox(const char* title, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = desktools::FormatList(format, arguments);
    va_end(arguments);
    // MBID_ERROR means that no window could be shown, so the message goes to the console or the
    // text screen instead.
    if (WinMessageBox(HWND_DESKTOP, HWND_DESKTOP, text.c_str(), title, 0, MB_OK | MB_INFORMATION) !=
        MBID_ERROR)
        return true;
    // Checked when a window fails for the first time, and then kept for the life of the process.
    static const bool hasConsole = HasConsole();
    if (hasConsole)
        box_message("%s//%s", title, text.c_str());
    else
        ShowPopUp(title, text);
    return true;
}
