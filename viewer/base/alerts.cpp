// Alerts with the usual buttons, and how an error code becomes a message.
#include "viewer/base/alerts.h"

#include "support/atom.h"
#include "viewer/base/calls.h"
#include "viewer/base/quoted.h"
#include "viewer/base/replaceable.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"

#include <utility>

using namespace viewer;

namespace {

constexpr RTErrorCode kErrorGeneral = 0x40000001;
constexpr int32_t kMessageSize = 256;

const UIAlertServer* server;
UIDoc* alertDoc;

// Returns the number that is shown to the user for a fault in the structure of a PDF file, or 0 for an error
// with a message of its own.
int ErrorNumber(RTErrorCode error) {
    constexpr int kAreaObjects = 1, kAreaSyntax = 2;
    const int number = error & 0xFFFF;
    if (RTErrorArea(error) == kAreaObjects && number > 7) return number;
    if (RTErrorArea(error) == kAreaSyntax && number > 1) return number + 100;
    return 0;
}

std::string OwnText(RTErrorCode error) {
    char text[kMessageSize] = "";
    RTGetErrorString(error, text, sizeof text);
    return text;
}

std::string ErrorText(RTErrorCode error) {
    if (int number = ErrorNumber(error)) return Format(Text(kTextErrorNumber), {number});
    const std::string text = OwnText(error);
    return text.empty() ? OwnText(kErrorGeneral) : text;
}

// Shows `message`. If the message has only an error number, and the Option key is held when the user closes
// the box, a second box shows the text of the error.
void ShowError(RTErrorCode error, const std::string& message) {
    UIAlertNote(message.c_str());
    if (ErrorNumber(error) && UISysOptionKeyIsDown()) UIAlertNote(OwnText(error).c_str());
}

bool Confirm(const char* message, TextId button1, TextId button2, bool beep) {
    return UIAlert(kAlertCaution, message, Text(button1).c_str(), Text(button2).c_str(), nullptr, beep) == 1;
}

} // namespace

AlertDocument::AlertDocument(UIDoc* doc) : outer_(std::exchange(alertDoc, doc)) {}
AlertDocument::~AlertDocument() { alertDoc = outer_; }

void UIAlertRegisterServer(const UIAlertServer* table) { server = table; }

int32_t UIAlert(int32_t icon, const char* message, const char* button1, const char* button2,
                const char* button3, RTBool beep) {
    return Current(kEntryAlert, DEFAULTUIAlert)(icon, message, button1, button2, button3, beep);
}

int32_t DEFAULTUIAlert(int32_t icon, const char* message, const char* button1, const char* button2,
                       const char* button3, RTBool beep) {
    return CallSlot(server, &UIAlertServer::alert, alertDoc, icon, message, button1, button2, button3, beep);
}

void UIAlertNote(const char* message) {
    UIAlert(kAlertNote, message, Text(kTextOK).c_str(), nullptr, nullptr, false);
}

RTBool UIAlertConfirm(const char* message) { return Confirm(message, kTextOK, kTextCancel, false); }
void UIAlertNoteCode(TextId message) { UIAlertNote(Text(message).c_str()); }
RTBool UIAlertConfirmCode(TextId message) { return UIAlertConfirm(Text(message).c_str()); }

RTBool UIAlertConfirmCode2(TextId message, TextId button1, TextId button2) {
    return Confirm(Text(message).c_str(), button1, button2, true);
}

void UIAlertMissing(TextId format, RTAtom name) {
    UIAlertNote(Format(Text(format), {Quoted(RTAtomGetString(name))}).c_str());
}

int32_t UIAlertCouldNotOpenFile(LumObj fileSpec, RTWord a, RTWord b) {
    return CallSlot(server, &UIAlertServer::couldNotOpenFile, a, b, fileSpec);
}

int32_t UIAlertConfirmSave(RTWord, RTWord) { return 2; }

void UIAlertError(uint8_t context, RTErrorCode error) {
    if (RTErrorSeverity(error) == kSeveritySilent) return;
    char sentence[kMessageSize] = "";
    if (context != kAlertContextPlain && context != kAlertContextNone)
        UISysGetContext(context, sentence, sizeof sentence);
    // Some error texts have a placeholder for the name of the object at fault. That name is not known here,
    // so the placeholder is removed.
    constexpr std::string_view kPlaceForName = " %s";
    std::string text = ErrorText(error);
    if (const size_t place = text.find(kPlaceForName); place != text.npos)
        text.erase(place, kPlaceForName.size());
    ShowError(error, (sentence + text).substr(0, kMessageSize - 1));
}

void UIAlertNoteCodeAndString(RTErrorCode error, const char* text) {
    if (!text || !*text) return UIAlertError(kAlertContextNone, error);
    if (RTErrorSeverity(error) != kSeveritySilent) ShowError(error, Format(ErrorText(error), {Quoted(text)}));
}

RTBool UIAlertErrorText(RTErrorCode error, char* buffer, int32_t size) {
    CopyText(ErrorText(error), buffer, size);
    return ErrorNumber(error) != 0;
}
