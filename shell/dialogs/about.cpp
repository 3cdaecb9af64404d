// The About box and the start-up screen, which use the same dialog template.
#include "docmodel/startup.h"
#include "graphics/drawlib.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/paint.h"
#include "print/fonts/font_manager.h"
#include "shell/dialogs/dialog.h"
#include "shell/dialogs/runners.h"
#include "shell/dialogs/splash.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "viewer/base/strings.h"

#include <memory>

namespace shell {

namespace {

using viewer::Format;

// --- The versions of the program's parts -------------------------------------------------------

std::string ViewerVersion() { return Format(Text(kTextViewerVersion), {Text(kTextVersion) + "May 16 1997"}); }

std::string GraphicsVersion() {
    return Format(Text(kTextGraphicsVersion), {DRWVersion() >> 16 & 0x7FFF, int16_t(DRWVersion())});
}

std::string FontManagerVersion() {
    char version[kXOVVersionSize] = "";
    WFGetXOVVersion(version);
    return Format(Text(WFUsingSystemXOV() ? kTextSystemFontManager : kTextBuiltInFontManager), {version});
}

std::string DocumentModelVersion() {
    int16_t major = 0, minor = 0;
    PDGetVersion(&major, &minor);
    return Format(Text(kTextDocumentLibraryVersion), {major, minor}) + " " + PDGetDevelopmentVersion();
}

constexpr std::string (*kVersions[])() = {ViewerVersion, GraphicsVersion, FontManagerVersion,
                                          DocumentModelVersion};

// --- The dialogs -------------------------------------------------------------------------------

class AboutDialog : public ShellDialog {
public:
    AboutDialog() : ShellDialog(kTemplate) {}

    void Init() override {
        DialogPlace(this);
        Fill();
    }

    void Command(uint32_t id) override {
        if (id == kNextVersion) Item(kVersion).SetText(kVersions[presses_++ % std::size(kVersions)]());
    }

    void ButtonClicked(uint32_t) override { Dismiss(0); } // a click on the banner closes the box

    void ButtonPaint(uint32_t, const USERBUTTON& button) override {
        const HBITMAP banner = GpiLoadBitmap(button.hps, LanguageModule(), kBanner);
        BITMAPINFOHEADER2 size;
        if (!GpiQueryBitmapInfoHeader(banner, &size)) return;
        const RECTL room = Item(DID_OK).Rect();
        const POINTL corner = {(room.xRight - size.cx) / 2, (room.yTop - size.cy) / 2};
        GpiDrawIconBitmap(button.hps, banner, &corner, true);
        GpiDeleteBitmap(banner);
    }

protected:
    enum : uint32_t { kOwnLines = 228, kProgress = 233, kNextVersion = 240, kVersion = 254, kMotto = 403 };

    void Fill() {
        constexpr uint32_t kWhiteRGB = 0xFFFFFF;
        WinSetPresParam(Window(), PP_BACKGROUNDCOLOR, &kWhiteRGB, sizeof kWhiteRGB);
        Item(kMotto).SetText(Text(kTextMotto));
        for (uint32_t line = 0; line < kOwnLineCount; line++) {
            char text[256];
            UILPrefGetString(Format(Text(kTextKeyOfAboutLine), {line + 1}).c_str(), "", text, sizeof text);
            Item(kOwnLines + line).SetLabel(text);
        }
    }

private:
    static constexpr int kTemplate = 100, kBanner = 100;
    static constexpr uint32_t kOwnLineCount = 3;

    size_t presses_ = 0;
};

class SplashScreen : public AboutDialog {
public:
    void Init() override {
        DialogCenter(this);
        Fill();
        WinSetWindowText(Window(), Text(kTextApplicationTitle).c_str());
        Item(kNextVersion).Show(false);
        Item(DID_CANCEL).Show(false);
    }

    void ShowProgress(const char* text) {
        Item(kProgress).SetLabel(text);
        WinUpdateWindow(Window());
    }
};

std::unique_ptr<SplashScreen> splash;

} // namespace

bool OpenSplash() {
    splash = std::make_unique<SplashScreen>();
    if (!DialogLoadModeless(splash.get(), HWND_DESKTOP)) {
        CloseSplash();
        return false;
    }
    splash->BringToFront();
    WinUpdateWindow(splash->Window());
    return true;
}

void SetSplashProgress(const char* text) {
    if (splash && text) splash->ShowProgress(text);
}

void CloseSplash() { splash.reset(); }

} // namespace shell

UIDialogResult WIN_About() {
    shell::AboutDialog dialog;
    return DialogRunModal(&dialog);
}

UIDialogResult WIN_Startup() { return UIDlgAbout(); }
