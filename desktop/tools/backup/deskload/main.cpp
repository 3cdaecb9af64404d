// deskload: restores the objects of the desktop from a backup. See docs/desktop-tools.md.
#include "desktop/tools/backup/backup_folder.h"
#include "desktop/tools/backup/deskload/restore.h"
#include "desktop/tools/common/command_line.h"
#include "desktop/tools/deskkit/library.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/utf8.h"
#include "platform/desktop/handle_table.h"

#include <algorithm>

using namespace desktools;

namespace {

// 256 MiB, or 268435456 bytes. The shift is done in int, where this value still fits, but 2048 <<
// 20 would overflow.
constexpr size_t kMaxBackup = 256 << 20;

struct Options : RestoreOptions {
    std::string file = kBackupName;
    std::string filter; // restores only records that contain this text, in upper case
};

// Returns the identifier in a switch such as "/O:<ID>" or "/O<ID>".
std::string IdentifierAfter(const std::string& word) {
    constexpr size_t kStart = sizeof "/O" - 1;
    // Skips one separator unless the identifier starts at once: "/O<A>" gives 2 and "/O:<A>" gives
    // 3.
    const size_t start = kStart + (word[kStart] != '<');
    // For a bare "/O", the start is 3 but the size is 2. Without the limit, substr would throw;
    // with it, the result is empty.
    return word.substr(std::min(start, word.size()));
}

bool ReadOptions(const std::vector<Argument>& arguments, Options* options) {
    for (const Argument& argument : arguments) {
        const std::string word = argument.Upper();
        // A word with a second slash is a path, even if the host has no such folder. But a slash in an
        // identifier does not count, as in "/O:<A/B>".
        const bool isPath = !argument.IsSwitch() || word.find('/', 1) < word.find('<');
        // Without a second slash or a '<', both searches give npos, so "/Y" stays a switch.
        // "/TMP/X" has a slash at 4 and no '<', so it is a path. "/O:<A/B>" has '<' at 3, before
        // the slash at 5, so it is a switch.
        if (isPath) {
            // If several paths are given, the last one counts.
            options->file = argument.UpperPath();
        } else if (argument.IsSwitch('R')) {
            options->recreates = true;
        } else if (argument.IsSwitch('Y')) {
            options->answersYes = true;
        } else if (argument.SwitchLetter() == 'O') {
            // The filter is searched for as plain text, so the closing '>' matters: "<AB>" does
            // not match "<ABC>", but "<AB" does.
            options->filter = "OBJECTID=" + IdentifierAfter(word);
        } else {
            Print("Unknown option %s specified\n\nValid options are:\n"
                  "/R      - Recreate existing objects instead of updating.\n"
                  "/Oxxxxx - Only recreate object with OBJECTID=xxxxx\n"
                  "/Y      - Auto anwer questions about recreating objects with Y\n",
                  word.c_str());
            return false;
        }
    }
    return true;
}

void PrintBanner() {
    Print("DESKLOAD - Workplace shell restore, Version 1.40 (%s)\n", "Oct 22 1999");
    Print("USAGE: DESKLOAD [filename] [options]\n\n");
    if (!Is21())
        Print(" PLEASE MAKE SURE YOU HAVE NO OPEN FOLDERS OR PROGRAMS ON YOUR DESKTOP!\n\n"
              "IF YOU DO HAVE OPEN FOLDERS, YOU RUN THE RISK THAT THIS PROGRAM WILL\n"
              "                   CAUSE YOU DESKTOP TO HANG !\n\n");
}

// A record that cannot be parsed is reported and skipped after a key press, and the caller goes on
// with the next one.
void Restore(const JoinedRecord& joined, const Options& options) {
    if (const std::optional<ObjectRecord> record = ParseObjectRecord(joined.text))
        return RestoreObject(*record, options);
    Print("\aERROR: Expected token \" not found in OBJECT starting \nat line %zu\nHit any key...\n",
          joined.line);
    AwaitKey();
}

} // namespace

int main(int count, char** words) {
    if (!DeskKitInitTerm(nullptr, kDeskKitLoad)) return kExitFailed;
    PrintBanner();
    Options options;
    if (!ReadOptions(Arguments(count, words), &options)) return kExitFailed;
    Print("Continue ?  [Y/N]:%s", options.answersYes ? "Y" : "");
    const bool proceeds = options.answersYes || KeyIsYes();
    Print("\n");
    if (!proceeds) return kExitFailed;

    std::string file;
    FinishBackup(platform::desktop::SplitPath(platform::FullPath(options.file)).first + '\\');
    if (platform::ReadWholeFile(options.file, kMaxBackup, &file))
        return Fail("Unable to open %s\n", options.file.c_str());
    if (!AnnounceForeignObjects()) return kExitFailed;
    // Needs the bytes as read, so it must come before the conversion that overwrites them.
    LearnNames(file);
    file = platform::TextOfFile(file);
    RecordReader reader(file);
    bool found = options.filter.empty();
    // File order matters: desksave writes a folder before the objects in it, so CreateObject finds
    // the location instead of falling back to the desktop.
    while (const std::optional<JoinedRecord> joined = reader.ReadObjectRecord()) {
        // An empty filter is found at position 0 of any text, so nothing is skipped without "/O".
        // Only the comparison uses upper case; the record keeps its spelling.
        if (platform::Upper(joined->text).find(options.filter) == std::string::npos) continue;
        found = true;
        Restore(*joined, options);
    }
    if (!found) Print("%s has no object with %s\n", options.file.c_str(), options.filter.c_str());
    return kExitDone;
}
