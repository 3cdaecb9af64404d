// Message boxes, which the shell shows through the alert server, and the messages for error codes.
// Every alert of the viewer goes through UIAlert, which a plug-in can replace.
#pragma once

#include "viewer/base/texts.h"
#include "viewer/base/types.h"

enum UIAlertIcon : int32_t { kAlertNoIcon, kAlertStop, kAlertCaution, kAlertNote };

struct UIAlertServer {
    int32_t (*couldNotOpenFile)(RTWord a, RTWord b, LumObj fileSpec);
    // The document is the one to whose window the box belongs, or null.
    int32_t (*alert)(UIDoc* doc, int32_t icon, const char* message, const char* button1, const char* button2,
                     const char* button3, RTBool beep);
};
VELX_API void UIAlertRegisterServer(const UIAlertServer* server); // kept by pointer

// Returns the number of the chosen button, from 1; 0 when nothing was shown. A null text means that
// there is no such button.
VELX_API int32_t UIAlert(int32_t icon, const char* message, const char* button1, const char* button2,
                         const char* button3, RTBool beep);
VELX_API int32_t DEFAULTUIAlert(int32_t icon, const char* message, const char* button1, const char* button2,
                                const char* button3, RTBool beep);

VELX_API void UIAlertNote(const char* message);
VELX_API RTBool UIAlertConfirm(const char* message); // true for OK

// The same with numbers of texts.
VELX_API void UIAlertNoteCode(viewer::TextId message);
VELX_API RTBool UIAlertConfirmCode(viewer::TextId message);
VELX_API RTBool UIAlertConfirmCode2(viewer::TextId message, viewer::TextId button1,
                                    viewer::TextId button2); // true for the first

// The text of the format gets the name of the atom.
VELX_API void UIAlertMissing(viewer::TextId format, RTAtom name);
VELX_API int32_t UIAlertCouldNotOpenFile(LumObj fileSpec, RTWord a, RTWord b);

// The viewer saves nothing, so this shows nothing and returns 2, for "do not save".
VELX_API int32_t UIAlertConfirmSave(RTWord, RTWord);

// --- Errors -----------------------------------------------------------------------

// The context selects a sentence that says what was being done.
enum UIAlertContext : uint8_t {
    kAlertContextOpening = 1,
    kAlertContextPlain = 3, // has no sentence
    kAlertContextDrawing = 4,
    kAlertContextAnnot = 5,
    kAlertContextNote = 6,
    kAlertContextAnnotUse = 7,
    kAlertContextBookmarks = 10,
    kAlertContextArticle = 11,
    kAlertContextLaunch = 13,
    kAlertContextAction = 14,
    kAlertContextPrinting = 15,
    kAlertContextCopying = 16,
    kAlertContextThumbnails = 17,
    kAlertContextNone = 18, // has none either
    kAlertContextFirstView = 19,
};

// Both show nothing for errors of silent severity.
VELX_API void UIAlertError(uint8_t context, RTErrorCode error);
VELX_API void UIAlertNoteCodeAndString(RTErrorCode error, const char* text); // the error's text is a format

// Returns true when the text only gives a number, as it does for most faults in a file's structure.
VELX_API RTBool UIAlertErrorText(RTErrorCode error, char* buffer, int32_t size);

namespace viewer {

// While it exists, alerts belong to the window of this document.
class AlertDocument {
public:
    explicit AlertDocument(UIDoc* doc);
    ~AlertDocument();
    AlertDocument(const AlertDocument&) = delete;
    AlertDocument& operator=(const AlertDocument&) = delete;

private:
    UIDoc* outer_;
};

} // namespace viewer
