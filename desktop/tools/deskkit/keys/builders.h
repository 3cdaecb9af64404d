// The builders: each appends the keys that one kind of block stands for to a setup string. A tag that
// is missing leaves its key out.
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
VELX_API KeyBuilder GetWPRPrinterOptions; // also for the other objects of a network
VELX_API KeyBuilder GetWPHostOptions;
VELX_API KeyBuilder GetWPUrlOptions;

namespace deskkit {

// The key for one file of the tray bar; none for a tray that is not in use. False if the file is cut.
VELX_TYPE bool AppendTray(std::string* setup, std::string_view file);

} // namespace deskkit
