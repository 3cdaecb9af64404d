// The About box of a plug-in, with pages for the license and the credits.
#include "platform/windows/controls/static.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "plugins/web/support/dialog.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/windows.h"

namespace {

constexpr int kAboutTemplate = 1000, kLicenseIcon = 251, kCreditsIcon = 252;
enum : uint32_t {
    kPageButton = 1012,
    kReleaseTag = 1019,
    kLicense = 1022,
    kVersion = 1251,
    kNotice = 1252,
    kCredits = 1253,
    kIcon = 1260,
};

// Joins a long text that is split over consecutive string resources; by default the license is 59
// to 62, so four strings. Nothing is put between them, so any line break must be in the strings
// themselves. The result is empty if `last` is less than `first`.
std::string Joined(int first, int last) {
    std::string text;
    for (int id = first; id <= last; id++) text += PlugSupLoadString(id);
    return text;
}

// Init fills the texts of both pages once. After that, `credits_` alone decides which page
// ShowPage makes visible, and Command flips it.
class AboutDialog : public PlugSupDialog {
public:
    explicit AboutDialog(const PlugSupAboutTexts& texts) : PlugSupDialog(kAboutTemplate), texts_(texts) {}
    // The icons are loaded with the object and belong to it. The dialog's control only borrows
    // their handles, so they are destroyed after RunModal has returned.
    ~AboutDialog() override {
        PlugSupDestroyPointer(licenseIcon_);
        PlugSupDestroyPointer(creditsIcon_);
    }

private:
    void Init() override {
        WinSetWindowText(Window(), PlugSupLoadString(texts_.title).c_str());
        PlugSupSetDialogFont(Window(), true);
        PlugSupSetDialogFont(Item(kVersion).Window(), false);
        Item(kVersion).SetText(PlugSupLoadString(texts_.version));
        Item(kNotice).SetText(PlugSupLoadString(texts_.notice));
        Item(kLicense).SetText(Joined(texts_.firstOfLicense, texts_.lastOfLicense));
        Item(kCredits).SetText(Joined(texts_.firstOfCredits, texts_.lastOfCredits));
        // License and credits have the same position, because only one of them is visible.
        SWP place;
        WinQueryWindowPos(Item(kLicense).Window(), &place);
        WinSetWindowPos(Item(kCredits).Window(), 0, place.x, place.y, place.cx, place.cy,
                        SWP_MOVE | SWP_SIZE);
        ShowPage();
        PlugSupCentreWindow(Window());
    }

    void Command(uint32_t id) override {
        if (id != kPageButton) return;
        credits_ = !credits_;
        ShowPage();
        const std::string tag = PlugSupLoadString(texts_.releaseTag);
        const bool controlIsDown = WinGetKeyState(VK_CTRL) & 0x8000;
        // A tag that begins with "R" appears only if Ctrl is held down while the button is
        // pressed; other tags appear at the first press. Later presses don't take the tag away
        // again.
        if (controlIsDown || !tag.starts_with('R')) Item(kReleaseTag).SetText(tag);
    }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message == WM_BUTTON1UP) Cancel();
        return PlugSupDialog::Handle(message, mp1, mp2);
    }

    void ShowPage() {
        Item(kLicense).Show(!credits_);
        Item(kCredits).Show(credits_);
        Item(kIcon).Send(SM_SETHANDLE, credits_ ? creditsIcon_ : licenseIcon_);
        // The button names the page it leads to, not the one in view. "~" marks the next character
        // as the mnemonic; it is added here for the credits text only.
        Item(kPageButton)
            .SetText(credits_ ? PlugSupLoadString(texts_.legalButton)
                              : "~" + PlugSupLoadString(texts_.creditsButton));
    }

    const PlugSupAboutTexts texts_;
    const HPOINTER licenseIcon_ = PlugSupLoadPointer(kLicenseIcon);
    const HPOINTER creditsIcon_ = PlugSupLoadPointer(kCreditsIcon);
    bool credits_ = false;
};

} // namespace

void PlugSupAboutDialog(const PlugSupAboutTexts& texts) { AboutDialog(texts).RunModal(); }
