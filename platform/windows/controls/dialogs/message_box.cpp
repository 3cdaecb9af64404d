/*
 * Builds message boxes as dialog layouts in text form and returns or posts the user's answer.
 * WinMessageBox and WinMessageBox2 turn their parameters into a list of choices and a BoxState;
 * MakeBox writes the layout and creates the window, and BoxProc paints the icon and handles the
 * buttons. A modal box runs inside the call, and its state belongs to the caller. A non-modal box
 * outlives the call, posts its answer as WM_COMMAND, and deletes its state when its window is
 * destroyed. When the code is loaded, it also registers itself for notices from lower layers.
 */
#include "platform/windows/controls/dialogs/message_box.h"

#include "platform/control/notices.h"
#include "platform/control/text/code_page.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/desk.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <cstring>
#include <sstream>
#include <vector>

namespace platform {

namespace {

constexpr uint32_t kIcon = 0x7010, kText = 0x7011;

// The buttons of a message box. The lowest hexadecimal digit of its style is the index into this table.
const std::vector<uint32_t> kSets[] = {{MBID_OK},
                                       {MBID_OK, MBID_CANCEL},
                                       {MBID_RETRY, MBID_CANCEL},
                                       {MBID_ABORT, MBID_RETRY, MBID_IGNORE},
                                       {MBID_YES, MBID_NO},
                                       {MBID_YES, MBID_NO, MBID_CANCEL},
                                       {MBID_CANCEL},
                                       {MBID_ENTER},
                                       {MBID_ENTER, MBID_CANCEL}};

// A button. Its id is also the answer that the box gives.
struct Choice {
    uint32_t id;
    std::string text;
};

// BoxProc reads this through the window, so it must exist as long as the window does. The state of
// a non-modal box must come from new, because BoxProc deletes it.
struct BoxState {
    uint32_t style;
    HPOINTER icon;
    HWND notify = 0;     // gets the answer of a non-modal box
    uint32_t escape = 0; // the answer for Esc without a Cancel button, or 0
    bool modal = true;
};

// Converts a text to the format of dialog layouts: in UTF-8, quoted and escaped.
std::string Quoted(const std::string& text) {
    std::string quoted = "\"";
    for (char c : ToUtf8(text)) {
        // The text a"b\c becomes "a\"b\\c" with its quotes. Line ends become the two characters
        // \n, and carriage returns are dropped, so that a text cannot end its line in the layout.
        if (c == '"' || c == '\\') quoted += '\\';
        quoted += c == '\n' ? "\\n" : c == '\r' ? "" : std::string(1, c);
    }
    return quoted + '"';
}

void DrawIcon(const USERBUTTON& place, const BoxState& box) {
    Painter on(place.hwnd, place.hps);
    // Centres the 32 pixels of the icon vertically: in a control 40 high, they reach from 4 to 36.
    const int32_t bottom = (on.rect.yTop - 32) / 2;
    RECTL r = {0, bottom, 32, bottom + 32};
    // An icon from the program takes the place of the drawn one.
    if (box.icon) return void(WinDrawPointer(on.ps, r.xLeft, r.yBottom, box.icon));
    uint32_t kind = box.style & 0x70;
    int32_t color = kind == MB_ERROR ? SYSCLR_ERROR : kind == MB_WARNING ? SYSCLR_WARNING : SYSCLR_FOCUS;
    on.Disc(r, color, color);
    double x = 16, y = r.yBottom + 16;
    constexpr int32_t white = 0xFFFFFF;
    if (kind == MB_ERROR) {
        on.Stroke(x - 5, y - 5, x + 5, y + 5, 3, white);
        on.Stroke(x - 5, y + 5, x + 5, y - 5, 3, white);
    } else if (kind == MB_QUERY) {
        on.Stroke(x - 4.5, y + 4.5, x - 2.5, y + 7.5, 3, white);
        on.Stroke(x - 2.5, y + 7.5, x + 2.5, y + 7.5, 3, white);
        on.Stroke(x + 2.5, y + 7.5, x + 4.5, y + 4.5, 3, white);
        on.Stroke(x + 4.5, y + 4.5, x, y, 3, white);
        on.Stroke(x, y, x, y - 2.5, 3, white);
        // The line begins and ends at the same point, which makes the dot of the question mark.
        on.Stroke(x, y - 8, x, y - 8, 3.4, white);
    } else { // an exclamation mark for a warning, otherwise an "i"
        // The y axis points up. With 1, the stroke runs from y - 2 to y + 8 with the dot below it
        // at y - 7.5; with -1, the same figure is upside down and becomes the "i".
        double up = kind == MB_WARNING ? 1 : -1;
        on.Stroke(x, y - up * 2, x, y + up * 8, 3, white);
        on.Stroke(x, y - up * 7.5, x, y - up * 7.5, 3.4, white);
    }
}

std::string TextToCopy(HWND window, const BoxState* box) {
    const std::string text = TextOf(WinWindowFromID(window, kText));
    if (!box || !(box->style & MB_COMMAND)) return text;
    // With MB_COMMAND, only the line before the last blank line is copied: "Type
    // this:\ndir\n\nThen go on." gives "dir". Without a blank line, it is the last line of the
    // text.
    const std::string upToCommand = text.substr(0, text.rfind("\n\n"));
    return upToCommand.substr(upToCommand.rfind('\n') + 1);
}

MRESULT BoxProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    auto* box = static_cast<BoxState*>(WinQueryWindowPtr(window, kSystemWord));
    switch (message) {
    // Only from here on does the window know its state. Earlier messages find a null pointer,
    // which the cases below check.
    case WM_INITDLG: WinSetWindowPtr(window, kSystemWord, AddressOf<void>(mp2)); return 0;
    case WM_CONTROL:
        if (box && LowWord(mp1) == kIcon && HighWord(mp1) == BN_PAINT)
            DrawIcon(*AddressOf<const USERBUTTON>(mp2), *box);
        return 0;
    case WM_COMMAND: {
        if (!box) break;
        uint32_t answer = LowWord(mp1);
        // Esc arrives as DID_CANCEL even if there is no such button. A Yes/No box then answers No,
        // while a box with Abort, Retry and Ignore has no answer for Esc and stays open.
        if (answer == DID_CANCEL && !WinWindowFromID(window, DID_CANCEL)) answer = box->escape;
        if (!answer) return 0;
        if (box->modal) return WinDismissDlg(window, answer);
        // The notification must come before WinDestroyWindow, which deletes `box` through
        // WM_DESTROY.
        if (WinIsWindow(box->notify)) WinPostMsg(box->notify, WM_COMMAND, answer, Words(CMDSRC_OTHER, 0));
        WinDestroyWindow(window);
        return 0;
    }
    case WM_CHAR: // Ctrl+C copies
        if (LowWord(mp1) & KC_CTRL && !(LowWord(mp1) & (KC_ALT | KC_KEYUP)) && LetterOf(mp2) == U'C')
            return PutClipboardText(TextToCopy(window, box));
        break;
    case WM_DESTROY:
        // A modal box is left alone here, because its state is a local variable of WinMessageBox
        // or is deleted by WinMessageBox2.
        if (box && !box->modal) {
            WinSetWindowPtr(window, kSystemWord, nullptr);
            delete box;
        }
        break;
    }
    return WinDefDlgProc(window, message, mp1, mp2);
}

// Returns the width for the text of a message box. Long texts get lines that are easy to read and about
// equally long. A word, such as a path, is divided only if it is longer than the widest line.
int32_t WidthFor(const std::string& text) {
    // Below, `width` is a width that will do, and `tooNarrow` is one that is not acceptable. The
    // search brings them together until they are neighbours.
    int32_t tooNarrow = 150, width = 440;
    std::istringstream words(text);
    // One pixel less than the longest word is too narrow, so no width that divides the word is
    // tried. If a word needs more than 440, the search does not run, and the width remains 440.
    for (std::string word; words >> word;)
        tooNarrow = std::max(tooNarrow, TextSize(HWND_DESKTOP).Width(word) - 1);
    const HPS ps = WinGetPS(HWND_DESKTOP);
    const auto heightAt = [&](int32_t wide) {
        RECTL room = {0, 0, wide, 10000};
        WinDrawText(ps, int32_t(text.size()), text.c_str(), &room, 0, 0, DT_WORDBREAK | DT_QUERYEXTENT);
        return room.yTop - room.yBottom;
    };
    const int32_t height = heightAt(width);
    // Finds the smallest width at which the text is no higher than at 440. The first attempt for
    // short words is (150 + 440) / 2 = 295: if the height is the same, 295 becomes the new width,
    // otherwise the new lower limit.
    while (width - tooNarrow > 1) {
        const int32_t middle = (tooNarrow + width) / 2;
        (heightAt(middle) == height ? width : tooNarrow) = middle;
    }
    WinReleasePS(ps);
    return width;
}

// Creates a message box. `standard` is the index of the default button, counted from 0.
HWND MakeBox(HWND parent, HWND owner, const char* text, const char* title, uint32_t id,
             const std::vector<Choice>& choices, size_t standard, BoxState* box) {
    bool icon = box->icon || box->style & 0x70;
    const std::string all = text ? text : "";
    // Converts pixels to quarters of the average character width. The 1 makes up for the division,
    // which rounds down: 300 pixels with an average of 7 give 171 + 1 = 172, which is 301 pixels
    // again. Without it, the last word of a line could wrap.
    const int32_t width = WidthFor(all) * 4 / TextSize(HWND_DESKTOP).average + 1;
    std::string layout = "dialog " + std::to_string(id) + " " +
                         Quoted(title ? title : SystemText(kTextError)) +
                         (choices.size() > 1 ? " question\n row\n" : "\n row\n");
    if (icon) layout += "  userbutton " + std::to_string(kIcon) + " \"\" width 24 height 20 disabled\n";
    layout += "  text " + std::to_string(kText) + " " + Quoted(all) + " wrap width " + std::to_string(width) +
              "\n buttons\n";
    for (size_t i = 0; i < choices.size(); i++)
        layout += "  button " + std::to_string(choices[i].id) + " " + Quoted(choices[i].text) +
                  (i == standard ? " default\n" : "\n");
    HWND window = WinCreateDlg(parent, owner, BoxProc, layout.c_str(), box);
    if (!window) return 0;
    const DialogItem words(window, kText);
    words.SetLabel(words.Text()); // a "~" in the text can be a part of a name
    if (standard < choices.size())
        if (HWND button = WinWindowFromID(window, choices[standard].id)) SetFirstFocus(window, button);
    return window;
}

} // namespace
} // namespace platform

using namespace platform;

uint32_t WinMessageBox(HWND parent, HWND owner, const char* text, const char* title, uint32_t id,
                       uint32_t style) {
    uint32_t set = style & 0xF;
    // A box needs a message queue and a screen. The check of `set` keeps the index inside kSets,
    // which has fewer entries than the digit has values.
    if (!ThisThread().queue || !HasScreen() || set >= std::size(kSets)) return MBID_ERROR;
    std::vector<Choice> choices;
    for (uint32_t answer : kSets[set]) choices.push_back({answer, SystemText(SystemTextId(answer))});
    // This may exceed the number of buttons and is limited in the call of MakeBox: the third
    // button of a Yes/No box becomes index 1, which is No.
    size_t standard = style & MB_DEFBUTTON3 ? 2 : style & MB_DEFBUTTON2 ? 1 : 0;
    // Can be a local variable, since the window is destroyed before this function returns.
    BoxState box = {style, 0};
    // The last button answers Esc if it is the only one, or if it is No.
    if (choices.size() == 1 || set == MB_YESNO) box.escape = choices.back().id;
    HWND window =
        MakeBox(parent, owner, text, title, id, choices, std::min(standard, choices.size() - 1), &box);
    if (!window) return MBID_ERROR;
    if (style & 0x70) WinAlarm(style & MB_ERROR && !(style & 0x30) ? WA_ERROR : WA_NOTE);
    if (style & MB_SYSTEMMODAL) WinSetSysModalWindow(window);
    uint32_t answer = WinProcessDlg(window);
    // The window may already have been destroyed while the box was running.
    if (WinIsWindow(window)) WinDestroyWindow(window);
    return answer;
}

uint32_t WinMessageBox2(HWND parent, HWND owner, const char* text, const char* title, uint32_t id,
                        const MB2INFO* info) {
    if (!ThisThread().queue || !HasScreen() || info->buttons < 1 || info->buttons > 3) return MBID_ERROR;
    std::vector<Choice> choices;
    size_t standard = 0;
    for (size_t i = 0; i < info->buttons; i++) {
        const MB2D& button = info->button[i];
        // The text may fill its array without a terminating zero.
        choices.push_back({button.id, std::string(button.text, strnlen(button.text, sizeof button.text))});
        // If several buttons have this style, the last one wins; if none has it, the first button
        // is the default.
        if (button.style & BS_DEFAULT) standard = i;
    }
    bool modal = !(info->style & MB_NONMODAL);
    // On the heap, because a non-modal box still needs it after this function has returned. Esc
    // gives the answer of a single button; with more buttons it counts only if one of them is
    // Cancel.
    auto* box =
        new BoxState{info->style, info->style & MB_CUSTOMICON ? info->icon : 0,
                     info->notify ? info->notify : owner, choices.size() == 1 ? choices[0].id : 0, modal};
    HWND window = MakeBox(parent, owner, text, title ? title : "", id, choices, standard, box);
    if (!window) return delete box, MBID_ERROR;
    if (!modal) {
        // From here on the state belongs to BoxProc. The 0 is not an answer; that arrives later at
        // the window to notify.
        WinSetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ACTIVATE | SWP_ZORDER);
        return 0;
    }
    uint32_t answer = WinProcessDlg(window);
    if (WinIsWindow(window)) WinDestroyWindow(window);
    // Only after the window is gone, because BoxProc still reads the state during WM_DESTROY.
    delete box;
    return answer;
}

// Registers the functions that SoundAlarm and ShowError call (platform/control/notices.h).
[[gnu::constructor]] static void ServeNotices() {
    // Runs when the code is loaded, before main.
    SetNotices({[] { WinAlarm(WA_ERROR); },
                [](const char* text) {
                    // Tells the caller whether the text could be shown. This fails, for example,
                    // in a thread without a message queue.
                    return WinMessageBox(HWND_DESKTOP, 0, text, nullptr, 0, MB_OK | MB_ERROR) != MBID_ERROR;
                }});
}
