// The functions that call the system server, with their default results, and the icons, colors and units of
// the user interface.
#include "viewer/base/system.h"

#include "docmodel/navigation/annotations.h"
#include "support/fixed_text.h"
#include "support/util.h"
#include "viewer/base/app_server.h"
#include "viewer/base/calls.h"
#include "viewer/base/strings.h"

#include <cstring>
#include <map>

using namespace viewer;

namespace {

using Server = UISystemServer;
// Null until the shell registers its table.
const Server* server;

// The icons already fetched from the server, by number.
std::map<int32_t, UIIcon> icons;

constexpr Fixed kLightGray = 0xC0C0;
constexpr PDColorSpec Gray(Fixed level) { return {kSpaceRGB, {level, level, level, 0}}; }

// The order must match UISysColor, whose values are the indexes. These are the colors until
// StoreSystemColor replaces them.
PDColorSpec colors[kNumSysColors] = {
    Gray(0), Gray(kLightGray), Gray(kFixedHalf), Gray(0), Gray(kLightGray), Gray(0), Gray(kFixedOne),
};

// The first three factors are in the order of UIUnit; the others can be reached only by the
// numbers 3 to 5. An inch is 72 points, hence 0x480000.
Fixed PointsPer(uint8_t unit) {
    // The number of points in each unit, as Fixed numbers: point, inch, millimeter, foot, rod and fathom.
    static constexpr Fixed factors[] = {0x10000, 0x480000, 0x2D5AC, 0x36000CA, 0x37B01441, 0x14400768};
    return unit < std::size(factors) ? factors[unit] : kFixedOne;
}

void ReplaceFirst(char* text, char from, char to) {
    // If `from` is 0, strchr would find the end of the text, and replacing that would leave the
    // text without its null byte.
    char* place = from ? strchr(text, from) : nullptr;
    if (place) *place = to;
}

} // namespace

void UISystemRegisterServer(const UISystemServer* table) { server = table; }

int32_t UISysGetModifiers() { return CallSlot(server, &Server::getModifiers); }
RTBool UISysShiftKeyIsDown() { return (UISysGetModifiers() & kModifierShift) != 0; }
RTBool UISysCommandKeyIsDown() { return (UISysGetModifiers() & kModifierCommand) != 0; }
RTBool UISysOptionKeyIsDown() { return (UISysGetModifiers() & kModifierOption) != 0; }
RTBool UISysMouseIsStillDown() { return CallSlot(server, &Server::mouseIsStillDown); }
int32_t UISysGetDoubleClickRate() { return CallSlotOr(30, server, &Server::getDoubleClickRate); }
void UISysBeep(int32_t kind) { CallSlot(server, &Server::beep, kind); }

UICursor UISysGetStandardCursor(int32_t id) { return CallSlot(server, &Server::getStandardCursor, id); }
UICursor UISysGetCursor() { return CallSlot(server, &Server::getCursor); }

void UISysSetCursor(UICursor cursor) {
    CallSlot(server, &Server::setCursor, cursor);
    UIAppSetHelpText(nullptr);
}

void UISysSetCursorID(int32_t id, RTBool clearHelp) {
    // Does not go through UISysSetCursor, because that would clear the help line even if
    // `clearHelp` is false.
    CallSlot(server, &Server::setCursor, UISysGetStandardCursor(id));
    if (clearHelp) UIAppSetHelpText(nullptr);
}

UIIcon UISysGetStandardIcon(int32_t id) {
    // Leaves before the map is touched, so that no entry is made for a negative number or while
    // the server cannot supply icons.
    if (id < 0 || !HasSlot(server, &Server::getStandardIcon)) return 0;
    // A new entry starts as 0. If the server returns 0, the entry stays so and the next call asks
    // again; any other icon is kept and the server is not asked twice.
    UIIcon& icon = icons[id];
    if (!icon) icon = server->getStandardIcon(id);
    return icon;
}

RTBool UISysUseLargeIcons() {
    constexpr int32_t kThinScrollBar = 14;
    if (HasSlot(server, &Server::useLargeIcons)) return server->useLargeIcons();
    // Used only if the server has no answer of its own. If it cannot give the metric either, the
    // thickness is 0 and the result is false.
    return UISysGetMetric(kMetricScrollBar) > kThinScrollBar;
}

int32_t UISysGetMetric(uint8_t metric) { return CallSlot(server, &Server::getMetric, metric); }
void UISysOpenModelessAlert(uint8_t kind) { CallSlot(server, &Server::openModelessAlert, kind); }
void UISysCloseModelessAlert() { CallSlot(server, &Server::closeModelessAlert); }

void UISysGetString(TextId id, char* buffer, int32_t size) {
    // kNoString is answered here and does not reach the server.
    if (id == kNoString)
        CopyText("", buffer, size);
    else
        CallSlot(server, &Server::getString, id, buffer, size);
}

char* UISysAllocString(TextId id) { return RTallocstrcpy(Text(id).c_str()); }
// A null `text` equals nothing, not even an empty text.
RTBool UISysStringEquals(const char* text, TextId id) { return text && Text(id) == text; }

RTBool UIGetErrorString(RTErrorCode error, char* buffer, int32_t size) {
    return CallSlot(server, &Server::getErrorString, error, buffer, size);
}

void UISysGetContext(int32_t context, char* buffer, int32_t size) {
    CallSlot(server, &Server::getContext, context, buffer, size);
}

void UISysGetProductName(char* buffer, int32_t size) {
    CallSlot(server, &Server::getProductName, buffer, size);
}
void UISysGetCompany(char* buffer, int32_t size) { CallSlot(server, &Server::getCompany, buffer, size); }
void UISysGetAuthorName(char* buffer, int32_t size) {
    CallSlot(server, &Server::getAuthorName, buffer, size);
}

char* UISysAllocTimeStringFromTimeRec(const PDTimeRec* time) {
    return CallSlot(server, &Server::allocTimeString, time);
}

void UISysGetFont(RTAtom id, int32_t encoding, const char** name, int32_t* size, int32_t* style) {
    *name = "Helvetica";
    *size = 10;
    *style = 0;
    // The defaults are stored before this call, so they remain if the server or its procedure is
    // missing. All three addresses must be valid, since they are written without a check.
    CallSlot(server, &Server::getFont, id, encoding, name, size, style);
}

int32_t UISysGetFontEncoding(const char* name) { return CallSlot(server, &Server::getFontEncoding, name); }

const PDColorSpec* UISysGetColor(uint8_t index) {
    static constexpr PDColorSpec black = Gray(0);
    // The address leads into the table itself, so a caller who keeps it sees later changes by
    // StoreSystemColor.
    return index < kNumSysColors ? &colors[index] : &black;
}

void viewer::StoreSystemColor(uint8_t index, const PDColorSpec& color) {
    // An index outside the table is ignored.
    if (index < kNumSysColors) colors[index] = color;
}

char UISysGetSystemRadix() { return CallSlotOr('.', server, &Server::getSystemRadix); }

void UISysFixedToSystemCString(Fixed value, char* buffer, int32_t size, int16_t decimals) {
    if (size < 1) return;
    FixedToCString(value, buffer, size, decimals);
    // The number is first written with a point, which is then exchanged for the system's
    // separator.
    ReplaceFirst(buffer, '.', UISysGetSystemRadix());
}

Fixed UISysSystemCStringToFixed(char* text) {
    if (!text) return 0;
    // Changes the caller's buffer, so `text` must be writable. With a comma as separator, "1,5"
    // becomes "1.5" and is then read as 1.5.
    ReplaceFirst(text, UISysGetSystemRadix(), '.');
    return CStringToFixed(text);
}

Fixed UISysConvertUnits(Fixed value, uint8_t from, uint8_t to) {
    // Converts by way of points: 1 inch becomes 72 points, and these divided by about 2.835 give
    // 25.4 millimeters.
    return FixedDiv(FixedMul(value, PointsPer(from)), PointsPer(to));
}

void UISysGetMediaSize(Fixed* width, Fixed* height) {
    CallSlot(server, &Server::getMediaSize, width, height);
}
