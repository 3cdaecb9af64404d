// The output of the checks: lines on the screen and in the log, message boxes, and questions.
//
// In a box, "/" breaks the line. Where the screen is not visible, as in a pipe, its text is printed instead.
#pragma once

#include "desktop/tools/common/format.h"

#include <string>

namespace prfaudit {

using desktools::Format;

inline constexpr char kUnableToAccess[] = "<-UNABLE TO ACCESS";

bool OpenLog();
bool CloseLog(); // false if something could not be written
void StartScreen();

// Findings and errors are important; the list of what is sound is not. The write level decides where
// each goes. Returns the length of the text, or 0 if it went nowhere.
inline constexpr bool kImportant = true, kListing = false;
[[gnu::format(printf, 2, 3)]] int LogMessage(bool important, const char* format, ...);
void MarkLastLine();
// Shows a text in the bottom line until the next one replaces it.
void ShowStatus(const std::string& text);

void ReportHeader(const std::string& title);
// Explains a check before it runs. False if the user skips it.
bool OfferCheck(const std::string& explanation);
// Both, for the check of one application of a profile.
bool BeginCheck(const std::string& application, const std::string& explanation);

inline constexpr int kUpperRow = 8, kLowerRow = 18;
int ShowBox(const std::string& text, int row = kUpperRow); // returns the key
// Only in a run that neither corrects nor is silent.
void ShowFinding(const std::string& text, int row = kUpperRow);
[[noreturn, gnu::format(printf, 1, 2)]] void Fatal(const char* format, ...);

// `usual` is selected first. With /Y it is the answer of AskCorrection, which then shows nothing.
inline constexpr bool kYes = true, kNo = false;
bool Ask(const std::string& question, bool usual);
bool AskCorrection(const std::string& question, bool usual);
// False at once in a run that does not correct.
bool OfferCorrection(const std::string& question, bool usual);

std::string GetPMErrorText(); // of the last call on a profile or on the desktop that failed

} // namespace prfaudit
