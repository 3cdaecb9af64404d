// The numbers of the viewer's icons, for UISysGetStandardIcon.
//
// The numbers in this list are fixed, because plug-ins know them. A new icon needs no entry here, because
// UISysGetStandardIcon also accepts the number of its bitmap in the language library.
#pragma once

#include <cstdint>

namespace viewer {

enum StandardIcon : int32_t {
    // Icons of tools, for menus.
    kIconHandItem = 0,
    kIconZoomInItem = 1,
    kIconZoomOutItem = 2,
    kIconSelectTextItem = 3,
    kIconSelectGraphicsItem = 4,

    // Icons of toolbar buttons.
    kIconGoBack = 8,
    kIconGoForward = 9,
    kIconPageOnly = 10,
    kIconBookmarks = 11,
    kIconThumbnails = 12,
    kIconFirstPage = 13,
    kIconPreviousPage = 14,
    kIconNextPage = 15,
    kIconLastPage = 16,
    kIconActualSize = 17,
    kIconFitPage = 18,
    kIconFitWidth = 19,
    kIconFind = 20,
    kIconHand = 21,
    kIconZoomIn = 22,
    kIconZoomOut = 23,
    kIconSelectText = 24,
    kIconProduct = 44,
    kIconPrint = 52,
    kIconFindAgain = 58,
    kIconCopy = 59,
    kIconUnknownButton = 60,

    // Icons in the status row.
    kIconPageNumber = 28,
    kIconPageNumberSmall = 40,
    kIconZoom = 29,
    kIconZoomSmall = 41,
    kIconSinglePage = 56,
    kIconSinglePageSmall = 46,
    kIconOneColumn = 38,
    kIconOneColumnSmall = 45,
    kIconTwoColumns = 57,
    kIconTwoColumnsSmall = 47,
    kIconOtherLayout = 30,
    kIconOtherLayoutSmall = 42,
    kIconSplitter = 39,
    kIconSplitterSmall = 43,

    // Icons for the arrows of scroll bars.
    kIconArrowRight = 34,
    kIconArrowLeft = 35,
    kIconArrowUp = 36,
    kIconArrowDown = 37,

    // The number of standard icons. Those that are missing in this list are used only by plug-ins.
    kNumStandardIcons = 61,
};

} // namespace viewer
