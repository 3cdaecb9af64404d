// The output of the checks: lines on the screen and in the log, message boxes, and questions.
//
// In the text of a message box, "/" starts a new line, except for Fatal. If the screen is not visible, the
// text is printed instead.
#pragma once

#include "desktop/tools/common/format.h"

#include <string>

namespace prfaudit {

using desktools::Format;

inline constexpr char kUnableToAccess[] = "<-UNABLE TO ACCESS";

bool OpenLog();
bool CloseLog(); // false if something could not be written
void StartScreen();

// LogMessage writes a message to the screen and the log. A message is kImportant for errors and findings, and
// kListing for data in which no error was found. Returns the length of the text, or 0 if it was not written.
// The option /W changes where messages are written:
//
//     without /W    kListing messages are not written
//     /W:2          kListing messages are written only to the log
//     /W:3          all messages are written only to the log
inline constexpr bool kImportant = true, kListing = false;
[[gnu::format(printf, 2, 3)]] int LogMessage(bool important, const char* format, ...);
void MarkLastLine();
// Shows a text in the bottom line of the screen, until the next text replaces it.
void ShowStatus(const std::string& text);

void ReportHeader(const std::string& title);
// Explains a check to the user before it runs. Returns false if the user skips the check.
bool OfferCheck(const std::string& explanation);
// Writes a header for the check of `application`, which is a section of a profile. Then explains the check to
// the user. Returns false if the user skips the check.
bool BeginCheck(const std::string& application, const std::string& explanation);

inline constexpr int kUpperRow = 8, kLowerRow = 18;
int ShowBox(const std::string& text, int row = kUpperRow); // returns the key that closes the box
// Shows an error that was found, unless corrections are enabled or the option /S (silent) is set.
void ShowFinding(const std::string& text, int row = kUpperRow);
[[noreturn, gnu::format(printf, 1, 2)]] void Fatal(const char* format, ...);

// Ask and AskCorrection ask the user a question, and return true for "yes". `usual` is the answer that is
// selected at first. With the option /Y, AskCorrection returns `usual` without asking.
inline constexpr bool kYes = true, kNo = false;
bool Ask(const std::string& question, bool usual);
bool AskCorrection(const std::string& question, bool usual);
// Asks the user whether to make a correction, and returns true for "yes". `usual` is the answer that is
// selected at first. With the option /Y, returns `usual` without asking. If corrections are not enabled,
// returns false without asking.
bool OfferCorrection(const std::string& question, bool usual);

std::string GetPMErrorText(); // describes the last error of a profile or desktop function

} // namespace prfaudit
