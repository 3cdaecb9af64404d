#include "shell/language.h"

#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/window.h"

namespace shell {

namespace {
platform::Module* language = nullptr;
}

bool LoadLanguage() {
    language = platform::LoadModule("LOCALEPM");
    if (!language)
        WinMessageBox(HWND_DESKTOP, WinQueryActiveWindow(),
                      "Error in dynamic link library LOCALEPM.DLL, rc=0x2", "Vellixa", 0,
                      MB_ERROR | MB_CANCEL | MB_MOVEABLE);
    return language;
}

platform::Module* LanguageModule() { return language; }

std::string Text(TextId id) { return language ? platform::LoadText(language, id) : std::string(); }

} // namespace shell
