/*
 * Lets the user choose a file in the system's dialog, or finds a file by its bare name in the
 * current directory. Both functions return a path that the caller owns, or null.
 */
#include "plugins/forms/tool/dialogs.h"

#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/file_dialog.h"
#include "plugins/forms/base/text.h"
#include "plugins/web/support/windows.h"

namespace forms {

RTPathPtr FormsFileDialog(FileChoice choice) {
    constexpr int kStringFirstTitle = 94, kStringSelect = 143;
    static std::optional<POINTL> lastPlace;
    // The titles must be consecutive strings in the order of FileChoice.
    const std::string title = LoadText(kStringFirstTitle + int(choice)), button = LoadText(kStringSelect);
    FILEDLG record = {.cbSize = sizeof record,
                      .fl = choice == FileChoice::DataToExport ? FDS_SAVEAS_DIALOG : FDS_OPEN_DIALOG,
                      .pszTitle = title.c_str(),
                      .pszOKButton = button.c_str()};
    PlugSupStrCopy(record.szFullFile, choice == FileChoice::Form ? "*.pdf" : "*.fdf",
                   sizeof record.szFullFile);
    if (lastPlace)
        record.x = lastPlace->x, record.y = lastPlace->y;
    else
        record.fl |= FDS_CENTER;

    const PlugSupModal modal;
    if (!WinFileDlg(HWND_DESKTOP, WinQueryActiveWindow(), &record)) return nullptr;
    // The place is remembered even if the user cancels.
    lastPlace = {record.x, record.y};
    return RTPathPtr(record.lReturn == DID_OK ? RTPathFromPlatformPath(record.szFullFile) : nullptr);
}

RTPathPtr FindInCurrentDirectory(const std::string& name) {
    if (name.empty() || name.find_first_of("\\/:*?") != name.npos) return nullptr;
    RTPathPtr path(RTPathFromPlatformPath(name.c_str()));
    // Opening the file for reading is the test; the temporary pointer closes it again at once. An
    // error only means that there is no usable file.
    const bool opens = path && !RTTry([&] { RTFilePtr(RTFileOpen(nullptr, path.get(), kFileRead)); });
    return opens ? std::move(path) : nullptr;
}

} // namespace forms
