// Message boxes, which the shell shows through the alert server, and the messages for error codes. Every
// alert of the viewer except UIAlertCouldNotOpenFile goes through UIAlert, which a plug-in can replace.
#pragma once

#include "viewer/base/types.h"

enum UIAlertIcon : int32_t { kAlertNoIcon, kAlertStop, kAlertCaution, kAlertNote };

struct UIAlertServer {
    int32_t (*couldNotOpenFile)(RTWord a, RTWord b, LumObj fileSpec);
    // Shows a message box in the window of `doc`, which may be null. Returns the number of the chosen button,
    // like UIAlert.
    int32_t (*alert)(UIDoc* doc, int32_t icon, const char* message, const char* button1, const char* button2,
                     const char* button3, RTBool beep);
};
VELX_API void UIAlertRegisterServer(const UIAlertServer* server); // only the pointer is kept

// Shows a message box and returns the number of the chosen button, counted from 1, or 0 if nothing was shown.
// A button whose text is null is left out.
VELX_API int32_t UIAlert(int32_t icon, const char* message, const char* button1, const char* button2,
                         const char* button3, RTBool beep);
VELX_API int32_t DEFAULTUIAlert(int32_t icon, const char* message, const char* button1, const char* button2,
                                const char* button3, RTBool beep);

VELX_API void UIAlertNote(const char* message);
VELX_API RTBool UIAlertConfirm(const char* message); // true for OK

// These functions take the numbers of texts in the language library instead of the texts.
VELX_API void UIAlertNoteCode(viewer::TextId message);
VELX_API RTBool UIAlertConfirmCode(viewer::TextId message);
VELX_API RTBool UIAlertConfirmCode2(viewer::TextId message, viewer::TextId button1,
                                    viewer::TextId button2); // true for `button1`

// Shows the text `format`, in which %s is replaced by the name of the atom `name`.
VELX_API void UIAlertMissing(viewer::TextId format, RTAtom name);
VELX_API int32_t UIAlertCouldNotOpenFile(LumObj fileSpec, RTWord a, RTWord b);

// Always returns 2 ("do not save") and shows nothing, because the viewer never has anything to save.
VELX_API int32_t UIAlertConfirmSave(RTWord, RTWord);

// --- Errors -----------------------------------------------------------------------

// What the viewer was doing when an error occurred. This selects the sentence that introduces the message.
enum UIAlertContext : uint8_t {
    kAlertContextOpening = 1,
    kAlertContextPlain = 3, // no introducing sentence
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
    kAlertContextNone = 18, // no introducing sentence
    kAlertContextFirstView = 19,
    kAlertContextPrintingPart = 20, // some pages were printed incompletely, or are blank
};

// These functions show the message for an error, unless its severity is kSeveritySilent.
VELX_API void UIAlertError(uint8_t context, RTErrorCode error);
VELX_API void UIAlertNoteCodeAndString(RTErrorCode error, const char* text); // `text` replaces %s

// Writes the message for `error` to `buffer`. Returns true if the message contains only an error number, as
// for most faults in the structure of a file.
VELX_API RTBool UIAlertErrorText(RTErrorCode error, char* buffer, int32_t size);

namespace viewer {

// While an object of this class exists, message boxes belong to the window of its document.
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
