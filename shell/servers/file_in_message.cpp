#include "shell/servers/file_in_message.h"

#include "content/errors.h"
#include "docmodel/docmodel_api.h"
#include "objects/containers.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/terminal_text.h"
#include "shell/dialogs/dialog.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/utilities.h"
#include "support/extensions/extension.h"
#include "support/files/read_mode.h"
#include "support/notifications.h"
#include "viewer/base/alerts.h"
#include "viewer/base/quoted.h"
#include "viewer/doc/doc.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <sstream>
#include <unistd.h>

namespace shell {

namespace {

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

std::string lastOpened; // a drive path; empty if it is not a file of this machine

std::string TextOfPath(RTPathName path, const RTFileSys* fileSys) {
    return path && (!fileSys || fileSys == RTGetDefaultFileSys()) ? reinterpret_cast<const char*>(path) : "";
}

std::string PathOf(UIDoc* document) {
    if (!document) return lastOpened;
    RTFile* file = PDDocGetFile(UIDocGetPDDoc(document));
    if (!file) return "";
    const RTPathPtr path(RTFileAcquirePathName(file), {RTFileGetFileSys(file)});
    return TextOfPath(path.get(), RTFileGetFileSys(file));
}

// Quotes a text as one word of a shell command, which the user copies from a message to a terminal. Some
// texts would change when they are copied, such as bytes that are not UTF-8. Others depend on the shell, such
// as a backslash in quotes. In both cases, the result calls `printf`, which creates the text from character
// codes.
std::string Quoted(const std::string& text) {
    constexpr std::string_view kPlain = "%+,-./:=@_";
    bool plain = true, coding = false;
    std::string quoted = "'", coded = "\"$(printf '";
    for (const char c : text) {
        const bool isPlain = isalnum(uint8_t(c)) || kPlain.find(c) != kPlain.npos;
        char code[5];
        std::snprintf(code, sizeof code, "\\%03o", uint8_t(c));
        plain &= isPlain || uint8_t(c) > 127;
        coding |= uint8_t(c) < ' ' || c == '\x7F' || c == '\\';
        quoted += c == '\'' ? "'\\''" : std::string(1, c);
        coded += isPlain && c != '%' ? std::string(1, c) : code;
    }
    quoted = plain ? text : quoted + "'";
    // The user copies the text from a message, so check with ShownUtf8 that a message shows it unchanged. The
    // message may have an opening double quote before the text. ShownUtf8 can then replace double quotes in
    // the text by apostrophes. To notice this, the check adds such a quote.
    const bool isExact = !coding && platform::ShownUtf8('"' + platform::TextShownAs(quoted)) == '"' + quoted;
    return isExact ? quoted : coded + "')\"";
}

// Returns an unused name for a copy of `original`, in the same folder or, if the user cannot write there, in
// the home folder.
fs::path NameOfCopy(const fs::path& original) {
    fs::path folder = original.parent_path();
    if (const char* home = getenv("HOME"); home && access(folder.c_str(), W_OK) != 0) folder = home;
    std::error_code error;
    for (int number = 1;; number++) {
        const std::string end = number == 1 ? "-copy" : "-copy" + std::to_string(number);
        const fs::path copy = folder / (original.stem().string() + end + ".pdf");
        if (!fs::exists(fs::symlink_status(copy, error))) return copy;
    }
}

// Whether the resources of a page contain a gradient. Searches nested drawings up to `depth` levels. Stops at
// the time `latest`.
bool HasGradient(LumObj resources, int depth, Clock::time_point latest) {
    const RTAtom shading = RTAtomFromString("Shading");
    const auto isOther = [=](LumObj, LumObj pattern) {
        return !LumObjIs(pattern, kLumDict) || LumObjIsNull(LumDictGet(pattern, shading));
    };
    const auto isWithout = [&](LumObj, LumObj drawing) {
        return Clock::now() > latest || !LumObjIs(drawing, kLumStream) ||
               !HasGradient(LumDictGet(LumStreamDict(drawing), atom::Resources), depth - 1, latest);
    };
    if (depth == 0 || !LumObjIs(resources, kLumDict)) return false;
    return !LumForEach(LumDictGet(resources, shading), [](LumObj, LumObj) { return false; }) ||
           !LumForEach(LumDictGet(resources, atom::Pattern), isOther) ||
           !LumForEach(LumDictGet(resources, atom::XObject), isWithout);
}

// The version of PDF in the Ghostscript command that copies a document and removes its transparency. In
// version 1.3, the copy still has the gradients of the document, which the viewer does not show correctly. In
// version 1.2, it has none, but the text of scans and of documents from many office programs can no longer be
// searched. So version 1.2 is used only for documents with gradients.
constexpr std::string_view kLevel = "=1.3 ", kOldestLevel = "=1.2 ";
bool NeedsOldestLevel(UIDoc* document) {
    PDDoc* const doc = document ? UIDocGetPDDoc(document) : nullptr;
    bool has = false;
    const Clock::time_point latest = Clock::now() + std::chrono::seconds(1);
    const RTNoWaiting forThat;
    for (int32_t i = 0; doc && !has && Clock::now() < latest && i < PDDocGetNumPages(doc); i++)
        RTIgnoreErrors([&] {
            const PDPagePtr page(PDDocAcquirePage(doc, i));
            has = HasGradient(PDPageGetLumResources(page.get()), 4, latest);
        });
    return has;
}

} // namespace

std::string WithFileNames(std::string message, UIDoc* document, bool* hasCommand) {
    constexpr std::string_view kName = "NAME.pdf", kGhostscript = "gs -o ", kQpdf = "qpdf ";
    // If a document is printed without being shown, no title bar contains its name. So the message begins
    // with the name.
    const UILFrame* frame = document ? UILFindFrame(FrameOf(document)) : nullptr;
    if (frame && frame->hidden && !message.starts_with(kName)) message.insert(0, std::string(kName) + "\n\n");
    const std::string path = PathOf(document);
    const std::string name = path.substr(path.rfind('\\') + 1);
    if (message.starts_with(kName))
        message.replace(0, kName.size(), name.empty() ? Text(kTextTheDocument) : viewer::Quoted(name));

    char ofTransparency[500];
    UIAlertErrorText(kContentTransparency, ofTransparency, sizeof ofTransparency);
    if (message.ends_with(ofTransparency) && NeedsOldestLevel(document))
        message.replace(message.rfind(kLevel), kLevel.size(), kOldestLevel);
    // The last line of the message can be a command that the user can copy to a terminal. A text from a
    // document is always in quotes, so it cannot be mistaken for such a command.
    const std::string lastLine = message.substr(message.rfind('\n') + 1);
    const bool isForGhostscript = lastLine.starts_with(kGhostscript);
    *hasCommand = isForGhostscript || lastLine.starts_with(kQpdf);
    if (!*hasCommand) return message;
    const std::string hint = "\n\n" + Text(isForGhostscript ? kTextCopyGhostscriptCommand : kTextCopyCommand);
    struct Names {
        std::string original, copy;
    };
    const auto names = std::make_shared<Names>();
    const auto findNames = [=] {
        names->original = platform::HostPath(path).value_or("");
        if (!names->original.empty()) names->copy = NameOfCopy(names->original);
    };
    // The command contains the names OLD.pdf and NEW.pdf for the document and its copy. If the real paths are
    // unknown, these names stay in the command, and the user must replace them.
    if (path.empty() || !platform::AskDrive(path, findNames, platform::Patience::Seconds) ||
        names->original.empty())
        return message + hint;

    std::string copy = names->copy, command;
    if (isForGhostscript) UILReplaceAll(&copy, "%", "%%"); // Ghostscript replaces %d by a number
    std::istringstream words(lastLine);
    for (std::string word; words >> word;) {
        if (word == "OLD.pdf") word = platform::TextShownAs(Quoted(names->original));
        if (word == "NEW.pdf") word = platform::TextShownAs(Quoted(copy));
        command += (command.empty() ? "" : " ") + word;
    }
    std::fprintf(stderr, "%s\n", platform::TerminalText(platform::ShownUtf8(command)).c_str());
    message.replace(message.size() - lastLine.size(), lastLine.size(), command);
    return message + hint;
}

void NoteOpenedFiles() {
    const auto note = [](RTPathName path, const RTFileSys* fileSys, RTWord) {
        lastOpened = TextOfPath(path, fileSys);
    };
    UIExtensionMgrRegisterNotification(kUIDocWillOpenFromFile, gRTExtension,
                                       UIListener<kUIDocWillOpenFromFile>(note), 0);
}

} // namespace shell
