// The base class for the dialogs of plug-ins. Each dialog has a class of its own, here BaseDialog, and a
// template in the plug-in's resources.
//
//     BaseDialog dialog(text);
//     if (dialog.RunModal()) ...
#pragma once

#include "platform/windows/controls/dialogs/dialog_window.h"

// A dialog of a plug-in. If an error occurs while the dialog handles a message, the error is shown, and the
// dialog stays open.
class PlugSupDialog : public platform::DialogWindow {
public:
    explicit PlugSupDialog(int templateId) : templateId_(templateId) {}

    // Shows the dialog in front of the active window. Returns whether the user has closed it with OK.
    bool RunModal();
    bool LoadModeless(HWND owner); // creates the dialog, but doesn't show it

private:
    const int templateId_;
};

// The identifiers of the texts in a plug-in's About box. The plug-in's resources must include about.txt from
// this folder as dialog 1000.
struct PlugSupAboutTexts {
    int releaseTag = 0, title = 78, version = 3, notice = 58;
    int firstOfLicense = 59, lastOfLicense = 62, firstOfCredits = 63, lastOfCredits = 64;
    int legalButton = 74, creditsButton = 75;
};
// Shows the About box of the plug-in, which has a page with the license and a page with the credits. Each
// page has an icon. These icons are the mouse pointers 251 (license) and 252 (credits) from the plug-in's
// resources.
void PlugSupAboutDialog(const PlugSupAboutTexts& texts = {});
