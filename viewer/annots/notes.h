// Text notes on a page.
//
// A closed note is an icon. An open one is a small window with a title bar in the note's color: a
// picture of one while the note is not selected, and a live view, the page view's pop-up, while it is.
// Icon and window keep their size at every zoom. Notes can be moved, opened and closed, but not edited.
#pragma once

#include "viewer/base/types.h"

using PDAnnot = LumObj;

// --- Geometry, in the page view's device space --------------------------------------------

// The rectangle of the window or of the icon; empty when the note has none.
VELX_API void GetNoteRect(UIPageView* pageView, PDAnnot annot, UIRect* rect, RTBool popup);
// Stores the rectangle of the window in the note. Errors are shown to the user.
VELX_API void SetNoteRect(UIPageView* pageView, PDAnnot annot, const UIRect* rect);

// The parts of a window. Outputs may be null.
VELX_API void GetTextAnnotRectangles(const UIRect32* popup, UIRect32* titleBar, UIRect32* titleArea,
                                     UIRect32* closeBox, UIRect32* scrollBar, UIRect32* resizeBox,
                                     UIRect32* textArea);
// Where a title of this size goes: into the middle of the bar when it fits.
VELX_API void GetTitleRectFromBarRect(const UIRect32* bar, int32_t textWidth, int32_t textHeight,
                                      UIRect32* title);
VELX_API RTBool UseWhiteForThisColor(const PDColorSpec* background); // for text on it

// --- The pop-up ---------------------------------------------------------------------------
//
// A page view has at most one, its active text note. It is made when first needed and then kept.

VELX_API void UITextAnnotOpenPopup(UIPageView* pageView, PDAnnot annot);
VELX_API void UITextAnnotLoadContents(UIPageView* pageView, PDAnnot annot);
VELX_API void UIPageViewPlaceNotePopup(UIPageView* pageView,
                                       const UIRect* rect); // on the selected note's page
VELX_API void UITextAnnotHidePopup(UIPageView* pageView);
VELX_API void UITextAnnotRestylePopup(UIPageView* pageView); // gives it the note font of the preferences

// --- The view class "UITextEdit" ----------------------------------------------------------
//
// The viewer's own only shows its text. The shell registers one of that name with a real control.

struct UITextEditCreateData {
    UIDoc* doc;
    RTBool multiLine;
    RTBool readOnly;
};

enum UITextEditValue : int32_t {
    kTextEditText = 0, // the only one that can be read
    kTextEditFontName = 1,
    kTextEditPointSize = 2,
    kTextEditFontStyle = 3,
    kTextEditBackground = 4, // const PDColorSpec*
    kTextEditTextColor = 5,
    kTextEditVScrollBar = 10, // UIView*
    kTextEditLimit = 12,      // the most characters that it accepts
};

namespace viewer {

void RegisterTextEditClass();  // "UITextEdit"
void RegisterNotePopupClass(); // "UITextAnnot"

} // namespace viewer
