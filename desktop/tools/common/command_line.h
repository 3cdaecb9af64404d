// Functions for the console tools that read command-line arguments, print messages, and ask yes-or-no
// questions.
#pragma once

#include <string>
#include <vector>

namespace desktools {

enum ExitCode { kExitDone = 0, kExitFailed = 1 };

// One word of the command line.
class Argument {
public:
    explicit Argument(std::string utf8) : utf8_(std::move(utf8)) {}

    std::string Text() const; // the argument in the process code page
    std::string Upper() const;

    // Returns the argument. Converts a path of the host system, such as /tmp/backup, to a drive path.
    std::string Path() const;
    // Returns Path() in upper case. But a path of the host system, such as /tmp/backup, keeps its case,
    // because case matters there.
    std::string UpperPath() const;

    // Returns the part after the first `mark`, or the whole argument if there is no `mark`.
    Argument After(char mark) const { return Argument(utf8_.substr(utf8_.find(mark) + 1)); }

    // Whether the argument begins with "-", or with "/" without being a path of the host system, such as
    // /tmp/backup.
    bool IsSwitch() const;
    char SwitchLetter() const; // in upper case; 0 if the argument is not a switch
    // Whether the argument is the switch `letter`, which takes no value. A longer word such as "/yearly" is
    // not the switch Y, because it may be a mistyped path.
    bool IsSwitch(char letter) const;

private:
    bool IsHostPath() const;

    std::string utf8_;
};

std::vector<Argument> Arguments(int count, char** words); // without the program's name

// Formats a text in the process code page like printf, and writes it to the standard output immediately.
[[gnu::format(printf, 1, 2)]] void Print(const char* format, ...);
// Prints a text like Print, and returns kExitFailed.
[[gnu::format(printf, 1, 2)]] ExitCode Fail(const char* format, ...);

// Marks this desktop as one that may contain objects from another desktop. From then on, the shell asks the
// user before it automatically starts a program or loads a class library for the first time
// (platform/desktop/foreign_objects.h). Call this before writing such objects. If this fails, prints an error
// and returns false, and the tool must end.
bool AnnounceForeignObjects();

// Waits for the key that answers a question, and returns its character in upper case, or EOF at the end of
// the input. On a terminal, only the first question of a program can be answered in advance. For later
// questions, keys that were typed before the question are ignored, because they may have been meant for an
// earlier one.
int AwaitAnswer();
// These functions wait for an answer and return whether it is Y. AwaitYesOrNo ignores all keys except Y and
// N.
bool KeyIsYes();
bool AwaitYesOrNo();
void AwaitKey(); // accepts any key, including one that was typed in advance

} // namespace desktools
