// The resource numbers of the tray bar. resources.txt says which file contains each resource.
#pragma once

#include <cstdint>

namespace traybar {

enum TextId {
    kTextDesktopMenu = 1,
    kTextWindowList,
    kTextLockup,
    kTextShutdown,
    kTextActivity,
    kTextDiskSpace,
    kTextCurrentTray,
    kTextDate,
    kTextTime,
    kTextTimer,
    kTextNoMail,
    kTextNewMail,
    kTextBattery,
    kTextExternalPower,
    kTextConfirmShutdown = 16,
    kTextTitle,
    kTextNoObjects,
    kTextAssistance,
    kTextFind,
    kTextTooManyObjects,
    kTextCloseBar = 25,
    kTextConfirmKill,
    kTextFileCorrupt,
    kTextCannotWrite,
    kTextCannotRead,
    kTextNoMemory,
    kTextOldFile = 32,
    kTextTimerOptions = 34,
    kTextStartTimer,
    kTextStopTimer,
    kTextResetTimer,
    kTextMegabytesFree,
    kTextHint = 40,
    kTextTrayMenu = 55,
    kTextBlank,
    kTextTabDisplay = 1001,
    kTextTabMonitors,
    kTextTabTrays,
    kTextFirstTray = 20485,
    kTextConfirmDeleteTray,
    kTextAddTray,
    kTextRenameTray,
    kTextOnlyTray,
    kTextTooManyTrays = 20496,
    kTextSecondTray = 20498,
    kTextConfirmDefaultTrays,
    kHelpBar = 33784,
    kHelpDisplay,
    kHelpMonitors = 33791,
    kHelpTrays = 33795,
};

// The numbers of the bar's bitmaps. A button also has a bitmap for large icons. Its number is the number in
// this list plus kLargeBitmap.
enum BitmapId : uint32_t {
    kBitmapWindowList = 2,
    kBitmapNoMail = 4,
    kBitmapDesktopMenu,
    kBitmapNewMail,
    kBitmapDisk,
    kBitmapProcessor,
    kBitmapBattery,
    kBitmapExternalPower,
    kBitmapFind,
    kBitmapAssistance,
    kBitmapLockup,
    kBitmapShutdown,
    kBitmapCloseBar,
    kBitmapTimer,
    kBitmapTrays,
};
inline constexpr uint32_t kLargeBitmap = 100;

inline constexpr int kIconCheckMark = 503, kIconBar = 20482;
inline constexpr int kPageDisplay = 100, kPageMonitors = 200, kPageTrays = 300, kDialogTrayName = 501;
inline constexpr int kMenuTrays = 500;

} // namespace traybar
