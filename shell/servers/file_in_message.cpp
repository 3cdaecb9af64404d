#include "shell/servers/file_in_message.h"

#include "docmodel/docmodel_api.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/terminal_text.h"
#include "shell/dialogs/dialog.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/utilities.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/base/quoted.h"
#include "viewer/doc/doc.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace shell {

namespace {

namespace fs = std::filesystem;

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

// As one word of a shell's command.
std::string Quoted(const std::string& text) {
    constexpr std::string_view kPlain = "%+,-./:=@_";
    bool plain = true, control = false;
    for (const char c : text) {
        plain &= isalnum(uint8_t(c)) || uint8_t(c) > 127 || kPlain.find(c) != kPlain.npos;
        control |= uint8_t(c) < ' ';
    }
    if (plain) return text;
    std::string quoted = control ? "$'" : "'";
    for (const char c : text) {
        char code[5];
        std::snprintf(code, sizeof code, "\\%03o", uint8_t(c));
        if (control && (uint8_t(c) < ' ' || c == '\'' || c == '\\'))
            quoted += code;
        else
            quoted += c == '\'' ? "'\\''" : std::string(1, c);
    }
    return quoted + "'";
}

// In the home folder if nothing can be written beside the original.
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

} // namespace

std::string WithFileNames(std::string message, UIDoc* document) {
    constexpr std::string_view kName = "NAME.pdf", kOld = "OLD.pdf", kNew = "NEW.pdf",
                               kGhostscript = "gs -o ";
    // A document that is only printed has no title bar with its name.
    const UILFrame* frame = document ? UILFindFrame(FrameOf(document)) : nullptr;
    if (frame && frame->hidden && message.find(kName) == message.npos)
        message.insert(0, std::string(kName) + "\n\n");
    const std::string path = PathOf(document);
    const std::string name = path.substr(path.rfind('\\') + 1);
    UILReplaceAll(&message, kName, name.empty() ? Text(kTextTheDocument) : viewer::Quoted(name));
    const std::optional<std::string> original = path.empty() ? std::nullopt : platform::HostPath(path);
    if (!original || message.find(kNew) == message.npos) return message;

    std::string copy = NameOfCopy(*original);
    if (message.find(kGhostscript) != message.npos) UILReplaceAll(&copy, "%", "%%"); // for it a page's number
    UILReplaceAll(&message, kNew, platform::TextShownAs(Quoted(copy)));
    UILReplaceAll(&message, kOld, platform::TextShownAs(Quoted(*original)));
    std::fprintf(stderr, "%s\n", platform::TerminalText(platform::ShownUtf8(message)).c_str());
    return message + "\n\n" + Text(kTextCopyMessage);
}

void NoteOpenedFiles() {
    const auto note = [](RTPathName path, const RTFileSys* fileSys, RTWord) {
        lastOpened = TextOfPath(path, fileSys);
    };
    UIExtensionMgrRegisterNotification(kUIDocWillOpenFromFile, gRTExtension,
                                       UIListener<kUIDocWillOpenFromFile>(note), 0);
}

} // namespace shell
