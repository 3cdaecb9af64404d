// What the console tools have in common: their arguments, their output and their questions.
#pragma once

#include <string>
#include <vector>

namespace desktools {

enum ExitCode { kExitDone = 0, kExitFailed = 1 };

// One word of the command line.
class Argument {
public:
    explicit Argument(std::string utf8) : utf8_(std::move(utf8)) {}

    std::string Text() const;  // in the code page
    std::string Upper() const; // the same in upper case

    // A path of the host as a drive path, anything else as it was written.
    std::string Path() const;
    std::string UpperPath() const; // a path of the host keeps its case, which matters there

    Argument After(char mark) const { return Argument(utf8_.substr(utf8_.find(mark) + 1)); } // else all

    // Whether it begins with "/" or "-", and is not a path of the host such as /tmp/backup.
    bool IsSwitch() const;
    char SwitchLetter() const; // in upper case
    // Whether it is this switch, which takes no value. "/yearly" may be a folder that the host does not have.
    bool IsSwitch(char letter) const;

private:
    bool IsHostPath() const;

    std::string utf8_;
};

std::vector<Argument> Arguments(int count, char** words); // without the program's name

// Writes a text of the code page to the standard output, at once.
[[gnu::format(printf, 1, 2)]] void Print(const char* format, ...);
// The same, and returns kExitFailed.
[[gnu::format(printf, 1, 2)]] ExitCode Fail(const char* format, ...);

// To be called before a tool writes what may come from another desktop, see
// platform/desktop/foreign_objects.h. Says so if it fails; then the tool has to end.
bool MayWriteForeignObjects();

// At the end of the input the answer is no.
bool KeyIsYes();     // any other key is no
bool AwaitYesOrNo(); // other keys are ignored
void AwaitKey();

} // namespace desktools
