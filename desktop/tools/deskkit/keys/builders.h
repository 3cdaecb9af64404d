// Functions that convert the saved settings of an object to a setup string.
//
// The record of an object has a block for each class with saved settings, and each setting is a tag in a
// block. Each function appends the keys for one block to `setup`. If a tag is missing, its key is omitted or
// gets the default value.
#pragma once

#include "desktop/tools/deskkit/saved_object_data.h"

using KeyBuilder = void(HOBJECT object, std::string* setup, const SavedClassBlock& block);

VELX_API KeyBuilder GetWPObjectOptions;
VELX_API KeyBuilder GetWPAbstractOptions;
VELX_API KeyBuilder GetWPFsysOptions;
VELX_API KeyBuilder GetWPDataFileOptions;
VELX_API KeyBuilder GetWPShadowOptions;
VELX_API KeyBuilder GetWPDiskOptions;

VELX_API KeyBuilder GetWPFolderOptions;
VELX_API KeyBuilder GetWPDesktopOptions;

VELX_API KeyBuilder GetWPProgramOptions;
VELX_API KeyBuilder GetWPProgramFileOptions;

VELX_API KeyBuilder GetWPPaletteOptions;
VELX_API KeyBuilder GetWPFontPaletteOptions;
VELX_API KeyBuilder GetWPColorPaletteOptions;
VELX_API KeyBuilder GetWPLaunchPadOptions;
VELX_API KeyBuilder GetTrayDockOptions;

VELX_API KeyBuilder GetPrintDestOptions;
VELX_API KeyBuilder GetWPRPrinterOptions; // also for other network objects
VELX_API KeyBuilder GetWPHostOptions;
VELX_API KeyBuilder GetWPUrlOptions;

namespace deskkit {

// Appends the key ADDTRAY for one tray of the tray bar to `setup`. `file` is the contents of the file in
// which the tray is stored. If the flags in this file say that the tray is not in use, appends nothing.
// Returns false if `file` is damaged.
VELX_TYPE bool AppendTray(std::string* setup, std::string_view file);

} // namespace deskkit
