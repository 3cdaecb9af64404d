// SYSCLONE's output: the box on the screen, the trace log, and the ways in which a run ends.
//
// Without a terminal the messages are plain lines. With QUIET they go to the trace alone.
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
struct Stop { // thrown to end the run
    ExitCode code;
};

// The rows of a double-line box, without and with the program's name and version at its top.
std::vector<std::string> Box(const std::vector<std::string>& rows, size_t width);
std::vector<std::string> TitledBox(std::vector<std::string> rows, size_t width);

void Draw_Box();
void LeaveBox(); // puts the cursor below it

// Shows a text in one of the rows 8 to 18 and traces it.
inline constexpr int kStatusRow = 11;
enum class Clear { Row, All };
void TextC(const std::string& text, int row = kStatusRow, Clear clear = Clear::All);
void Show_Line(const std::string& text, int row); // in the box only
void Blank_Lines();

[[gnu::format(printf, 1, 2)]] void Write_Trace(const char* format, ...);

void Beep();
// Beeps and returns the next key, a letter in upper case; 0 for one without a character. Ends the run
// if no key will ever come.
int AwaitKey();

// These end the run. `detail` stands below the text.
[[noreturn]] void Fail(ExitCode code, const std::string& text, const std::string& detail = "");
[[noreturn]] void Error_Msg(const std::string& text);
[[noreturn]] void Terminate(); // at the user's request

std::string Get_Message(APIRET code);

// Runs an outside program unseen, with `input` as its standard input. Ends the run if it fails.
void Run_IT(const std::string& program, const std::string& arguments, const std::string& input = "");

} // namespace sysclone
