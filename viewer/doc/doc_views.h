// The view classes that put a document into a window:
//
//     UIExternalView           only inside another program's window
//         UIToolBarView
//         UIDocView
//             UISplitterView
//                 UIOverView       the side pane
//                     UIScrollView, around a UIBookmarkView or a UIThumbView
//                 UIScrollView, around the UIPageView
//
// and "UIEmbeddedView", a single page as part of another program's page. The creation data of the classes in
// this file is the document.
#pragma once

#include "viewer/base/types.h"

struct UIViewHandler;

namespace viewer {

extern const UIViewHandler docViewClass;
extern const UIViewHandler externalViewClass;
extern const UIViewHandler embeddedViewClass;
extern const UIViewHandler overViewClass;

// The tags of two values that all views in a document's window receive. kDocViewDoc is the UIDoc, or null if
// the window has none at the moment. kDocViewMode is the UIDocMainViewMode.
inline constexpr int32_t kDocViewDoc = 1000, kDocViewMode = 1001;
// The tags (see UIViewSetValue) for an extra toolbar button in a "UIExternalView": the procedure that the
// button calls, and its client data.
inline constexpr int32_t kExternalViewButtonProc = 0, kExternalViewButtonData = 1;
// The tag (see UIViewSetValue) that chooses the pane in a "UIOverView". The value is the class name of the
// pane, such as "UIThumbView".
inline constexpr int32_t kOverViewPaneClass = 1;

} // namespace viewer
