// Code shared by the picture of an open note and its live pop-up.
// Internal to viewer/annots.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "viewer/annots/notes.h"
#include "viewer/base/alerts.h"

namespace viewer {

// The smallest and largest sizes of a note's window, in pixels.
inline constexpr int32_t kNoteMinSize = 72;
inline constexpr int32_t kNoteMaxWidth = 432;
inline constexpr int32_t kNoteMaxHeight = 288;

struct NoteParts {
    explicit NoteParts(const UIRect32& window) {
        GetTextAnnotRectangles(&window, &titleBar, &titleArea, &closeBox, &scrollBar, &resizeBox, &textArea);
    }
    UIRect32 titleBar, titleArea, closeBox, scrollBar, resizeBox, textArea;
};

UIRect NoteRect(UIPageView* pageView, PDAnnot note, bool open);
PDColorSpec NoteColor(PDAnnot note); // black if it can't be read

// The class of the view that shows the window of an open note, and the tags of its values (see
// UIViewSetValue). The values for the text are passed on to the editor inside the view.
inline constexpr char kNotePopupClass[] = "UITextAnnot";
enum NotePopupValue : int32_t {
    kPopupPageView,
    kPopupAnnot, // const PDAnnot*, copied
    kPopupText,
    kPopupFontName,
    kPopupPointSize,
    kPopupFontStyle,
    kPopupEditor, // can only be read
    kPopupEncoding,
};

} // namespace viewer
