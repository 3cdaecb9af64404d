/*
 * Implements buttons whose bitmap number is their whole state: it selects the picture, the help
 * text and the action, and it is what the configuration file stores. Lookups first reduce the
 * number to its small form, so both sizes of a picture share one entry in kCommands. Tick changes
 * the number when mail arrives or is read, and SizeChanged when the icon size changes. BarBitmap
 * then drops the old picture and loads the new one when its size is next needed.
 */
#include "desktop/traybar/widgets/command_widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/offscreen.h"
#include "desktop/traybar/base/trace.h"
#include "platform/control/bytes.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/classes/metaclass.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/controls/dialogs/lockup.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"

#include <cstdlib>
#include <utility>

namespace traybar {

namespace {

constexpr uint16_t kDesktopFindCommand = 8;

// Whether there is new mail. A mail program stores the number of new messages at the start of a shared memory
// block.
bool HasNewMail() {
    constexpr size_t kCountSize = 4;
    constexpr uint32_t kUnknown = 999'999'999;
    void* block = nullptr;
    if (DosGetNamedSharedMem(&block, "\\sharemem\\inbox.mem") != NO_ERROR) return false;
    const uint32_t count =
        platform::ByteReader({static_cast<char*>(block), platform::SharedBytesAt(block)}).Number(kCountSize);
    // Gives back the access that DosGetNamedSharedMem granted. Tick repeats this query regularly,
    // so the count must be read before this and the block released each time.
    DosFreeMem(block);
    return count != 0 && count != kUnknown;
}

// Does nothing if the name is empty or no such object exists. The name must not be null.
void OpenObject(const char* name) {
    if (const HOBJECT object = *name ? WinQueryObject(name) : 0) WinSetObjectData(object, "OPEN=DEFAULT");
}

void OpenInbox() {
    TheBar->PostponeBubble();
    OpenObject(kInboxObject);
}

// A variable that is set but empty opens nothing, and the command is not posted either.
void Find() {
    const char* utility = std::getenv("TDFINDUTILITY");
    if (!utility) return PostCommandToTopWindow(kDesktopFindCommand);
    TracePrintf("Starting find utility '%s'\n", utility);
    OpenObject(utility);
}

// Shuts the system down. If the option confirmLockupShutdown is on, asks the user first. The answer No also
// cancels an earlier shutdown that still waits for other programs. While the desktop is working on files, the
// desktop itself asks the user instead.
void ShutDown() {
    // Stays null if no file work is going on or the desktop object is not found. Both cases take
    // the ordinary path below.
    WPObject* desktop = IsWorkingOnFiles() ? wpclsQueryObjectFromName("<WP_DESKTOP>") : nullptr;
    if (desktop)
        desktop->wpMenuItemSelected(TheBar->Window(), WPMENUID_SHUTDOWN);
    else if (!TheBar->Options().confirmLockupShutdown || ConfirmBox(kTextConfirmShutdown))
        WinShutdownSystem();
    else
        WinCancelShutdown(HMQ(WinQueryWindowULong(TheBar->Window(), QWL_HMQ)), false);
}

struct BarCommand {
    BitmapId bitmap;
    TextId help;
    void (*run)();
};
// Both mail pictures open the in-box, so a click works the same whichever of them Tick has chosen.
constexpr BarCommand kCommands[] = {
    {kBitmapNoMail, kTextNoMail, OpenInbox},
    {kBitmapNewMail, kTextNewMail, OpenInbox},
    {kBitmapFind, kTextFind, Find},
    {kBitmapLockup, kTextLockup, [] { WinLockupSystem(); }},
    {kBitmapShutdown, kTextShutdown, ShutDown},
    {kBitmapCloseBar, kTextCloseBar, [] { TheBar->Enable(false); }},
};

HBITMAP LoadBarBitmap(uint32_t id) {
    return GpiLoadBitmap(WindowSpace(TheBar->Window()), BarModule(), int(id));
}

POINTL QueryBitmapSize(HBITMAP bitmap) {
    BITMAPINFOHEADER2 header;
    return GpiQueryBitmapInfoHeader(bitmap, &header) ? POINTL{header.cx, header.cy} : POINTL{};
}

// Turns 104 into 4 and leaves 4 as it is. This works because the small numbers are all below
// kLargeBitmap.
uint32_t SmallBitmap(uint32_t id) { return id > kLargeBitmap ? id - kLargeBitmap : id; }

const BarCommand* CommandOf(uint32_t bitmap) {
    for (const BarCommand& command : kCommands)
        if (command.bitmap == SmallBitmap(bitmap)) return &command;
    return nullptr;
}

} // namespace

// Only forgets the old picture. The handle must become 0, because Size takes any other value as a
// sign that the picture is loaded.
void BarBitmap::Change(uint32_t id) {
    if (bitmap_) GpiDeleteBitmap(std::exchange(bitmap_, 0));
    id_ = id;
    size_ = {};
}

// If loading fails, the handle stays 0 and the next call tries again. Without a bar there is no
// window to load for, so the size stays (0, 0).
POINTL BarBitmap::Size() {
    if (bitmap_ || !TheBar) return size_;
    bitmap_ = LoadBarBitmap(id_);
    return size_ = QueryBitmapSize(bitmap_);
}

void BarBitmap::Draw(HPS ps, POINTL lowerLeft) {
    if (Size().x) GpiDrawIconBitmap(ps, bitmap_, &lowerLeft, true);
}

void CommandWidget::Paint(HPS ps) {
    DrawFrame(ps);
    const POINTL size = bitmap.Size();
    // A pressed button shifts its picture one pixel right and down, since y grows upward. For a
    // button from x = 10 to 40 and a picture 20 wide, the left edge is at 15, or 16 when pressed.
    const int32_t push = pressed ? 1 : 0;
    bitmap.Draw(ps, {rect.xLeft + (rect.xRight - rect.xLeft) / 2 - size.x / 2 + push,
                     rect.yBottom + (rect.yTop - rect.yBottom) / 2 - size.y / 2 - 1 - push});
}

void CommandWidget::Tick() {
    const uint32_t shown = SmallBitmap(bitmap.Id());
    if (shown != kBitmapNoMail && shown != kBitmapNewMail) return;
    const uint32_t wanted = HasNewMail() ? kBitmapNewMail : kBitmapNoMail;
    if (wanted == shown) return;
    // Keeps the size of the picture: for a large one, 104 - 4 + 6 gives 106.
    bitmap.Change(bitmap.Id() - shown + wanted);
    Invalidate();
}

void CommandWidget::SizeChanged() {
    const uint32_t shown = bitmap.Id();
    if (TheBar->Options().iconSize == kSmallIcons)
        bitmap.Change(SmallBitmap(shown));
    else
        bitmap.Change(shown < kLargeBitmap ? shown + kLargeBitmap : shown);
}

TextRef CommandWidget::HelpTextId() {
    const BarCommand* command = CommandOf(bitmap.Id());
    if (command && command->help == kTextLockup && !platform::LockupNeedsPassword()) return kTextBlank;
    return command ? TextRef(command->help) : TextRef();
}

void CommandWidget::SaveRecord(WidgetRecord* record) { record->data = bitmap.Id(); }

// Accepts any number. One that is not in kCommands gives a button without help text whose click
// does nothing.
bool CommandWidget::RestoreRecord(const WidgetRecord& record) {
    bitmap.Change(record.data);
    return true;
}

void CommandWidget::Click() {
    if (const BarCommand* command = CommandOf(bitmap.Id())) command->run();
}

} // namespace traybar
