// The numbers of the shell's own resources.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/control/modules.h"

namespace platform::desktop {

// Only the first entry has a number, and the others count on from it, up to 13 for kIconDocument.
// An entry inserted in the middle would renumber all icons after it, so a new one belongs at the
// end.
enum Icon {
    kIconObject = 1,
    kIconFolder,
    kIconFile,
    kIconProgram,
    kIconDisk,
    kIconDrives,
    kIconSetup,
    kIconHelp,
    kIconHome,
    kIconViewer,
    kIconShadowMark,
    kIconDesktop,
    kIconDocument
};

// Starts at 1 again, like the icons and texts, so a number identifies a resource only together
// with its kind. The dialog, its pages and the window list share one sequence, from 1 to 6.
enum Dialog {
    kDialogSettings = 1,
    kPageGeneral,
    kPageFile,
    kPageProgram,
    kPageAssociations,
    kDialogWindowList
};
inline constexpr int kMenuObject = 1;

enum TextId {
    kTextObject = 1,
    kTextFolder,
    kTextDataFile,
    kTextProgram,
    kTextDrive,
    kTextDesktop,
    kTextDrives,
    kTextSetup,
    kTextHelp,
    kTextHome,
    kTextViewer,
    kTextGuide,
    kTextKeys,
    kTextStartup,
    kTextTemplates,
    kTextNowhere,
    kTextSettingsOf = 30,
    kTextTabGeneral,
    kTextTabFile,
    kTextTabProgram,
    kTextTabAssociations,
    kTextConfirmDelete = 50,
    kTextConfirmDeleteFile,
    kTextConfirmDeleteFolder,
    kTextConfirmDeleteMany,
    kTextCannotOpen,
    kTextNoProgram,
    kTextCannotDelete,
    kTextCannotDrop,
    kTextCannotChange,
    kTextConfirmShutdown,
    kTextCannotCreate,
};

Module* ShellModule();
std::string Text(TextId id, const std::string& name = ""); // the name takes the place of "%s"

} // namespace platform::desktop
