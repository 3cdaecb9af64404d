// The pages Display, Monitors and Trays of the bar's settings. What is changed there takes effect at once;
// Undo and Cancel go back to what was set when the notebook opened.
#pragma once

#include "platform/windows/types.h"

namespace traybar {

MRESULT SettingsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT MonitorsDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT TraysDlgProc(HWND page, uint32_t message, MPARAM mp1, MPARAM mp2);

} // namespace traybar
