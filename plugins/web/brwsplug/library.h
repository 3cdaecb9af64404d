// What all instances of BRWSPLUG share.
#pragma once

#include "companions/browser/plug_in_interface.h"
#include "platform/control/files/files.h"
#include "platform/control/modules/modules.h"
#include "plugins/web/link/link.h"

namespace brwsplug {

struct Library {
    const NPBrowserFunctions* browser = nullptr;
    EWHLink* link = nullptr; // the link to the viewer; null if it is not open
    int languageBase = 0;
};
inline Library gLibrary;

inline const NPBrowserFunctions& Browser() { return *gLibrary.browser; }
inline int BrowserMinorVersion() { return Browser().version & 0xFF; }
std::string UserAgent();

enum TextId {
    kTextLanguage = 1,
    kTextModal,
    kTextAboutFreeEdition,
    kTextAboutFullEdition,
    kTextNoViewer,
    kTextNoHandler,
    kTextCaption,
    kTextInternalError,
    kTextCannotPrint,
    kTextOpenThis,
    kTextOpenAuxiliary,
};
void ChooseLanguage();
std::string Text(TextId id);
void ShowError(int32_t error, HWND owner); // `error` is an error of the link

platform::Module* OwnModule();

// A temporary file, which is deleted with this object.
class TemporaryFile {
public:
    TemporaryFile();
    ~TemporaryFile();
    TemporaryFile(const TemporaryFile&) = delete;

    const std::string& Path() const { return path_; } // empty if the file could not be created
    bool Write(int32_t offset, std::string_view data);
    void Close();

private:
    std::string path_;
    platform::FileHandle file_ = 0;
};

} // namespace brwsplug
