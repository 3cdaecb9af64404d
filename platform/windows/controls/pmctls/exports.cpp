// PMCTLS exports the color dialog by number, for programs that load the library only when they need it.
#include "platform/control/modules/modules.h"
#include "platform/windows/controls/dialogs/color_dialog.h"

VELX_ORDINALS = {
    {293, reinterpret_cast<void*>(WinDefColorDlgProc)}, {294, reinterpret_cast<void*>(WinColorDlg)}, {}};
