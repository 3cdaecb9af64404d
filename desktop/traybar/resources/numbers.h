// The numbers of the library's resources; resources.txt names their files.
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
    kTextCloseBar = 25,
    kTextConfirmKill,
    kTextFileCorrupt,
    kTextCannotWrite,
    kTextCannotRead,
    kTextNoMemory,
    kTextOldFile = 32,
    kTextTrayMenu = 55,
};

// Buttons have a second picture for large icons, kLargeBitmap higher. The monitors have none.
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

} // namespace traybar
