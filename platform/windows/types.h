// The types that all window functions share: handles, coordinates and message parameters.
//
// Coordinates are in units (logical pixels), counted from the lower left corner of a window. On a screen with
// a high resolution, a unit covers more than one device pixel. A rectangle does not include its right and top
// edge.
//
// A handle is a number; 0 stands for no object. The number of a destroyed object is not used again soon, so a
// stale handle is rejected.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <type_traits>

using HWND = uint32_t;     // a window
using HPS = uint32_t;      // a presentation space: where and how to draw
using HDC = uint32_t;      // a device that a presentation space draws on
using HRGN = uint32_t;     // a region: a set of pixels made of rectangles
using HBITMAP = uint32_t;  // a picture to draw from or into
using HPOINTER = uint32_t; // a pointer or an icon
using HMF = uint32_t;      // a metafile: recorded pictures
using HMQ = uint32_t;      // the message queue of a thread
using HAB = uint32_t;      // a thread that has called WinInitialize

inline constexpr HWND HWND_DESKTOP = 1; // the screen; all visible windows are inside it
inline constexpr HWND HWND_OBJECT = 2;  // contains windows that only handle messages and are never shown
inline constexpr HWND HWND_TOP = 3;     // over all siblings
inline constexpr HWND HWND_BOTTOM = 4;  // under all siblings

// Combines flags of two different enumerations, as in WS_VISIBLE | ES_MARGIN.
template <class A, class B>
requires(std::is_enum_v<A>&& std::is_enum_v<B> && !std::is_same_v<A, B> &&
         std::is_convertible_v<A, uint32_t> && std::is_convertible_v<B, uint32_t>) constexpr uint32_t
operator|(A a, B b) {
    return uint32_t(a) | uint32_t(b);
}

struct POINTL {
    int32_t x, y;
    friend bool operator==(const POINTL&, const POINTL&) = default;
};

struct RECTL {
    int32_t xLeft, yBottom, xRight, yTop;
    friend bool operator==(const RECTL&, const RECTL&) = default;
};

inline void WinOffsetRect(RECTL* rect, int32_t dx, int32_t dy) {
    rect->xLeft += dx, rect->xRight += dx;
    rect->yBottom += dy, rect->yTop += dy;
}
inline void WinInflateRect(RECTL* rect, int32_t dx, int32_t dy) {
    rect->xLeft -= dx, rect->xRight += dx;
    rect->yBottom -= dy, rect->yTop += dy;
}
inline bool WinPtInRect(const RECTL* rect, const POINTL* at) {
    return at->x >= rect->xLeft && at->x < rect->xRight && at->y >= rect->yBottom && at->y < rect->yTop;
}

// The types of a message's parameters and of its result. Each holds a number, two 16-bit halves, or an
// address.
using MPARAM = intptr_t;
using MRESULT = intptr_t;

constexpr uint16_t LowWord(MPARAM word) { return uint16_t(word); }
constexpr uint16_t HighWord(MPARAM word) { return uint16_t(word >> 16); }
constexpr MPARAM Words(int32_t low, int32_t high) {
    return MPARAM(uint32_t(uint16_t(low)) | uint32_t(uint16_t(high)) << 16);
}
// Returns the pointer's position in the window, from the first parameter of a mouse message.
constexpr POINTL PointOf(MPARAM word) { return {int16_t(LowWord(word)), int16_t(HighWord(word))}; }
template <class T> MPARAM WordOf(T* address) { return reinterpret_cast<MPARAM>(address); }
template <class T> T* AddressOf(MPARAM word) { return reinterpret_cast<T*>(word); }
