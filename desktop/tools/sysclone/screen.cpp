/*
 * Sends each message to the box, to plain output or to the trace log, and turns errors into the
 * exception that ends the run. `boxShows` selects the route: it becomes true only when Draw_Box
 * succeeds, and until then TextC prints lines unless QUIET is set. The error functions all end in
 * Fail, which shows its text and throws Stop; main catches it, cleans up and returns the code.
 */
#include "desktop/tools/sysclone/screen.h"

#include "desktop/tools/sysclone/text.h"
#include "desktop/tools/sysclone/text_file.h"
#include "platform/console/video.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/messages.h"
#include "platform/ipc/pipes.h"

namespace sysclone {

namespace {

// These values depend on each other. The top border is in row 3, the two title lines in rows 4 and
// 5, the 13 empty rows in 6 to 18, and the bottom border in row 19.
constexpr int kBoxTop = 3, kBoxLeft = 2, kFirstMessageRow = 8, kLastMessageRow = 18, kRowBelow = 21;
constexpr size_t kBoxWidth = 75, kInside = kBoxWidth - 2, kEmptyRows = 13;

bool boxShows = false;

// Pads only on the left. The std::min keeps the unsigned subtraction from wrapping when the text
// is wider than `width`.
std::string Centered(const std::string& text, size_t width) {
    return std::string((width - std::min(width, text.size())) / 2, ' ') + text;
}

} // namespace

// `width` includes both borders and must be at least 2. Longer rows are cut, and shorter ones are
// padded, so that the right border stays straight.
std::vector<std::string> Box(const std::vector<std::string>& rows, size_t width) {
    const std::string line(width - 2, '\xCD');
    std::vector<std::string> box = {'\xC9' + line + '\xBB'};
    for (std::string row : rows) {
        row.resize(width - 2, ' ');
        box.push_back('\xBA' + row + '\xBA');
    }
    box.push_back('\xC8' + line + '\xBC');
    return box;
}

std::vector<std::string> TitledBox(std::vector<std::string> rows, size_t width) {
    const std::string title =
        Format("OS/2 V%d.%-2.2d BOOT System Create Utility", run.Major_Version, run.Minor_Version);
    rows.insert(rows.begin(),
                {Centered(title, width - 2), Centered(Format("Version %04X", SYSCLONE_Version), width - 2)});
    return Box(rows, width);
}

void Draw_Box() {
    std::span<const VioCell> cells;
    // If there is no screen buffer, `boxShows` stays false, and TextC falls back to plain lines.
    if (run.Quiet || VioGetBuf(&cells) != NO_ERROR) return;
    VioCell blank;
    // Borrows the color of an existing cell, so that the cleared screen keeps the user's colors.
    VioReadCellStr({&blank, 1}, 1, 1);
    VioWrtNCell({' ', blank.attribute}, int(cells.size()), 0, 0);
    int row = kBoxTop;
    for (const std::string& text : TitledBox(std::vector<std::string>(kEmptyRows), kBoxWidth))
        VioWrtCharStr(text, row++, kBoxLeft);
    boxShows = true;
    LeaveBox();
}

void LeaveBox() {
    if (boxShows) VioSetCurPos(kRowBelow, 0);
}

// With 73 columns inside the box, a text of 80 characters becomes "..." and its last 70. Padding
// to the full width erases what the row showed before.
void Show_Line(const std::string& text, int row) {
    if (!boxShows) return;
    // A text that is too long loses its beginning: the end of a path is more important.
    std::string line =
        text.size() > kInside ? "..." + text.substr(text.size() - kInside + 3) : Centered(text, kInside);
    line.resize(kInside, ' ');
    VioWrtCharStr(line, row, kBoxLeft + 1);
}

void Blank_Lines() {
    for (int row = kFirstMessageRow; row <= kLastMessageRow; row++) Show_Line("", row);
}

void TextC(const std::string& text, int row, Clear clear) {
    if (clear == Clear::All) Blank_Lines();
    Show_Line(text, row);
    if (!boxShows && !run.Quiet) desktools::Print("%s\n", text.c_str());
    Write_Trace("%s\n", text.c_str());
}

void Write_Trace(const char* format, ...) {
    // Until OpenTrace has opened the file, trace output is dropped, so early callers need no check
    // of their own.
    if (!run.Trace || !traceFile.IsOpen()) return;
    va_list arguments;
    va_start(arguments, format);
    traceFile.Write(desktools::FormatList(format, arguments));
    va_end(arguments);
}

void Beep() {
    if (!run.Quiet) DosBeep(1000, 100);
}

int AwaitKey() {
    Beep();
    const int letter = desktools::AwaitAnswer();
    if (letter == EOF) Terminate();
    return letter;
}

// The text goes to row 10 and the detail to row 12. The detail clears only its own row, since
// Clear::All would erase the text above it.
void Fail(ExitCode code, const std::string& text, const std::string& detail) {
    if (!run.Quiet) DosBeep(200, 100);
    Beep();
    TextC(text, kStatusRow - 1);
    if (!detail.empty()) TextC(detail, kStatusRow + 1, Clear::Row);
    throw Stop{code};
}

void Error_Msg(const std::string& text) { Fail(kRefused, text); }
void Terminate() { Error_Msg("SYSCLONE Terminated by user Request"); }

// Drops a prefix that ends in ": " and cuts at the first carriage return, so that the result fits
// in one row. Without a message text, code 5 gives "SYS0005".
std::string Get_Message(APIRET code) {
    std::string message;
    if (DosGetMessage({}, code, kSystemMessageFile, &message) != NO_ERROR) return Format("SYS%04u", code);
    return UpTo(Contains(message, ": ") ? After(message, ": ") : message, "\r");
}

// The input is written before the program starts, when nothing reads the pipe yet, so it has to
// fit into the pipe's buffer. Closing the writing end lets the program see the end of its input.
void Run_IT(const std::string& program, const std::string& arguments, const std::string& input) {
    StandardHandles handles;
    platform::FileHandle feed = 0;
    size_t written = 0;
    APIRET error = DosCreatePipe(&handles.input, &feed);
    if (!error) {
        platform::WriteFile(feed, input.data(), input.size(), &written);
        platform::CloseFile(feed);
        error = DosOpen("NUL", &handles.output);
    }
    handles.error = handles.output;
    RESULTCODES result = {};
    if (!error)
        error = DosExecPgm(nullptr, 0, EXEC_SYNC, platform::ArgumentBlock(NameOf(program), arguments).c_str(),
                           nullptr, &result, program.c_str(), &handles);
    // The handles are closed before the check, because Fail throws and would skip this.
    if (handles.input) platform::CloseFile(handles.input);
    if (handles.output) DosClose(handles.output);
    if (error || result.codeResult || result.codeTerminate != TC_EXIT)
        Fail(kProgramFailed, Format("Failure Executing Program (RC=%u/%u)", error, result.codeResult),
             Quoted(NameOf(program)));
}

} // namespace sysclone
