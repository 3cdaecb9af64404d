// The pages Display, Monitors and Trays in the settings notebook of the bar. Changes take effect at once.
// Undo and Cancel restore the settings from before the notebook was opened.
#pragma once

#include "platform/windows/types.h"

namespace traybar {

MRESULT SettingsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT MonitorsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT TraysDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2);

} // namespace traybar
