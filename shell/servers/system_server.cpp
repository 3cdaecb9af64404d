// Functions that the viewer calls through the table UISystemServer: keys and mouse, pointers and icons by
// number, texts, dates and fonts.
#include "docmodel/dates.h"
#include "docmodel/navigation/annotations.h"
#include "docmodel/text/host_encoding.h"
#include "platform/profile/national.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/device.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "shell/dialogs/system_text.h"
#include "shell/language.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/utilities.h"
#include "support/memory.h"
#include "viewer/base/icons.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/view/view.h"

#include <algorithm>
#include <map>

namespace shell {

namespace {

// --- Keys and mouse ----------------------------------------------------------------------

uint16_t eventKeys = 0;    // KC_ flags of the key or click that is being handled
bool releaseWaits = false; // whether the release of the pressed button is in the queue

bool IsDown(uint32_t key) { return WinGetKeyState(key) & 0x8000; }

int32_t GetModifiers() {
    return (IsDown(VK_SHIFT) || eventKeys & KC_SHIFT ? kModifierShift : 0) |
           (IsDown(VK_CTRL) || eventKeys & KC_CTRL ? kModifierControl | kModifierOption : 0) |
           (IsDown(VK_F10) ? kModifierCommand : 0) | (IsDown(VK_SPACE) ? kModifierSpace : 0) |
           (IsDown(VK_CAPSLOCK) ? kModifierCapsLock : 0);
}

RTBool MouseIsStillDown() {
    if (!WinQueryCapture()) return false;
    QMSG message;
    while (WinPeekMsg(&message, 0, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_REMOVE)) {
    }
    // The queue has no WM_BUTTON1UP message if the second button was released, or if a menu has taken the
    // message. So the state of the buttons is also checked.
    releaseWaits = WinPeekMsg(&message, 0, WM_BUTTON1UP, WM_BUTTON1UP, PM_NOREMOVE);
    if (!releaseWaits && (IsDown(VK_BUTTON1) || IsDown(VK_BUTTON2))) {
        eventKeys = 0; // from now on, only keys that are still pressed count
        return true;
    }
    WinSetCapture(0);
    return false;
}

// --- Pointers and icons --------------------------------------------------------------------

// For each pointer, the number that the viewer uses for it, and the number of its resource in the language
// library.
constexpr std::pair<int32_t, int> kPointers[] = {
    {1, 296},      {33, 255},     {34, 18330},   {35, 18331},   {1000, 18308}, {1001, 286},   {1002, 200},
    {1003, 202},   {1004, 203},   {1005, 201},   {1008, 249},   {1011, 18315}, {1012, 204},   {1100, 245},
    {1111, 266},   {1113, 267},   {1114, 269},   {1115, 268},   {1116, 282},   {1117, 281},   {1118, 280},
    {1119, 288},   {1201, 287},   {1202, 18310}, {1203, 18311}, {1204, 18312}, {1205, 18313}, {1206, 18314},
    {1207, 18316}, {1208, 18328}, {1209, 18327}, {1210, 18326}, {1211, 18325}, {1212, 18329}, {1213, 18329}};

// For each icon, the number that the viewer uses for it, and the number of its bitmap in the language
// library. An icon that is not in this table has the same number as its bitmap.
constexpr std::pair<int32_t, int> kIcons[] = {
    {viewer::kIconHandItem, 204},
    {viewer::kIconZoomInItem, 205},
    {viewer::kIconZoomOutItem, 206},
    {viewer::kIconSelectTextItem, 207},
    {viewer::kIconSelectGraphicsItem, 292},
    {viewer::kIconGoBack, 239},
    {viewer::kIconGoForward, 240},
    {viewer::kIconPageOnly, 232},
    {viewer::kIconBookmarks, 233},
    {viewer::kIconThumbnails, 234},
    {viewer::kIconFirstPage, 235},
    {viewer::kIconPreviousPage, 236},
    {viewer::kIconNextPage, 237},
    {viewer::kIconLastPage, 238},
    {viewer::kIconActualSize, 241},
    {viewer::kIconFitPage, 242},
    {viewer::kIconFitWidth, 243},
    {viewer::kIconFind, 244},
    {viewer::kIconHand, 223},
    {viewer::kIconZoomIn, 225},
    {viewer::kIconZoomOut, 226},
    {viewer::kIconSelectText, 227},
    {viewer::kIconPageNumber, 218},
    {viewer::kIconZoom, 217},
    {viewer::kIconOtherLayout, 252},
    {viewer::kIconArrowRight, 18322},
    {viewer::kIconArrowLeft, 18323},
    {viewer::kIconArrowUp, 103},
    {viewer::kIconArrowDown, 18321},
    {viewer::kIconOneColumn, 18360},
    {viewer::kIconSplitter, 18324},
    {viewer::kIconPageNumberSmall, 18339},
    {viewer::kIconZoomSmall, 18338},
    {viewer::kIconOtherLayoutSmall, 18340},
    {viewer::kIconSplitterSmall, 18341},
    {viewer::kIconProduct, 18343},
    {viewer::kIconOneColumnSmall, 18344},
    {viewer::kIconSinglePageSmall, 18345},
    {viewer::kIconTwoColumnsSmall, 18346},
    {viewer::kIconPrint, 18354},
    {viewer::kIconSinglePage, 18361},
    {viewer::kIconTwoColumns, 18362},
    {viewer::kIconFindAgain, 18364},
    {viewer::kIconCopy, 18363},
    {viewer::kIconUnknownButton, 18318},
    // The viewer itself does not use the following icons, but plug-ins can ask for them.
    {5, 208},
    {6, 209},
    {7, 254},
    {25, 228},
    {26, 229},
    {27, 18342},
    {31, 18350},
    {32, 18349},
    {33, 18348},
    {48, 18347},
    {49, 18351},
    {50, 18355},
    {51, 18352},
    {53, 18353},
    {54, 18357},
    {55, 18356}};

UICursor GetStandardCursor(int32_t id) {
    if (id == kCursorArrow || id == kCursorWait)
        return WinQuerySysPointer(id == kCursorWait ? SPTR_WAIT : SPTR_ARROW);
    static std::map<int32_t, HPOINTER> loaded;
    if (const auto found = loaded.find(id); found != loaded.end()) return found->second;
    for (const auto& [cursor, resource] : kPointers)
        if (cursor == id) return loaded[id] = WinLoadPointer(LanguageModule(), resource);
    UIAlertNote("UISysGetStandardCursor called with unknown Cursor ID");
    return 0;
}

UIIcon GetStandardIcon(int32_t id) {
    const auto fixed = std::ranges::find(kIcons, id, &std::pair<int32_t, int>::first);
    const HPS space = GpiCreatePS(0);
    const HBITMAP bitmap =
        GpiLoadBitmap(space, LanguageModule(), fixed == std::end(kIcons) ? id : fixed->second);
    GpiDestroyPS(space);
    if (!bitmap) UIAlertNote("UISysGetStandardIcon called with unknown ICON");
    return bitmap;
}

// --- Texts ---------------------------------------------------------------------------------

constexpr int kViewerTexts = 13158, kContextTexts = 13750;

RTBool GetErrorString(RTErrorCode error, char* buffer, int32_t size) {
    constexpr int kRegisteredArea = 12;
    constexpr int kFirstOfArea[] = {11000, 10500, 10750, 11750, 12250, 12000, 10250,
                                    11500, 11250, 12500, 10000, 12750, 0,     13000};
    const int area = RTErrorArea(error);
    if (area == kRegisteredArea) {
        const char* text = RTGetRegisteredErrorString(error);
        return viewer::CopyText(text ? text : "", buffer, size) > 0;
    }
    const int first = area < int(std::size(kFirstOfArea)) ? kFirstOfArea[area] : 0;
    return viewer::CopyText(Text(TextId(first + int(error & 0xFFFF))), buffer, size) > 0;
}

void CopyForDocument(const std::string& text, char* buffer, int32_t size) {
    PDXlateToPDFDocEnc(buffer, buffer, viewer::CopyText(text, buffer, size));
}

char* AllocTimeString(const PDTimeRec* time) {
    const auto national = platform::NationalSettings::Load();
    const std::string text = national.Date(time->year, time->month, time->day) + "    " +
                             national.Time(time->hour, time->minute, time->second) + "  " +
                             national.HalfOfDay(time->hour);
    return RTallocstrcpy(text.c_str());
}

// Returns the size of scroll bars. The row of the horizontal scroll bar also contains texts, which need more
// room.
int32_t GetMetric(uint8_t metric) {
    constexpr int32_t kRoomForText = 6;
    return metric == kMetricScrollBar ? WinQuerySysValue(SV_CYHSCROLL) + kRoomForText : 0;
}

// --- Fonts ---------------------------------------------------------------------------------

constexpr int32_t kPlainStyle = 5;

// The fonts in the viewer's windows. Each `id` is the atom for a kind of text, such as bookmarks or the
// titles of notes.
constexpr struct {
    RTAtom id;
    const char* name;
    int32_t size, style;
    bool title;
} kFonts[] = {{322, "Helvetica", 10, kPlainStyle, false},
              {605, "Helvetica Bold", 10, 7, true},
              {606, "Helv", 8, 0, false},
              {607, "Helvetica", 10, kPlainStyle, false},
              {608, "Helv", 8, kPlainStyle, false},
              {609, "Helv", 10, kPlainStyle, true}};

// Returns the font for a kind of text, which the atom `id` names. If `systemFontWanted` is true and the code
// page has characters of two bytes, returns the system's font instead, because only that contains all
// characters.
void GetFont(RTAtom id, int32_t systemFontWanted, const char** name, int32_t* size, int32_t* style) {
    const SystemTextInfo& system = SystemText();
    for (const auto& font : kFonts) {
        if (font.id != id) continue;
        const bool own = !systemFontWanted || !system.doubleByteCodePage;
        *name = own ? font.name : system.fontName.c_str();
        *size = own ? font.size : font.title ? system.titleFontSize : system.fontSize;
        *style = own ? font.style : kPlainStyle;
    }
}

// --- The modeless alert ----------------------------------------------------------------------

HWND modelessAlert = 0;

MB2D ButtonWith(viewer::TextId text, uint32_t id, uint32_t style) {
    MB2D button = {.id = id, .style = style};
    viewer::CopyText(viewer::Text(text), button.text, sizeof button.text);
    return button;
}

void OpenModelessAlert(uint8_t kind) {
    if (WinIsWindow(modelessAlert)) return;
    if (kind != 0) return UIAlertNote("UISysOpenModelessAlert called with unknown alertType");
    const MB2INFO info = {.buttons = 2,
                          .style = MB_NONMODAL | MB_MOVEABLE | MB_INFORMATION,
                          .button = {ButtonWith(viewer::kTextOK, MBID_OK, BS_DEFAULT),
                                     ButtonWith(viewer::kTextCancel, MBID_CANCEL, 0)}};
    if (WinMessageBox2(HWND_DESKTOP, WinQueryActiveWindow(), Text(kTextRepairing).c_str(), nullptr, 0,
                       &info) != 0)
        return;
    modelessAlert = WinQueryActiveWindow();
    WinUpdateWindow(modelessAlert); // paint it now, because no messages are handled during the work
}

constexpr UISystemServer kServer = {
    .openModelessAlert = OpenModelessAlert,
    .closeModelessAlert = [] { WinDestroyWindow(std::exchange(modelessAlert, 0)); },
    .getModifiers = GetModifiers,
    .mouseIsStillDown = MouseIsStillDown,
    .beep = [](int32_t) { WinAlarm(WA_WARNING); },
    .getStandardCursor = GetStandardCursor,
    .setCursor =
        [](UICursor cursor) { WinSetPointer(HPOINTER(cursor ? cursor : GetStandardCursor(kCursorArrow))); },
    .getCursor = []() -> UICursor { return WinQueryPointer(); },
    .getStandardIcon = GetStandardIcon,
    .getErrorString = GetErrorString,
    .getContext = [](int32_t id, char* buffer,
                     int32_t size) { viewer::CopyText(Text(TextId(kContextTexts + id)), buffer, size); },
    .getString = [](int32_t id, char* buffer,
                    int32_t size) { viewer::CopyText(Text(TextId(kViewerTexts + id)), buffer, size); },
    .getProductName =
        [](char* buffer, int32_t size) {
            CopyForDocument(platform::ModulePath(platform::ProgramModule()), buffer, size);
        },
    .getCompany = [](char* buffer, int32_t size) { CopyForDocument(Text(kTextCompany), buffer, size); },
    .getAuthorName = [](char* buffer, int32_t size) { CopyForDocument(Text(kTextAuthor), buffer, size); },
    .getMediaSize = [](Fixed* width, Fixed* height) { *width = 612 * kFixedOne, *height = 792 * kFixedOne; },
    .allocTimeString = AllocTimeString,
    .getMetric = GetMetric,
    .getFont = GetFont,
    .getFontEncoding = [](const char* name) { return name ? SystemText().doubleByteCodePage : 2; },
};

} // namespace

void RegisterSystemServer() { UISystemRegisterServer(&kServer); }

void AdoptSystemColors() {
    constexpr std::pair<UISysColor, SystemColor> kColors[] = {{kColorFace, SYSCLR_DIALOGBACKGROUND},
                                                              {kColorShadow, SYSCLR_SCROLLTHUMB},
                                                              {kColorText, SYSCLR_WINDOWTEXT},
                                                              {kColorTrack, SYSCLR_BUTTONPRESSED},
                                                              {kColorFrame, SYSCLR_LINE}};
    for (const auto& [index, system] : kColors) {
        const PDColorSpec color = ColorOfRGB(uint32_t(WinQuerySysColor(system)));
        UISysSetColor(index, &color);
    }
}

EventModifiers::EventModifiers(uint16_t keyFlags) { eventKeys = keyFlags; }
EventModifiers::~EventModifiers() { eventKeys = 0; }

POINTL PointerPlace() {
    QMSG release;
    releaseWaits = releaseWaits && WinPeekMsg(&release, 0, WM_BUTTON1UP, WM_BUTTON1UP, PM_NOREMOVE);
    if (releaseWaits) return release.ptl;
    POINTL at;
    WinQueryPointerPos(&at);
    return at;
}

} // namespace shell
