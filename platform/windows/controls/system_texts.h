// The texts, dialogs and menus in platform/resources, which the platform itself shows.
#pragma once

#include "platform/control/modules/platform_module.h"
#include "platform/windows/controls/string_table.h"

namespace platform {

enum SystemTextId {
    // The numbers 1 to 9 belong to the buttons of message boxes. The text with the number MBID_OK, for
    // example, is on the button OK.
    kTextError = 10,
    kTextDataFolderFails,
    kTextDesktopElsewhere,

    kTextUndo = 20,
    kTextCut,
    kTextCopy,
    kTextPaste,
    kTextDelete,
    kTextSelectAll,

    kTextNoSuchFolder = 30,
    kTextNoSuchFile,
    kTextNameTooLong,
    kTextReplaceFile,

    kTextPostScriptFiles = 40,
    kTextPostScriptFilesIn,
    kTextPdfFiles,
    kTextPdfFilesIn,

    kTextPaper = 50,
    kTextResolution,
    kTextNothingToPrint,
    kTextNoPostScript,
    kTextOnlyPostScript,
    kTextPrinterGone,
    kTextTooManyJobs,
    kTextJobDeleted,
    kTextNoPrintSystem,
    kTextJobRefused,
    kTextNoPrinter,
    kTextUntitled,

    kTextWrongPassword = 70,
    kTextOneMoment,
};

enum SystemDialogId { kDialogColor = 1, kDialogFile, kDialogPostScriptJob, kDialogRasterJob, kDialogUnlock };
inline constexpr int kMenuSystem = 1;

inline std::string SystemText(SystemTextId id, std::initializer_list<std::string_view> details = {}) {
    return LoadText(PlatformModule(), id, details);
}

// Returns a message that says that the data folder cannot be used. Does not check the folder.
VELX_TYPE std::string DataFolderProblem();

} // namespace platform
