// Asks the user about programs and libraries that the desktop would start by itself for the first time. The
// question does not block the shell.
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/quoted.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/own_starts.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/system_texts.h"

#include <algorithm>
#include <iterator>
#include <sstream>

namespace platform::desktop {

namespace {

// The assumed length of a line in a question, in bytes, and the largest number of lines. A question within
// these limits fits on the smallest screen, even with the widest letters.
constexpr size_t kLineLength = 34, kMostLines = 20;

std::vector<HeldStart>& waiting = *new std::vector<HeldStart>;
// The number of entries of `waiting` that are in the present question to the user. 0 if the text about the
// first entry is too long for this question, and continues in the next one.
size_t shown = 0;
// The text about the first entry of `waiting` can be too long for one message box. It is then divided among
// several questions. `partStart` is the byte of the text at which the present question begins. If `shown` is
// 0, the next question begins at the byte `partEnd`.
size_t partStart = 0, partEnd = 0;

// An empty system-modal window behind the message box with the question. The windows of programs that have
// just been started stay behind it, and so do not cover the question.
HWND floorWindow = 0;

std::string Whole(std::string_view text) { return '"' + platform::OneLine(text, text.size()) + '"'; }

// Returns the description of a program or library. It ends with an empty line.
std::string TextOf(const HeldStart& start) {
    const PROGDETAILS& command = start.command;
    if (start.isLibrary) return Text(kTextStartLibrary, Whole(command.executable)) + "\n\n";
    std::string text = Whole(command.executable) + '\n';
    if (!command.parameters.empty()) text += Text(kTextStartParameters, Whole(command.parameters)) + '\n';
    if (!command.startupDirectory.empty())
        text += Text(kTextStartFolder, Whole(command.startupDirectory)) + '\n';
    for (const std::string& setting : command.environment)
        text += Text(kTextStartSetting, Whole(setting)) + '\n';
    return text + '\n';
}

size_t LinesOf(const std::string& text) {
    size_t lines = 0;
    std::istringstream paragraphs(ShownUtf8(text));
    for (std::string each; std::getline(paragraphs, each);) lines += 1 + each.size() / kLineLength;
    return lines;
}

// Returns the end of the part of `text` that begins at the byte `start` and fits into one message box. The
// message box also needs room for a note that more text follows in the next one.
size_t EndOfPart(const std::string& text, size_t start) {
    const size_t most = kMostLines - LinesOf(Text(kTextStartContinues));
    size_t end = start;
    while (end < text.size() && LinesOf(text.substr(start, end - start)) < most) {
        const std::string_view rest = std::string_view(text).substr(end);
        end += std::max(platform::AliasLength(rest), size_t(platform::CharLength(rest)));
    }
    return end;
}

// Closes `floorWindow`, the empty window behind the questions. It has kept the windows of newly started
// programs in the background. Now the program that was started last becomes active.
void EndQuestions() { WinDestroyWindow(std::exchange(floorWindow, 0)); }

void ShowQuestion(HWND notify) {
    std::string list = partStart ? "... " : "";
    for (shown = 0; shown < waiting.size(); shown++) {
        const std::string text = TextOf(waiting[shown]).substr(shown ? 0 : partStart);
        if (LinesOf(list + text) > kMostLines) break;
        list += text;
    }
    if (shown == 0) {
        const std::string text = TextOf(waiting[0]);
        partEnd = EndOfPart(text, partStart);
        list += text.substr(partStart, partEnd - partStart) + "\n\n" + Text(kTextStartContinues) + "\n\n";
    }
    MB2INFO box = {.buttons = 2, .style = MB_QUERY | MB_NONMODAL, .notify = notify};
    SystemText(SystemTextId(MBID_NO)).copy(box.button[0].text, sizeof box.button[0].text - 1);
    SystemText(SystemTextId(MBID_YES)).copy(box.button[1].text, sizeof box.button[1].text - 1);
    box.button[0].id = DID_CANCEL; // Esc has the same result
    box.button[0].style = BS_DEFAULT;
    box.button[1].id = DID_OK;
    if (WinMessageBox2(HWND_DESKTOP, 0, Text(kTextConfirmStarts, list).c_str(), Text(kTextDesktop).c_str(), 0,
                       &box) != 0)
        EndQuestions();
}

} // namespace

void AskAboutStarts(HWND notify) {
    std::ranges::move(TakeHeldStarts(), std::back_inserter(waiting));
    if (waiting.empty() || floorWindow) return;
    floorWindow = WinCreateWindow(HWND_DESKTOP, WC_FRAME, "", WS_VISIBLE, 0, 0, 0, 0, 0, HWND_TOP, 0);
    WinSetSysModalWindow(floorWindow);
    WinSetActiveWindow(floorWindow);
    ShowQuestion(notify);
}

void AnswerAboutStarts(HWND notify, bool yes) {
    if (waiting.empty()) return;
    if (yes && shown == 0) {
        partStart = partEnd;
        return ShowQuestion(notify);
    }
    const auto end = waiting.begin() + ptrdiff_t(std::max<size_t>(shown, 1));
    const std::vector<HeldStart> answered(waiting.begin(), end);
    waiting.erase(waiting.begin(), end);
    partStart = 0;
    if (yes) {
        AllowStarts(answered);
        for (const HeldStart& start : answered)
            if (!start.isLibrary) RunCommand(start.command);
    }
    if (!waiting.empty()) return ShowQuestion(notify);
    EndQuestions();
}

} // namespace platform::desktop
