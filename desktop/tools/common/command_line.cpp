/*
 * Turns the words of the command line into Argument objects, prints formatted texts, and reads
 * answers from the keyboard. An Argument keeps its word in UTF-8 and converts it on request. One
 * test, whether the word is a path of the host, decides both how it is converted and whether a
 * leading slash makes it a switch. The functions that read keys share a flag, which tells
 * AwaitAnswer whether to discard waiting input.
 */
#include "desktop/tools/common/command_line.h"

#include "desktop/tools/common/format.h"
#include "platform/console/input.h"
#include "platform/control/files/drives.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/foreign_objects.h"

#include <unistd.h>

namespace desktools {

namespace {

bool ExistsOnHost(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

bool hasReadKeys = false;

int NextLetter() {
    hasReadKeys = true;
    KBDKEYINFO key;
    return KbdCharIn(&key, true) == NO_ERROR ? toupper(key.chChar) : EOF;
}

} // namespace

std::string Argument::Text() const { return platform::FromUtf8(utf8_); }

std::string Argument::Upper() const { return platform::Upper(Text()); }

// A word that begins with a slash can be a switch or a path. It counts as a path if its first part exists on
// the host, such as /tmp in /tmp/backup.
bool Argument::IsHostPath() const {
    // For /tmp/backup this looks up /tmp. A word without a second slash, such as /y, is looked up
    // whole.
    if (utf8_.starts_with('/')) return ExistsOnHost(utf8_.substr(0, utf8_.find('/', 1)));
    // These forms are ruled out before the lookup, so they are not converted even if the host has
    // a file of that name.
    if (utf8_.find(':') == 1 || utf8_.find('\\') != utf8_.npos || utf8_.starts_with('<')) return false;
    return utf8_.find('/') != utf8_.npos || ExistsOnHost(utf8_);
}

std::string Argument::Path() const { return IsHostPath() ? platform::DrivePath(utf8_) : Text(); }
std::string Argument::UpperPath() const { return IsHostPath() ? Path() : Upper(); }

bool Argument::IsSwitch() const {
    return utf8_.starts_with('-') || (utf8_.starts_with('/') && !IsHostPath());
}

char Argument::SwitchLetter() const { return IsSwitch() ? Upper().c_str()[1] : '\0'; }

bool Argument::IsSwitch(char letter) const {
    // After a dash, only the first letter counts: -yes is the switch Y, but /yes is not.
    return SwitchLetter() == letter && (utf8_.starts_with('-') || utf8_.size() == 2);
}

std::vector<Argument> Arguments(int count, char** words) {
    // Needs a count of at least 1, because the range starts after the program's name.
    return std::vector<Argument>(words + 1, words + count);
}

void Print(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    platform::ConsolePrint(FormatList(format, arguments));
    va_end(arguments);
}

ExitCode Fail(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    platform::ConsolePrint(FormatList(format, arguments));
    va_end(arguments);
    return kExitFailed;
}

bool AnnounceForeignObjects() {
    if (platform::NoteForeignObjects()) return true;
    Fail("\aERROR: Unable to write %s\n", platform::ForeignObjectsFile().c_str());
    return false;
}

void AwaitKey() { NextLetter(); }

int AwaitAnswer() {
    if (hasReadKeys) KbdFlushBuffer();
    return NextLetter();
}

bool KeyIsYes() { return AwaitAnswer() == 'Y'; }

bool AwaitYesOrNo() {
    // EOF must end the loop, as no further letter would come; the answer is then no.
    int letter = AwaitAnswer();
    while (letter != 'Y' && letter != 'N' && letter != EOF) letter = NextLetter();
    return letter == 'Y';
}

} // namespace desktools
