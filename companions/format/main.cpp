// FORMAT erases a drive of the suite, or makes an empty folder into a drive.
//
//     format DRIVE: [/FS:FAT|/FS:HPFS] [/V:LABEL] [/ONCE] [/Q]
//
// The user is asked first, unless the drive is removable and /ONCE is given. The platform decides which
// folders can be erased at all (volumes.h), and no switch changes that. /Q has no effect, because every
// format is quick.
#include "platform/attributes/file_operations.h"
#include "platform/console/input.h"
#include "platform/control/files/volumes.h"
#include "platform/control/help.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/messages.h"
#include "platform/windows/controls/string_table.h"

namespace {

enum TextId { kTextQuestion = 1, kTextCanceled, kTextRefused, kTextDone, kTextErasedPartly };

std::string Text(TextId id, std::initializer_list<std::string_view> details = {}) {
    return platform::LoadText(platform::ProgramModule(), id, details);
}

struct Request {
    char drive = 0;
    std::string fileSystem, label;
    bool once = false;
};

int Fail(const std::string& text) { return platform::ConsolePrint(text + '\n'), 1; }

std::string MessageOf(APIRET code) {
    std::string message;
    DosGetMessage({}, code, kSystemMessageFile, &message);
    return message.substr(0, message.find('\r'));
}

bool Take(const std::string& argument, Request* request) {
    const std::string word = platform::Upper(argument);
    if (word.starts_with("/FS:"))
        request->fileSystem = word.substr(4);
    else if (word.starts_with("/V:"))
        request->label = word.substr(3);
    else if (word == "/ONCE")
        request->once = true;
    else if (word.size() == 2 && word[1] == ':' && !request->drive)
        request->drive = word[0];
    else
        return word == "/Q";
    return true;
}

bool Confirmed(const std::string& drive) {
    const std::string yes = MessageOf(0).substr(0, 1);
    platform::ConsolePrint(Text(kTextQuestion, {drive, yes}));
    return !yes.empty() && platform::Upper(platform::ConsoleReadLine().value_or("").substr(0, 1)) == yes;
}

} // namespace

int main(int count, char** words) {
    if (platform::AnswersHelp(count, words)) return 0;
    Request request;
    bool understood = true;
    for (int i = 1; i < count; i++) understood &= Take(platform::FromUtf8(words[i]), &request);
    if (!understood || !request.drive) return platform::PrintHelp(stderr), 1;

    const std::string drive = {request.drive, ':'};
    const std::optional<platform::Volume> volume = platform::QueryVolume(request.drive);
    if (!volume) return Fail(MessageOf(ERROR_INVALID_DRIVE));
    if (request.fileSystem.empty()) request.fileSystem = volume->removable ? "FAT" : volume->fileSystem;
    if (!(request.once && volume->removable) && !Confirmed(drive)) return Fail(Text(kTextCanceled));

    const APIRET code = platform::FormatDrive(request.drive, request.fileSystem, request.label);
    if (code == ERROR_ACCESS_DENIED) return Fail(Text(kTextRefused, {drive}));
    if (code == ERROR_GEN_FAILURE) return Fail(Text(kTextErasedPartly, {drive}));
    if (code) return Fail(MessageOf(code));
    platform::ConsolePrint(Text(kTextDone, {drive, request.fileSystem}) + '\n');
    return 0;
}
