#include "desktop/tools/prfaudit/report.h"

#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/boxes/screen.h"
#include "desktop/tools/common/error_texts.h"
#include "desktop/tools/prfaudit/run.h"
#include "platform/console/input.h"
#include "platform/control/files/files.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/last_error.h"
#include "platform/control/text/messages.h"
#include "platform/control/text/terminal_text.h"

#include <algorithm>
#include <utility>

namespace prfaudit {
namespace {

constexpr char kSeparator[] = "=================================================\n";

platform::FileHandle logFile = 0;
bool logIsWhole = true;
bool screenStarted = false, screenIsSeen = false;
bool bottomLineIsFree = false;

int BottomRow() { return box_last_row() - 1; }
int LineWidth() { return box_last_col() - 1; }

void WriteLog(const std::string& text) {
    // The log may be read on a terminal, so control characters must be removed.
    const std::string utf8 = platform::TerminalText(platform::ShownUtf8(text));
    size_t done = 0;
    if (platform::WriteFile(logFile, utf8.data(), utf8.size(), &done) != 0) logIsWhole = false;
}

void ShowLine(const std::string& line) {
    if (!std::exchange(bottomLineIsFree, false))
        box_scroll(0, 0, box_last_row(), box_last_col(), 1, kAttrBackground);
    box_write_text(BottomRow(), 1, line.c_str(), LineWidth());
}

void Show(std::string_view text) {
    if (!screenIsSeen) return platform::ConsolePrint(text);
    while (!text.empty()) {
        const std::string_view line = text.substr(0, std::min(text.find('\n'), size_t(LineWidth())));
        ShowLine(std::string(line));
        text.remove_prefix(line.size());
        if (text.starts_with('\n')) text.remove_prefix(1);
    }
}

void PrintIfUnseen(std::string boxText, const char* prompt) {
    if (screenIsSeen) return;
    std::ranges::replace(boxText, '/', '\n');
    platform::ConsolePrint(boxText + prompt);
}

} // namespace

bool OpenLog() {
    return platform::OpenFile(settings.logFile, platform::Access::Create, &logFile) == 0 &&
           platform::SetFileLength(logFile, 0) == 0;
}

bool CloseLog() { return platform::CloseFile(std::exchange(logFile, 0)) == 0 && logIsWhole; }

void StartScreen() {
    box_init();
    screenStarted = true;
    screenIsSeen = box_video_buffer() != nullptr;
    box_no_hard_errors();
    box_clear_from_attr(0, 0, kAttrBackground);
    box_set_language(kBoxEnglish);
    box_mouse_init();
    box_frame(0, 0, box_last_row(), box_last_col(), kLineDouble);
}

int LogMessage(bool important, const char* format, ...) {
    const WriteLevel level = settings.writeLevel;
    if (!important && level == WriteLevel::Findings) return 0;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = desktools::FormatList(format, arguments);
    va_end(arguments);
    if (!screenStarted || level == WriteLevel::All || (important && level != WriteLevel::LogOnly)) Show(text);
    if (screenStarted) WriteLog(text);
    return int(text.size());
}

void MarkLastLine() {
    if (settings.writeLevel != WriteLevel::LogOnly) box_fill_attr(BottomRow(), 1, kAttrMarked, LineWidth());
}

void ShowStatus(const std::string& text) {
    ShowLine(text);
    bottomLineIsFree = true;
}

void ReportHeader(const std::string& title) {
    LogMessage(kImportant, "%s %s\n%s", kSeparator, title.c_str(), kSeparator);
}

bool OfferCheck(const std::string& explanation) {
    if (!settings.OffersChecks() ||
        ShowBox(explanation + "//Press <ESCAPE> to skip this test!") != kKeyEscape)
        return true;
    LogMessage(kImportant, "Test skipped !\n");
    run.knowsUse = false;
    return false;
}

bool BeginCheck(const std::string& application, const std::string& explanation) {
    ReportHeader("Checking " + application);
    return OfferCheck(explanation);
}

int ShowBox(const std::string& text, int row) {
    PrintIfUnseen(text, "\n");
    return box_message_at("%s", row, text.c_str());
}

void ShowFinding(const std::string& text, int row) {
    if (!settings.correct && !settings.silent) ShowBox(text, row);
}

void Fatal(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = desktools::FormatList(format, arguments);
    va_end(arguments);
    if (text.ends_with('\n')) text.pop_back();
    WriteLog(text + '\n');
    if (!screenIsSeen) platform::ConsolePrint(text + '\n');
    box_fatal("%s", text.c_str());
}

bool Ask(const std::string& question, bool usual) {
    PrintIfUnseen(question, " [YN]\n");
    return box_ask("%s", kUpperRow, usual ? kBoxYes : kBoxNo, question.c_str()) == kBoxYes;
}

bool AskCorrection(const std::string& question, bool usual) {
    return settings.AnswersItself() ? usual : Ask(question, usual);
}

bool OfferCorrection(const std::string& question, bool usual) {
    return settings.correct && AskCorrection(question, usual);
}

std::string GetPMErrorText() {
    const uint16_t code = uint16_t(platform::TakeLastError());
    if (const std::string text = desktools::KnownErrorText(code); !text.empty()) return text;
    ERRINFO info;
    if (!WinGetErrorInfo(&info) || info.messages.size() < 2)
        return Format("PM returned error %d (0x%4.4X)", code, code);
    return Format("%s, %s/Error No = 0x%x", info.messages[0].c_str(), info.messages[1].c_str(), info.idError);
}

} // namespace prfaudit
