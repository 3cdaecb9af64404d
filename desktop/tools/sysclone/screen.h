// SYSCLONE's output: the box on the screen, the trace log, and the functions that end the program with an
// error.
//
// Without a terminal, messages are printed as plain lines. With the option QUIET, they are written only to
// the trace log.
#pragma once

#include "desktop/tools/common/format.h"
#include "desktop/tools/sysclone/run.h"
#include "platform/control/return_codes.h"

namespace sysclone {

using desktools::Format;

enum ExitCode {
    kDone,
    kProgramFailed,
    kCopyFailed,
    kRefused,
    kNoSource,
    kTargetUnreadable,
    kTargetUnwritable,
    kSystemTooOld,
};
struct Stop { // the exception that ends the program
    ExitCode code;
};

// These functions return the rows of a box with a double border around `rows`. TitledBox adds the program's
// name and version at the top.
std::vector<std::string> Box(const std::vector<std::string>& rows, size_t width);
std::vector<std::string> TitledBox(std::vector<std::string> rows, size_t width);

void Draw_Box();
void LeaveBox(); // moves the cursor below the box

inline constexpr int kStatusRow = 11;
enum class Clear { Row, All };
// Shows a text in one of the rows 8 to 18, and writes it to the trace log. With Clear::All, first clears
// these rows.
void TextC(const std::string& text, int row = kStatusRow, Clear clear = Clear::All);
void Show_Line(const std::string& text, int row); // only in the box, not in the trace log
void Blank_Lines();

[[gnu::format(printf, 1, 2)]] void Write_Trace(const char* format, ...);

void Beep();
// Beeps, waits for a key, and returns its character in upper case, or 0 if it has none. Ends the program at
// the end of the input.
int AwaitKey();

// These functions show an error message and end SYSCLONE. `detail` is shown below `text`.
[[noreturn]] void Fail(ExitCode code, const std::string& text, const std::string& detail = "");
[[noreturn]] void Error_Msg(const std::string& text);
[[noreturn]] void Terminate(); // because the user has asked for it, or the input has ended

std::string Get_Message(APIRET code);

// Runs another program with `input` as its standard input, and discards its output. If that program fails,
// ends SYSCLONE with an error.
void Run_IT(const std::string& program, const std::string& arguments, const std::string& input = "");

} // namespace sysclone
