/*
 * Turns the values behind dialogs into text and back: colors, zoom factors, range limits, menu
 * labels and long paths. It also recolors bitmaps, records them as metafiles, shows the color
 * dialog and writes trace lines. Two constant tables pair text ids with colors and zoom types, and
 * each is searched in both directions, so a name that UILColorName or UILZoomText produces is
 * found again by UILColorFromName or UILZoomFromText. The texts are looked up at each call, and
 * nothing is remembered between calls.
 */
#include "shell/utilities.h"

#include "docmodel/navigation/annotations.h"
#include "platform/windows/controls/dialogs/color_dialog.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/drawing/drawing.h"
#include "shell/language.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"

#include <algorithm>
#include <cstdarg>
#include <cstring>
#include <vector>

namespace shell {

namespace {

// Each channel must be 00 or FF, because CornerComponent turns every nonzero byte into kFixedOne.
constexpr struct {
    viewer::TextId text;
    uint32_t rgb;
} kCornerColors[] = {{viewer::kTextBlack, 0x000000},   {viewer::kTextWhite, 0xFFFFFF},
                     {viewer::kTextRed, 0xFF0000},     {viewer::kTextGreen, 0x00FF00},
                     {viewer::kTextBlue, 0x0000FF},    {viewer::kTextCyan, 0x00FFFF},
                     {viewer::kTextMagenta, 0xFF00FF}, {viewer::kTextYellow, 0xFFFF00}};

constexpr struct {
    viewer::TextId text;
    UIZoomType type;
} kZoomNames[] = {{viewer::kTextZoomFitPage, kZoomFitPage},
                  {viewer::kTextZoomFitWidth, kZoomFitWidth},
                  {viewer::kTextZoomFitHeight, kZoomFitHeight},
                  {viewer::kTextZoomFitVisible, kZoomFitVisible}};

// In space 0 the first value stands for all three channels, so gray colors can be compared and
// converted like RGB ones.
Fixed Component(const PDColorSpec& color, int index) { return color.value[color.space == 0 ? 0 : index]; }
Fixed CornerComponent(uint32_t rgb, int index) { return rgb >> (16 - 8 * index) & 0xFF ? kFixedOne : 0; }

// Returns the length of a path's root, such as "C:\" or "/C/".
size_t RootLength(std::string_view path, char separator) {
    if (separator == '/') {
        const size_t end = path.find('/', 1);
        return !path.starts_with('/') || end == path.npos ? 0 : end + 1;
    }
    // A leading ".." counts as three characters, as "C:\" does, so that its separator is included.
    if ((path.size() > 1 && path[1] == ':') || path.starts_with("..")) return 3;
    return path.starts_with('\\') ? 1 : 0;
}

} // namespace

bool UILReplaceAll(std::string* text, std::string_view pattern, std::string_view replacement) {
    bool found = false;
    // Continues after the inserted text, so a replacement that contains the pattern, such as "&&"
    // for "&", is not replaced again.
    for (size_t at = 0; (at = text->find(pattern, at)) != text->npos; at += replacement.size()) {
        text->replace(at, pattern.size(), replacement);
        found = true;
    }
    return found;
}

PDColorSpec ColorOfRGB(uint32_t rgb) {
    // The division comes after the conversion to keep the fraction. 0xFF gives exactly kFixedOne,
    // which the exact comparison in UILColorName relies on.
    auto part = [rgb](int shift) { return IntToFixed(int32_t(rgb >> shift & 0xFF)) / 255; };
    return {.space = 1, .value = {part(16), part(8), part(0)}};
}

// Turns "&&" into a plain "&" and the last single "&" into "~": "Save && E&xit" becomes "Save &
// E~xit". Earlier single ones stay as they are.
std::string WithMnemonic(std::string text) {
    size_t mark = text.npos;
    for (size_t at = 0; (at = text.find('&', at)) != text.npos; at++) {
        if (text[at + 1] == '&')
            text.erase(at, 1);
        else
            mark = at;
    }
    if (mark != text.npos) text[mark] = '~';
    return text;
}

} // namespace shell

using namespace shell;

void UILRangeAlert(TextId field, TextId limits, int32_t first, int32_t second, HWND owner) {
    // A negative limit is the negated id of a text, for limits that are described in words; others
    // are shown as numbers.
    auto limit = [](int32_t number) { return number < 0 ? Text(TextId(-number)) : std::to_string(number); };
    const std::string text = viewer::Format(Text(kTextNotValid), {Text(field)}) +
                             viewer::Format(Text(limits), {limit(first), limit(second)});
    WvAlert(text.c_str(), owner, MB_ERROR | MB_CANCEL);
}

// --- Colors ------------------------------------------------------------------------------

uint32_t UILColorToRGB(const PDColorSpec* color) {
    uint32_t rgb = 0;
    // Out-of-range components are clamped first, so none can spill into its neighbor's byte.
    // Adding 0x8000 rounds to the nearest step: 0x8000, one half, gives 128, and kFixedOne gives
    // 255.
    for (int i = 0; i < 3; i++)
        rgb = rgb << 8 | uint32_t((std::clamp(Component(*color, i), 0, kFixedOne) * 255 + 0x8000) / 0xFFFF);
    return rgb;
}

// Only an exact match gets a color's name; a red that is off by one unit is already the "other"
// color.
void UILColorName(const PDColorSpec* color, char* buffer, int32_t size) {
    viewer::TextId text = viewer::kTextOtherColor;
    for (const auto& corner : kCornerColors) {
        auto same = [&](int i) { return Component(*color, i) == CornerComponent(corner.rgb, i); };
        if (same(0) && same(1) && same(2)) text = corner.text;
    }
    viewer::CopyText(viewer::Text(text), buffer, size);
}

// An unknown name, including the one for other colors, leaves the color unchanged.
void UILColorFromName(const char* name, PDColorSpec* color) {
    for (const auto& [text, rgb] : kCornerColors)
        if (viewer::Text(text) == name)
            *color = {1, {CornerComponent(rgb, 0), CornerComponent(rgb, 1), CornerComponent(rgb, 2)}};
}

// Finds the dialog and its procedure by ordinal at run time, and shows an alert if either is
// missing. The caller's color changes only when the dialog ends with OK.
RTBool UILChooseColor(HWND owner, uint32_t* rgb) {
    constexpr int kDialogOrdinal = 294, kProcedureOrdinal = 293;
    platform::Module* module = platform::LoadModule("PMCTLS");
    void* dialog = module ? platform::ModuleEntry(module, kDialogOrdinal) : nullptr;
    void* procedure = module ? platform::ModuleEntry(module, kProcedureOrdinal) : nullptr;
    if (!dialog || !procedure) {
        WvAlert(Text(kTextNoColorDialog).c_str(), owner, MB_ERROR);
        return false;
    }
    COLORDLG record = {
        .cbSize = sizeof record, .color = *rgb, .procedure = reinterpret_cast<PFNWP>(procedure)};
    if (reinterpret_cast<decltype(&WinColorDlg)>(dialog)(HWND_DESKTOP, owner, &record) != DID_OK)
        return false;
    *rgb = record.color;
    return true;
}

void UILQueryColorParam(HWND window, uint32_t parameter, uint32_t* rgb) {
    if (parameter == PP_FOREGROUNDCOLOR || parameter == PP_BACKGROUNDCOLOR)
        WinQueryPresParam(window, parameter, rgb, sizeof *rgb);
}

// --- Dialog items --------------------------------------------------------------------------

void UILSetItemString(HWND dialog, uint32_t item, TextId text) {
    platform::DialogItem(dialog, item).SetText(Text(text));
}

void UILFillZoomList(HWND dialog, uint32_t item) {
    const platform::DialogItem list(dialog, item);
    for (int percent : {50, 75, 100, 125, 150, 200, 400, 800}) list.Append(std::to_string(percent), percent);
}

void UILZoomText(UIZoomType type, Fixed zoom, char* buffer, int32_t size) {
    // Rounds to the nearest percent. The product needs 64 bits, since a zoom of 328 times 100 no
    // longer fits a 32-bit Fixed.
    std::string text = std::to_string((int64_t(zoom) * 100 + kFixedOne / 2) / kFixedOne);
    for (const auto& name : kZoomNames)
        if (name.type == type) text = viewer::Text(name.text);
    viewer::CopyText(text, buffer, size);
}

// A zoom name sets only the type and leaves the zoom factor alone. Other text is read as a
// percentage: "125" gives 1.25, and text without a leading number gives 0.
void UILZoomFromText(const char* text, UIZoomType* type, Fixed* zoom) {
    for (const auto& name : kZoomNames) {
        if (viewer::Text(name.text) != text) continue;
        *type = name.type;
        return;
    }
    // Limits the factor to 32767, the largest whole number that a Fixed can hold.
    constexpr long kMostPercent = 32767 * 100;
    *type = kZoomFixed;
    *zoom = Fixed((std::clamp(std::strtol(text, nullptr, 10), 0L, kMostPercent) * kFixedOne + 50) / 100);
}

// Shortens in place by replacing the middle with "...". With a limit of 26,
// "C:\Documents\Reports\Summary.pdf" becomes "C:\...\Reports\Summary.pdf"; with 20, "Reports" goes
// too.
char* UILShortenPath(char* path, int32_t longest, char separator) {
    constexpr int32_t kRoomy = 35, kMoreOfTheStart = 8;
    const std::string_view whole = path;
    if (int32_t(whole.size()) <= longest) return path;
    std::string shortened(
        whole.substr(0, RootLength(whole, separator) + (longest > kRoomy ? kMoreOfTheStart : 0)));
    const size_t last = whole.rfind(separator);
    // Without a separator after the part kept from the start, there is no middle to drop.
    if (last == whole.npos || last < shortened.size()) return path;
    shortened += "...";
    // The last name of the path is kept even if it does not fit.
    const size_t room = size_t(std::max(longest - int32_t(shortened.size()), 0));
    shortened += whole.substr(std::min(whole.find(separator, whole.size() - room), last));
    // The dots can make the result longer than the path, so it is copied only if it is shorter and
    // thus fits the caller's buffer.
    if (shortened.size() < whole.size()) std::strcpy(path, shortened.c_str());
    return path;
}

// --- Bitmaps -----------------------------------------------------------------------------

HMF UILBitmapToMetafile(HBITMAP bitmap, const RECTL* source, const RECTL* target) {
    const HDC device = DevOpenDC(OD_METAFILE);
    const HPS space = GpiCreatePS(device, target->xRight, target->yTop);
    const POINTL corners[] = {{target->xLeft, target->yBottom},
                              {target->xRight, target->yTop},
                              {source->xLeft, source->yBottom},
                              {source->xRight, source->yTop}};
    GpiWCBitBlt(space, bitmap, 4, corners, ROP_SRCCOPY, BBO_IGNORE);
    // The presentation space must let go of the device before DevCloseDC, which ends the recording
    // and returns the metafile. The caller then owns that handle.
    GpiAssociate(space, 0);
    GpiDestroyPS(space);
    return DevCloseDC(device);
}

// Returns 16 if the nearest color that the device offers is not in the palette.
int32_t UILPaletteIndex(int32_t color, HPS ps, const uint32_t palette[16]) {
    return int32_t(std::find(palette, palette + 16, uint32_t(GpiQueryNearestColor(ps, color))) - palette);
}

// Works in one direction: pixels of color "from" become "to", and those that already had "to" keep
// it. Bitmaps without 4 bits per pixel are left alone.
void UILSwapBitmapColor(HPS ps, BITMAPINFO2* info, int32_t from, int32_t to) {
    const BITMAPINFOHEADER2 header = info->header;
    if (header.cBitCount != 4) return;
    // Rows are padded to 4 bytes, or 8 pixels: a width of 10 takes 8 bytes.
    std::vector<uint8_t> bits(size_t((header.cx + 7) / 8 * 4) * size_t(header.cy));
    if (GpiQueryBitmapBits(ps, 0, header.cy, bits.data(), info) != header.cy) return;
    // Must follow GpiQueryBitmapBits, which fills in the color table that is searched here.
    const int32_t before = UILPaletteIndex(from, ps, info->colors),
                  after = UILPaletteIndex(to, ps, info->colors);
    // An index of 16 does not fit in 4 bits and would corrupt the neighboring pixel. If "before"
    // is 16, no pixel matches, and nothing changes.
    if (after == 16) return;
    auto swapped = [&](int32_t pixel) { return pixel == before ? after : pixel; };
    for (uint8_t& pair : bits) pair = uint8_t(swapped(pair >> 4) << 4 | swapped(pair & 0xF));
    GpiSetBitmapBits(ps, 0, header.cy, bits.data(), info);
}

void UILTrace(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
    // Looks at the format, not at the finished text, so a line break that comes from an argument
    // is followed by another.
    if (!std::string_view(format).ends_with('\n')) std::fputc('\n', stderr);
}
