// desksave: writes a backup of the desktop as text. See docs/desktop-tools.md.
#include "desktop/tools/backup/desksave/backup.h"
#include "desktop/tools/backup/look_up.h"
#include "desktop/tools/backup/object_record.h"
#include "desktop/tools/common/command_line.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/settings.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/desktop/setup_string.h"

using namespace desktools;

namespace {

// The compiler joins both literals into one text. It is printed as an argument of "%s", so a
// percent sign in it needs no escape.
constexpr char kExplanation[] = R"(
This program will backup your workplace shell desktop.

It will do so by creating a text file that contains information
about all the programs or shadows that are on your desktop or in other
folders as well as the folders these objects are in.
Also, any icons you have set for these objects will be extracted from
the ini-files into separate .ICO files.

This program will NOT backup any other object types!
                   =====================
NOTE 1: If you have added or changed object properties and have not
        done a shutdown some properties might not backup properly!

NOTE 2: Objects that are backup'd by this program need an unique OBJECTID
        You will be asked a confirmation for each OBJECTID this program )"
                                R"(
        assigns to objects without such an id.
                   =====================
)";

struct Options {
    // Stays empty if no folder is given. In that case main uses the current folder.
    std::string directory;
    bool answersYes = false;
};

// Returns false if the program must end: after /?, after a second folder, or if a doubtful switch
// was given and no folder.
bool ReadOptions(const std::vector<Argument>& arguments, Options* options) {
    bool understood = true;
    for (const Argument& argument : arguments) {
        if (argument.SwitchLetter() == '?') {
            Print("Valid options are:\n/Y  - No questions asked, all questions are answered Yes\n");
            return false;
        }
        if (argument.IsSwitch('Y')) {
            options->answersYes = true;
        } else if (argument.IsSwitch()) {
            Print("Invalid switch %s used\n", argument.Upper().c_str());
            // The flag can only go from true to false, so one doubtful switch is remembered
            // whatever follows. The loop goes on, because a later argument can still name the
            // folder.
            understood &= argument.IsSwitch(argument.SwitchLetter());
        } else if (options->directory.empty()) {
            options->directory = argument.UpperPath();
        } else {
            Print("Invalid argument '%s'\n", argument.Upper().c_str());
            return false;
        }
    }
    // A word such as "/backup" may be a mistyped folder instead of a switch. If no other folder is given, the
    // program must end. Otherwise, it would write the backup to the current folder.
    return understood || !options->directory.empty();
}

// Returns the handle of the desktop, or 0 if it cannot be found. If the record of the desktop is missing or
// damaged, prints a warning and still returns the handle.
HOBJECT VerifyDesktop() {
    // Serves both as the identifier to look up and as the value that the record of the found
    // object must contain.
    constexpr char kDesktopId[] = "<WP_DESKTOP>";
    const HOBJECT desktop = LookUp(kDesktopId);
    if (!desktop) {
        Print("FATAL ERROR: Unable to locate the desktop in the ini-files!\n"
              "(<WP_DESKTOP> not found in OS2.INI)\n");
        return 0;
    }
    const char* setup = pszGetObjectSettings(desktop, nullptr, false);
    // A record without an OBJECTID yields an empty text, which fails the comparison just as a
    // wrong identifier does.
    if (setup && SetupString(setup).Value("OBJECTID").value_or("").starts_with(kDesktopId)) return desktop;
    Print("%s", setup ? kIncompatible
                      : "FATAL ERROR: Unable to get the Desktops object data!\n"
                        "             Error while gettings its extended attributes!\n");
    Print("\nYou might try PrfAudit to repair this.\n\nTo do so, run PrfAudit /C !\n");
    return desktop;
}

} // namespace

// Checks the folder and asks the user before it looks for the desktop, and opens the backup last.
// A request for help also ends with kExitFailed, because ReadOptions returns false for it.
int main(int count, char** words) {
    if (!DeskKitInitTerm(nullptr, kDeskKitLoad)) return kExitFailed;
    Print("DESKSAVE - Workplace shell backup, Version 1.40 (%s)\n\n", "Oct 22 1999");
    Print("USAGE: DESKSAVE [outputdirectory] [options]\nUse /? for help\n");
    Options options;
    if (!ReadOptions(Arguments(count, words), &options)) return kExitFailed;
    std::string directory = platform::FullPath(options.directory.empty() ? "." : options.directory);
    if (platform::KindOfFile(directory) != platform::FileKind::Folder)
        return Fail("Unable to access directory: %s\n", options.directory.c_str());
    Print("%sBackup will be made to: %s\n", kExplanation, directory.c_str());
    if (!options.answersYes) {
        Print("Press [Y] to proceed\n");
        if (!KeyIsYes()) return kExitFailed;
    }
    // The path is a prefix for file names from here on, so "C:\BACKUP" becomes "C:\BACKUP\". A
    // root such as "C:\" already has its backslash and is not changed.
    if (!directory.ends_with('\\')) directory += '\\';
    const HOBJECT desktop = VerifyDesktop();
    if (!desktop) return kExitFailed;

    NewBackup files(directory);
    try {
        // If the backup cannot be opened, or Commit returns false, control leaves the try block
        // and reaches the message at the end.
        if (files) {
            const std::string backup = BackUpDesktop(desktop, &files, options.answersYes);
            // The comments come first in the file but are made last, because NameComments searches
            // the finished text for names. If BackUpDesktop throws, Commit is not reached.
            if (files.Commit(NameComments(backup) + backup)) return kExitDone;
        }
    } catch (const BackupFailure& failure) {
        // The message goes through "%s" because it may contain percent signs, which must not be
        // read as a format.
        return Fail("%s", failure.message.c_str());
    }
    return Fail("Unable to create desksave.dat\n");
}
