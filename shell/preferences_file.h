// NOVAPAGE.INI, the file of the viewer's settings.
//
// All functions except UILProfileOpen and UILProfileGetInt open the file and close it again, so other
// programs can change the file in between. Errors in writing are not shown to the user.
#pragma once

#include "platform/profile/profile.h"
#include "platform/windows/types.h"
#include "support/types.h"

struct UIAppPrefs;

VELX_API HINI UILProfileOpen(); // 0 if it can't be opened

// Returns the number under `key`, or `missing` if there is no such key. Numbers are stored as 1, 2 or 4 bytes
// in little-endian order. Those of 1 or 2 bytes have no sign.
VELX_API int32_t UILProfileGetInt(HINI profile, const char* application, const char* key, int32_t missing);

// These functions read and write the keys in the viewer's own section of NOVAPAGE.INI. `missing` is the value
// for a key that does not exist.
VELX_API int32_t UILPrefGetInt(const char* key, int32_t missing);
VELX_API RTBool UILPrefSetData(const char* key, const void* data, int32_t length);
VELX_API int32_t UILPrefGetString(const char* key, const char* missing, char* buffer, int32_t size);

// Reads the viewer's preferences from NOVAPAGE.INI. `preferences` must already contain the built-in defaults,
// because some keys can be missing.
VELX_API void UILPrefsLoad(UIAppPrefs* preferences);
VELX_API void UILPrefsSave(const UIAppPrefs* preferences);

// These functions restore and save the position of a dialog's lower left corner. They return false if this is
// not possible.
VELX_API RTBool UILDialogPosRestore(const char* application, const char* key, HWND dialog);
VELX_API RTBool UILDialogPosSave(const char* application, const char* key, HWND dialog);

namespace shell {

// The section of a settings file for the positions of frames and dialogs.
inline constexpr char kPlacesApplication[] = "Tarvo Vellixa";

// Settings of the shell that are not part of the viewer's preferences (UIAppPrefs).
struct Settings {
    bool hideFindDialog = true;
    bool noHalftones = false;
    bool printToFile = false;
    bool reuseWindow = false; // a new document replaces the one in the current frame
};
Settings& TheSettings();
void LoadSettings();
// Changes Settings::printToFile, and stores it if the value is new. If viewers stored it when they quit, one
// of them could replace a newer choice of another one.
void SetPrintToFile(bool printToFile);

} // namespace shell
