// The commands of pagerun. Each is a function, and a row in the table of main.cpp.
#pragma once

#include "support/error.h"

#include <string>
#include <vector>

struct Arguments {
    std::vector<std::string> words; // arguments after the command's name, as the user typed them
    std::string password;           // value of the option -password
};

inline constexpr int kDone = 0, kFailed = 1, kCalledWrongly = 2;

// An argument is invalid, and the user has been told which one.
inline constexpr RTErrorCode kErrorCalledWrongly = RTMakeError(kSeveritySilent, 0, 1);

// The function that runs a command. Returns the exit code. If it raises an error, main reports that and
// returns kFailed, or kCalledWrongly for kErrorCalledWrongly. Text for the terminal must be converted by
// platform::ToUtf8.
using CommandProc = int (*)(const Arguments& arguments);

int DrawPages(const Arguments& arguments);
int ShowElements(const Arguments& arguments);
int FindText(const Arguments& arguments);
int SelectText(const Arguments& arguments);
int ShowGlyphs(const Arguments& arguments);
int ShowInfo(const Arguments& arguments);
int ShowObjects(const Arguments& arguments);
int ShowResources(const Arguments& arguments);
int PrintPages(const Arguments& arguments);
int SaveDocument(const Arguments& arguments);
int ShowText(const Arguments& arguments);
int ShowWords(const Arguments& arguments);
int TracePage(const Arguments& arguments);

// --- Telling what went wrong (errors.cpp) ----------------------------------------

// Returns a text that explains an error code. `detail` is the name or number that was reported with it.
std::string DescribeError(RTErrorCode code, const char* detail = nullptr);

// These functions print a message to the standard error output. They return kFailed.
int Complain(const std::string& text);
int ComplainOfPage(int32_t index, RTErrorCode code);

[[noreturn]] void GiveUp(const std::string& text);                     // raises an error with this text
void KeepDocument(const std::string& path, const std::string& output); // error if both are the same file

// Returns a number that the user has typed. Unless it is a whole number of at least 1, prints a message and
// raises kErrorCalledWrongly.
int32_t ReadNumber(const std::string& word);
