// The texts, dialogs and menus that the platform itself shows, from platform/resources.
#pragma once

#include "platform/control/modules/platform_module.h"
#include "platform/windows/controls/string_table.h"

namespace platform {

enum SystemTextId {
    // The buttons of message boxes have the numbers of their answers.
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

// For the user of a program that needs the data folder, and cannot write to it.
VELX_TYPE std::string DataFolderProblem();

} // namespace platform
