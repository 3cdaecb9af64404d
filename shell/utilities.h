// Small things that the dialogs, printing and the clipboard share: message boxes, colors and
// zooms as texts, short paths, and bitmaps.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "shell/language.h"
#include "viewer/base/types.h"

#include <string>
#include <string_view>

// --- Alerts ------------------------------------------------------------------------------

// Shows a message box with the application's title. If `owner` is 0, the active window owns the message box.
// `style` consists of MB_ flags. Returns the MBID_ number of the pressed button.
VELX_API uint32_t WvAlert(const char* text, HWND owner, uint32_t style);

// Tells the user that the number in a field must be within limits. `field` is the field's name, and `limits`
// a text with one %s for each of `first` and `second`. If one of these is a negative number -n, the message
// contains the text with the TextId n instead.
VELX_API void UILRangeAlert(shell::TextId field, shell::TextId limits, int32_t first, int32_t second,
                            HWND owner);

// --- Colors ------------------------------------------------------------------------------

VELX_API uint32_t UILColorToRGB(const PDColorSpec* color); // from gray or RGB to 0xRRGGBB
// Writes the name of a color to `buffer`. All colors except black, white, red, green, blue, cyan, magenta and
// yellow have one common name.
VELX_API void UILColorName(const PDColorSpec* color, char* buffer, int32_t size);
VELX_API void UILColorFromName(const char* name, PDColorSpec* color); // an unknown name changes nothing
VELX_API RTBool UILChooseColor(HWND owner, uint32_t* rgb);            // false if no color was chosen
// Reads the color PP_FOREGROUNDCOLOR or PP_BACKGROUNDCOLOR of a window into `*rgb`. If there is no such
// color, `*rgb` does not change.
VELX_API void UILQueryColorParam(HWND window, uint32_t parameter, uint32_t* rgb);

// --- Dialog items --------------------------------------------------------------------------

VELX_API void UILSetItemString(HWND dialog, uint32_t item, shell::TextId text);
VELX_API void UILFillZoomList(HWND dialog, uint32_t item); // the handle of each row is its percentage
VELX_API void UILZoomText(UIZoomType type, Fixed zoom, char* buffer, int32_t size);
VELX_API void UILZoomFromText(const char* text, UIZoomType* type, Fixed* zoom);

// If `path` is longer than `longest` characters, shortens it in place to its beginning, "..." and as many of
// the last names as fit. Always keeps the last name. Returns `path`.
VELX_API char* UILShortenPath(char* path, int32_t longest, char separator);

// --- Bitmaps -----------------------------------------------------------------------------

VELX_API HMF UILBitmapToMetafile(HBITMAP bitmap, const RECTL* source, const RECTL* target); // 0 if it failed
// Returns the index of a color in a palette, or 16 if the palette does not contain it.
VELX_API int32_t UILPaletteIndex(int32_t color, HPS ps, const uint32_t palette[16]);
// Replaces the color `from` by the color `to` in the bitmap that is selected into `ps`. Does nothing unless
// the bitmap has 4 bits per pixel.
VELX_API void UILSwapBitmapColor(HPS ps, BITMAPINFO2* info, int32_t from, int32_t to);

// Writes a line to the standard error output.
VELX_API void UILTrace(const char* format, ...) __attribute__((format(printf, 1, 2)));

namespace shell {

// Replaces every `pattern` in `text`, from left to right. Returns whether there was one.
bool UILReplaceAll(std::string* text, std::string_view pattern, std::string_view replacement);

// Returns the folder of a drive path, including the last backslash.
inline std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('\\') + 1); }

PDColorSpec ColorOfRGB(uint32_t rgb); // from 0xRRGGBB

// Converts a menu title of the viewer to the platform's syntax, where "~" precedes the underlined letter. In
// the viewer's syntax, the last single "&" precedes this letter, and "&&" means "&".
std::string WithMnemonic(std::string text);

} // namespace shell
