// Text notes on a page.
//
// A closed note is an icon. An open one is a small window: a live view (the page view's pop-up) while the
// note is selected, and otherwise only a picture. Icon and window keep their size at every zoom. Notes can be
// moved, opened and closed, but not edited.
#pragma once

#include "viewer/base/types.h"

using PDAnnot = LumObj;

// --- Geometry, in the page view's device space --------------------------------------------

// Returns the rectangle of the note's window if `popup` is true, and that of its icon otherwise. If the
// note's entry Rect can't be read, the result is empty.
VELX_API void GetNoteRect(UIPageView* pageView, PDAnnot annot, UIRect* rect, RTBool popup);
// Stores `rect` in the note as the rectangle of its window. Errors are shown to the user.
VELX_API void SetNoteRect(UIPageView* pageView, PDAnnot annot, const UIRect* rect);

// Returns the rectangles of the parts of a note's window. Any output parameter may be null.
VELX_API void GetTextAnnotRectangles(const UIRect32* popup, UIRect32* titleBar, UIRect32* titleArea,
                                     UIRect32* closeBox, UIRect32* scrollBar, UIRect32* resizeBox,
                                     UIRect32* textArea);
// Returns the rectangle for a title of this size. If the title fits, it is in the middle of the title bar.
VELX_API void GetTitleRectFromBarRect(const UIRect32* bar, int32_t textWidth, int32_t textHeight,
                                      UIRect32* title);
// Whether text on `background` must be white, because black would be hard to read.
VELX_API RTBool UseWhiteForThisColor(const PDColorSpec* background);

// --- The pop-up ---------------------------------------------------------------------------
//
// A page view has at most one pop-up, which is its active text note. The pop-up is created when it is first
// needed, and then kept.

VELX_API void UITextAnnotOpenPopup(UIPageView* pageView, PDAnnot annot);
VELX_API void UITextAnnotLoadContents(UIPageView* pageView, PDAnnot annot);
// Moves the pop-up of the selected note to `rect`, in the device space of the note's page.
VELX_API void UIPageViewPlaceNotePopup(UIPageView* pageView, const UIRect* rect);
VELX_API void UITextAnnotHidePopup(UIPageView* pageView);
VELX_API void UITextAnnotRestylePopup(UIPageView* pageView); // sets the note font of the preferences

// --- The view class "UITextEdit" ----------------------------------------------------------
//
// The class that the viewer itself registers only shows text. The shell can register a class of the same name
// that uses a real control.

struct UITextEditCreateData {
    UIDoc* doc;
    RTBool multiLine;
    RTBool readOnly;
};

enum UITextEditValue : int32_t {
    kTextEditText = 0, // the only value that can be read
    kTextEditFontName = 1,
    kTextEditPointSize = 2,
    kTextEditFontStyle = 3,
    kTextEditBackground = 4, // const PDColorSpec*
    kTextEditTextColor = 5,
    kTextEditVScrollBar = 10, // UIView*
    kTextEditLimit = 12,      // one less than the greatest length in bytes
};

namespace viewer {

void RegisterTextEditClass();  // the class "UITextEdit"
void RegisterNotePopupClass(); // the class "UITextAnnot"

} // namespace viewer
