// Annotation handlers: each draws the annotations of one subtype and handles the pointer over them.
//
// The application keeps one handler for each subtype. The handler of the subtype "Unknown" serves all
// subtypes that have no handler of their own.
#pragma once

#include "viewer/base/types.h"

using PDAnnot = LumObj;

// A flag of an annotation that hides it, unless its handler ignores this flag.
inline constexpr int32_t kAnnotInvisible = 0x01;

inline constexpr int32_t kAnnotCoversText = 1; // a flag of a handler: selected text does not show through

inline constexpr Fixed kLinkLayer = kFixedOne;
inline constexpr Fixed kDefaultAnnotLayer = 2 * kFixedOne;
inline constexpr Fixed kNoteLayer = 3 * kFixedOne;

// The procedures for the annotations of one subtype. The code that registers the record keeps ownership of
// it.
//
// All procedures except GetType are optional. A procedure may be null, or may be missing at the end of the
// record, because a plug-in can use an older and shorter version of this struct. `size` is the size of that
// version.
//
// Points and rectangles are in the page view's device space. DoClick, AdjustCursor and DoKeyDown return
// whether they have handled the event. InViewBBox returns whether the point is inside the annotation.
struct UIAnnotHandler {
    int32_t size = sizeof(UIAnnotHandler);
    int32_t flags = 0;
    RTBool (*DoClick)(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView, int16_t x, int16_t y,
                      int16_t modifiers, int16_t clicks) = nullptr;
    RTBool (*AdjustCursor)(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView, int16_t x,
                           int16_t y) = nullptr;
    RTBool (*InViewBBox)(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot, int16_t x,
                         int16_t y) = nullptr;
    void (*GetViewBBox)(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot, UIRect* box) = nullptr;
    void (*NotifyAnnotRemovedFromSelection)(UIAnnotHandler* handler, PDAnnot annot,
                                            UIPageView* pageView) = nullptr;
    void (*NotifyAnnotAddedToSelection)(UIAnnotHandler* handler, PDAnnot annot,
                                        UIPageView* pageView) = nullptr;
    void (*Draw)(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView) = nullptr;
    void (*reserved1)() = nullptr;
    RTAtom (*GetType)(UIAnnotHandler* handler) = nullptr;
    void (*NotifyDestroy)(UIAnnotHandler* handler) = nullptr; // frees a built-in record at shutdown
    void (*DoProperties)(UIAnnotHandler* handler, PDAnnot annot, UIDoc* doc) = nullptr;
    RTBool (*DoKeyDown)(UIAnnotHandler* handler, PDAnnot annot, uint16_t key, int16_t modifiers) = nullptr;
    Fixed (*GetLayer)(UIAnnotHandler* handler, PDAnnot annot) = nullptr; // higher layers are on top
    void (*CursorEnter)(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView) = nullptr;
    void (*CursorLeave)(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView) = nullptr;
    void (*reserved2)() = nullptr;
    // Called when the user presses Tab, or Shift+Tab to go backwards, and nothing is selected that handles
    // this key. Selects an annotation and returns true, or returns false if there is none to select.
    RTBool (*TakeFocus)(UIAnnotHandler* handler, UIPageView* pageView, int16_t modifiers) = nullptr;
};

// These functions call the procedure of the same name if `handler` has it.
VELX_API void UIAnnotHandlerNotifyAnnotRemovedFromSelection(UIAnnotHandler* handler, PDAnnot annot,
                                                            UIPageView* pageView);
VELX_API void UIAnnotHandlerNotifyAnnotAddedToSelection(UIAnnotHandler* handler, PDAnnot annot,
                                                        UIPageView* pageView);
VELX_API void UIAnnotHandlerDoProperties(UIAnnotHandler* handler, PDAnnot annot, UIDoc* doc);

// --- The built-in handlers, registered at start-up ----------------------------------------

VELX_API void UIAppRegisterDefaultAnnotHandlers(); // for the subtype "Unknown"
VELX_API void UIAppRegisterLinkAnnotHandler();
VELX_API void UIAppRegisterTextAnnotHandler();

// --- Ready-made procedures for the viewer's own handlers ----------------------------------
//
// Plug-ins can't call these procedures. A handler of a plug-in leaves a procedure null instead, or calls that
// of another handler.

// Selects the annotation after a click, and calls the handler's DoProperties after a double click. Always
// returns true.
VELX_API RTBool DefaultAnnotHandlerDoClick(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView,
                                           int16_t x, int16_t y, int16_t modifiers, int16_t clicks);
VELX_API RTBool DefaultAnnotHandlerAdjustCursor(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView,
                                                int16_t x, int16_t y); // shows the arrow
// DefaultAnnotHandlerGetViewBBox returns the annotation's Rect in device space. DefaultAnnotHandlerInViewBBox
// returns whether the point (x, y) is in that rectangle.
VELX_API RTBool DefaultAnnotHandlerInViewBBox(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot,
                                              int16_t x, int16_t y);
VELX_API void DefaultAnnotHandlerGetViewBBox(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot,
                                             UIRect* box);
// These notification procedures cause the annotation to be drawn again.
VELX_API void DefaultAnnotHandlerNotifyAnnotRemovedFromSelection(UIAnnotHandler* handler, PDAnnot annot,
                                                                 UIPageView* pageView);
VELX_API void DefaultAnnotHandlerNotifyAnnotAddedToSelection(UIAnnotHandler* handler, PDAnnot annot,
                                                             UIPageView* pageView);
// DefaultAnnotHandlerDraw and DefaultAnnotHandlerDoProperties do nothing.
VELX_API void DefaultAnnotHandlerDraw(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView);
VELX_API void DefaultAnnotHandlerDoProperties(UIAnnotHandler* handler, PDAnnot annot, UIDoc* doc);
VELX_API RTAtom DefaultAnnotHandlerGetType(UIAnnotHandler* handler);     // the atom "null"
VELX_API void DefaultAnnotHandlerNotifyDestroy(UIAnnotHandler* handler); // frees a record from RTmalloc

// --- The procedures of the handler "Unknown" ----------------------------------------------
//
// This handler shows the appearance that an annotation has in the file, or a question mark if there is none.
// It does not show invisible annotations, annotations of the subtype "Popup", or marks on words (such as
// "Highlight") without an appearance.

VELX_API RTBool MissingAnnotHandlerDoClick(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView,
                                           int16_t x, int16_t y, int16_t modifiers, int16_t clicks);
VELX_API RTBool MissingAnnotHandlerAdjustCursor(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView,
                                                int16_t x, int16_t y);
VELX_API void MissingAnnotHandlerGetViewBBox(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot annot,
                                             UIRect* box);
VELX_API void MissingAnnotHandlerNotifyAnnotRemovedFromSelection(UIAnnotHandler* handler, PDAnnot annot,
                                                                 UIPageView* pageView);
VELX_API void MissingAnnotHandlerNotifyAnnotAddedToSelection(UIAnnotHandler* handler, PDAnnot annot,
                                                             UIPageView* pageView);
VELX_API void MissingAnnotHandlerDraw(UIAnnotHandler* handler, PDAnnot annot, UIPageView* pageView);
VELX_API void MissingAnnotHandlerDoProperties(UIAnnotHandler* handler, PDAnnot annot, UIDoc* doc);
VELX_API RTAtom MissingAnnotHandlerGetType(UIAnnotHandler* handler);
VELX_API void MissingAnnotHandlerNotifyDestroy(UIAnnotHandler* handler);
