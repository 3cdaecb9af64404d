// The question about what the desktop has not started by itself before. It is a window beside the others, so
// that the shell serves its clients meanwhile, locks the screen, and can shut down.
#include "platform/control/files/shown_names.h"
#include "platform/control/text/quoted.h"
#include "platform/desktop/pmwp/classes/own_starts.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/system_texts.h"

#include <sstream>

namespace platform::desktop {

namespace {

constexpr size_t kLineLength = 34, kMostLines = 20; // fit on the smallest screen, even in the widest letters

std::vector<HeldStart>& waiting = *new std::vector<HeldStart>;
size_t shown = 0; // the first of them are in the question

std::string Whole(std::string_view text) { return '"' + platform::OneLine(text, text.size()) + '"'; }

// Ends with an empty line.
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

// What cannot be shown as a whole is named, but not started.
bool IsTooLong(const HeldStart& start) { return LinesOf(TextOf(start)) > kMostLines; }

std::string EntryOf(const HeldStart& start) {
    return IsTooLong(start) ? Text(kTextStartTooLong, Quoted(start.command.executable)) + "\n\n"
                            : TextOf(start);
}

void ShowQuestion(HWND notify) {
    std::string list;
    for (shown = 0; shown < waiting.size(); shown++) {
        const std::string text = EntryOf(waiting[shown]);
        if (LinesOf(list + text) > kMostLines) break;
        list += text;
    }
    MB2INFO box = {.buttons = 2, .style = MB_QUERY | MB_NONMODAL, .notify = notify};
    SystemText(SystemTextId(MBID_NO)).copy(box.button[0].text, sizeof box.button[0].text - 1);
    SystemText(SystemTextId(MBID_YES)).copy(box.button[1].text, sizeof box.button[1].text - 1);
    box.button[0].id = DID_CANCEL; // so is Esc
    box.button[0].style = BS_DEFAULT;
    box.button[1].id = DID_OK;
    WinMessageBox2(HWND_DESKTOP, 0, Text(kTextConfirmStarts, list).c_str(), Text(kTextDesktop).c_str(), 0,
                   &box);
}

} // namespace

void AskAboutStarts(HWND notify) {
    waiting = TakeHeldStarts();
    if (!waiting.empty()) ShowQuestion(notify);
}

void AnswerAboutStarts(HWND notify, bool yes) {
    std::vector<HeldStart> agreed(waiting.begin(), waiting.begin() + ptrdiff_t(shown));
    waiting.erase(waiting.begin(), waiting.begin() + ptrdiff_t(std::exchange(shown, 0)));
    if (!yes) return waiting.clear();
    std::erase_if(agreed, IsTooLong);
    AllowStarts(agreed);
    for (const HeldStart& start : agreed)
        if (!start.isLibrary) RunCommand(start.command);
    if (!waiting.empty()) ShowQuestion(notify);
}

} // namespace platform::desktop
