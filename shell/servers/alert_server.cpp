// Shows the viewer's alerts as message boxes of the platform.
#include "docmodel/navigation/file_spec.h"
#include "docmodel/text/text_utf8.h"
#include "platform/control/files/shown_names.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/file_in_message.h"
#include "shell/servers/servers.h"
#include "shell/utilities.h"
#include "viewer/app/app.h"
#include "viewer/base/guards.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/view/window.h"

#include <algorithm>
#include <array>

namespace shell {

namespace {

constexpr uint32_t kStandardBoxId = 222, kCustomBoxId = 300;
constexpr size_t kButtons = 3;

using Labels = std::array<const char*, kButtons>; // null if there is no such button
using Answers = std::array<uint32_t, kButtons>;

constexpr struct {
    std::array<viewer::TextId, kButtons> texts; // kNoText if there is no such button
    uint32_t style;
    Answers answers;
} kStandardBoxes[] = {
    {{viewer::kTextOK}, MB_ERROR | MB_OK, {MBID_OK}},
    {{viewer::kTextYes, viewer::kTextNo}, MB_QUERY | MB_YESNO, {MBID_YES, MBID_NO}},
    {{viewer::kTextNo, viewer::kTextYes}, MB_QUERY | MB_YESNO | MB_DEFBUTTON2, {MBID_NO, MBID_YES}},
    {{viewer::kTextOK, viewer::kTextCancel}, MB_QUERY | MB_OKCANCEL, {MBID_OK, MBID_CANCEL}},
    {{viewer::kTextYes, viewer::kTextNo, viewer::kTextCancel},
     MB_QUERY | MB_YESNOCANCEL,
     {MBID_YES, MBID_NO, MBID_CANCEL}},
};

// Returns the number of the button that gives this answer, counted from 1, or 0 if there is no such button.
int32_t ButtonNumber(const Answers& answers, uint32_t answer) {
    const auto found = std::ranges::find(answers, answer);
    return answer && found != answers.end() ? int32_t(found - answers.begin()) + 1 : 0;
}

// Shows an alert whose buttons match no standard message box. If `icon` is not one of the usual icons, it is
// the number of a pointer in the program's resources.
int32_t CustomAlert(HWND owner, int32_t icon, const char* message, const Labels& labels) {
    constexpr uint32_t kIcons[] = {0, MB_ERROR, MB_WARNING, MB_QUERY};
    constexpr Answers kAnswers = {MBID_YES, MBID_CANCEL, MBID_IGNORE}; // Esc gives the second
    const bool usual = icon >= 0 && icon < int32_t(std::size(kIcons));
    MB2INFO info = {.icon = usual ? 0 : WinLoadPointer(platform::ProgramModule(), icon),
                    .style = MB_MOVEABLE | (usual ? kIcons[icon] : MB_CUSTOMICON)};
    for (size_t i = 0; i < kButtons; i++) {
        if (!labels[i]) continue;
        MB2D& button = info.button[info.buttons++];
        viewer::CopyText(WithMnemonic(labels[i]), button.text, sizeof button.text);
        button.id = kAnswers[i];
    }
    if (info.buttons > 1) info.button[1].style = BS_DEFAULT;

    const viewer::ModalScope modal;
    const uint32_t answer = WinMessageBox2(HWND_DESKTOP, owner, message, Text(kTextApplicationTitle).c_str(),
                                           kCustomBoxId, &info);
    if (info.icon) WinDestroyPointer(info.icon);
    return ButtonNumber(kAnswers, answer);
}

int32_t Alert(UIDoc* document, int32_t icon, const char* words, const char* button1, const char* button2,
              const char* button3, RTBool) {
    // The document may have been closed during an earlier alert.
    if (!viewer::IsOpenDoc(document)) document = nullptr;
    UIPageView* pageView = document ? UIDocGetPageView(document) : nullptr;
    const HWND owner = pageView ? WindowOf(UIPageViewGetUIView(pageView)) : WinQueryActiveWindow();
    // An alert appears over the document that it is about, unless the document's window is minimized. But if
    // a dialog is open, the document stays where it is. Otherwise the dialog would come to the front as well,
    // and cover the alert.
    UIWindow* frame = document ? UIDocGetUIWindow(document) : nullptr;
    if (frame && frame != UILCurrentFrame() && WinIsWindowVisible(owner) && !SomeFrameWaits())
        UIWindowBringToFront(frame);
    bool hasCommand = false;
    const std::string message = WithFileNames(words, document, &hasCommand);
    const uint32_t copying = hasCommand ? uint32_t(MB_COMMAND) : 0;
    const Labels labels = {button1, button2, button3};
    auto reads = [](const char* label, viewer::TextId text) {
        return label ? text && viewer::Text(text) == label : !text;
    };
    for (const auto& box : kStandardBoxes)
        if (std::ranges::equal(labels, box.texts, reads))
            return ButtonNumber(box.answers, WvAlert(message.c_str(), owner, box.style | copying));
    return CustomAlert(owner, icon, message.c_str(), labels);
}

int32_t CouldNotOpenFile(RTWord, RTWord, LumObj spec) {
    if (!PDFileSpecIsValid(spec))
        return int32_t(
            WvAlert(viewer::Format(Text(kTextCannotStart), {""}).c_str(), 0, MB_QUERY | MB_YESNOCANCEL));
    char buffer[512];
    const int32_t length = PDFileSpecGetDIPath(spec, buffer, sizeof buffer);
    const std::string path(buffer, std::min(size_t(length), sizeof buffer - 1)), utf8 = PDUnicodeToUtf8(path);
    std::string message = Text(kTextCannotOpen);
    UILReplaceAll(&message, "%s", viewer::Quoted(utf8 == path ? path : platform::TextShownAs(utf8)).c_str());
    return length > 0 ? int32_t(WvAlert(message.c_str(), 0, MB_WARNING | MB_OK)) : 0;
}

constexpr UIAlertServer kServer = {.couldNotOpenFile = CouldNotOpenFile, .alert = Alert};

} // namespace

void RegisterAlertServer() { UIAlertRegisterServer(&kServer); }

} // namespace shell

uint32_t WvAlert(const char* text, HWND owner, uint32_t style) {
    const viewer::ModalScope modal;
    const uint32_t answer = WinMessageBox(HWND_DESKTOP, WinIsWindow(owner) ? owner : WinQueryActiveWindow(),
                                          text, shell::Text(shell::kTextApplicationTitle).c_str(),
                                          shell::kStandardBoxId, style | MB_MOVEABLE);
    if (answer == MBID_ERROR)
        std::printf("WvAlert: WinMessageBox  (%s) return code %d  LastErr %x \n", text, answer,
                    WinGetLastError());
    return answer;
}
