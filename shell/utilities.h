// Small things that the dialogs, printing and the clipboard share: message boxes, colors and
// zooms as texts, short paths, and bitmaps.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "shell/language.h"
#include "viewer/base/types.h"

#include <string>
#include <string_view>

// --- Alerts ------------------------------------------------------------------------------

// A message box with the application's title. Without an owner it belongs to the active
// window. The style has MB_ flags; the result is an MBID_ number.
VELX_API uint32_t WvAlert(const char* text, HWND owner, uint32_t style);

// Says that the field named by the text `field` needs a number within limits. The text
// `limits` is a format with one %s for each; a negative limit is the negated number of a text.
VELX_API void UILRangeAlert(shell::TextId field, shell::TextId limits, int32_t first, int32_t second,
                            HWND owner);

// --- Colors ------------------------------------------------------------------------------

VELX_API uint32_t UILColorToRGB(const PDColorSpec* color); // of gray or RGB: 0xRRGGBB
// The eight corners of the color cube have names; all other colors share one.
VELX_API void UILColorName(const PDColorSpec* color, char* buffer, int32_t size);
VELX_API void UILColorFromName(const char* name, PDColorSpec* color); // unchanged for other texts
VELX_API RTBool UILChooseColor(HWND owner, uint32_t* rgb);            // false: canceled
// Reads PP_FOREGROUNDCOLOR or PP_BACKGROUNDCOLOR of a window; `rgb` stays if it has none.
VELX_API void UILQueryColorParam(HWND window, uint32_t parameter, uint32_t* rgb);

// --- Dialog items --------------------------------------------------------------------------

VELX_API void UILSetItemString(HWND dialog, uint32_t item, shell::TextId text);
VELX_API void UILFillZoomList(HWND dialog, uint32_t item); // each row's handle is its percentage
VELX_API void UILZoomText(UIZoomType type, Fixed zoom, char* buffer, int32_t size);
VELX_API void UILZoomFromText(const char* text, UIZoomType* type, Fixed* zoom);

// Shortens a path in place to its root, "..." and the last names that fit. Returns `path`.
VELX_API char* UILShortenPath(char* path, int32_t longest, char separator);

// --- Bitmaps -----------------------------------------------------------------------------

VELX_API HMF UILBitmapToMetafile(HBITMAP bitmap, const RECTL* source, const RECTL* target); // 0: failed
// Returns the index of a color in a palette of 16, or 16 if it isn't there.
VELX_API int32_t UILPaletteIndex(int32_t color, HPS ps, const uint32_t palette[16]);
// Replaces a color in the 4-bit bitmap that is selected into `ps`; others stay as they are.
VELX_API void UILSwapBitmapColor(HPS ps, BITMAPINFO2* info, int32_t from, int32_t to);

// Writes a line to the standard error output.
VELX_API void UILTrace(const char* format, ...) __attribute__((format(printf, 1, 2)));

namespace shell {

// Replaces every occurrence, from the left, and returns whether there was one.
bool UILReplaceAll(std::string* text, std::string_view pattern, std::string_view replacement);

// The part of a drive path up to its last backslash, with that.
inline std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('\\') + 1); }

PDColorSpec ColorOfRGB(uint32_t rgb); // from 0xRRGGBB

// The viewer marks a mnemonic with its last single "&", the platform with "~". "&&" stands for "&".
std::string WithMnemonic(std::string text);

} // namespace shell
