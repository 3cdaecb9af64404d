// NOVAPAGE.INI, the file of the viewer's settings.
//
// Every access opens the file and closes it again, so other programs may change it in between.
// Settings that can't be read have their defaults; write errors are not reported.
#pragma once

#include "platform/profile/profile.h"
#include "platform/windows/types.h"
#include "support/types.h"

struct UIAppPrefs;

VELX_API HINI UILProfileOpen(); // 0 if it can't be opened

// Numbers are stored as 1, 2 or 4 bytes, the lowest first, and are read without a sign.
VELX_API int32_t UILProfileGetInt(HINI profile, const char* application, const char* key, int32_t missing);

// The keys of the viewer's own application.
VELX_API int32_t UILPrefGetInt(const char* key, int32_t missing);
VELX_API RTBool UILPrefSetData(const char* key, const void* data, int32_t length);
VELX_API int32_t UILPrefGetString(const char* key, const char* missing, char* buffer, int32_t size);

// The record must hold its built-in defaults before it is loaded.
VELX_API void UILPrefsLoad(UIAppPrefs* preferences);
VELX_API void UILPrefsSave(const UIAppPrefs* preferences);

// The lower left corner of a dialog. Both return whether there was one to apply, or to save.
VELX_API RTBool UILDialogPosRestore(const char* application, const char* key, HWND dialog);
VELX_API RTBool UILDialogPosSave(const char* application, const char* key, HWND dialog);

namespace shell {

// The application that the places of frames and dialogs are stored under.
inline constexpr char kPlacesApplication[] = "Tarvo Vellixa";

// The shell's own settings, which the viewer's preferences don't have.
struct Settings {
    bool hideFindDialog = true;
    bool noHalftones = false;
    bool printToFile = false;
    bool reuseWindow = false; // a new document replaces the one in the current frame
};
Settings& TheSettings();
void LoadSettings();
void SaveSettings();

} // namespace shell
