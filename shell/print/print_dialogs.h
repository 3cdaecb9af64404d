// The dialogs with the settings of a print job. They return false if the user cancels.
// Internal to shell.
#pragma once

#include "shell/print/print_state.h"

struct UIDoc;

namespace shell {

bool RunPrinterSetupDialog(PrintState* state, HWND owner);
bool RunPrintDialog(PrintState* state, UIDoc* doc);
bool RunPrintToFileDialog(PrintState* state, HWND owner);

} // namespace shell
