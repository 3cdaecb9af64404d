// The dialogs of plug-ins: a class for each, with a template among the plug-in's resources.
//
//     BaseDialog dialog(text);
//     if (dialog.RunModal()) ...
#pragma once

#include "platform/windows/controls/dialogs/dialog_window.h"

// If an operation raises an error, the error is shown and the dialog stays open.
class PlugSupDialog : public platform::DialogWindow {
public:
    explicit PlugSupDialog(int templateId) : templateId_(templateId) {}

    bool RunModal();               // owned by the active window; returns whether OK ended it
    bool LoadModeless(HWND owner); // leaves it hidden

private:
    const int templateId_;
};

// The plug-in's texts for its About box. The template is about.txt of this folder, as dialog 1000.
struct PlugSupAboutTexts {
    int releaseTag = 0, title = 78, version = 3, notice = 58;
    int firstOfLicense = 59, lastOfLicense = 62, firstOfCredits = 63, lastOfCredits = 64;
    int legalButton = 74, creditsButton = 75;
};
void PlugSupAboutDialog(const PlugSupAboutTexts& texts = {}); // shows the pointers 251 and 252 as icons
