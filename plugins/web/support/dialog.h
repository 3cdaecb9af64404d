// The dialogs of plug-ins: a class for each, with a template among the plug-in's resources.
//
//     BaseDialog dialog(text);
//     if (dialog.RunModal()) ...
#pragma once

#include "platform/windows/controls/dialogs/dialog.h"

#include <string>

class PlugSupDialog {
public:
    explicit PlugSupDialog(int templateId) : templateId_(templateId) {}
    virtual ~PlugSupDialog(); // takes the window with it
    PlugSupDialog(const PlugSupDialog&) = delete;

    bool RunModal();               // owned by the active window; returns whether OK ended it
    bool LoadModeless(HWND owner); // leaves it hidden
    HWND Window() const { return window_; }

protected:
    // If one of these raises an error, the error is shown and the dialog stays open.
    virtual void Init() {}                   // all controls are there, and nothing is shown yet
    virtual bool Accept() { return true; }   // OK was pressed; returns whether the dialog closes
    virtual void Cancel();                   // closes it; also for Esc and the frame's button
    virtual void Command(uint32_t /*id*/) {} // any other push button
    virtual void Notify(uint32_t /*id*/, uint16_t /*notification*/) {} // of a control
    virtual void BackgroundClicked() {}

    HWND Item(uint32_t id) const { return WinWindowFromID(window_, id); }
    MRESULT Send(uint32_t id, uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0) const;
    std::string Text(uint32_t id) const;
    void SetText(uint32_t id, const std::string& text) const;
    bool Checked(uint32_t id) const { return WinQueryButtonCheckstate(window_, id) != 0; }
    void Check(uint32_t id, bool checked) const { WinCheckButton(window_, id, checked); }
    void Enable(uint32_t id, bool enabled) const { WinEnableControl(window_, id, enabled); }
    void Show(uint32_t id, bool shown) const { WinShowWindow(Item(id), shown); }
    void AddRow(uint32_t id, const std::string& text) const; // at the end of a list

private:
    static MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
    bool Handle(uint32_t message, MPARAM mp1);

    const int templateId_;
    HWND window_ = 0;
};

// The plug-in's texts for its About box. The template is about.txt of this folder, as dialog 1000.
struct PlugSupAboutTexts {
    int releaseTag = 0, title = 78, version = 3, notice = 58;
    int firstOfLicense = 59, lastOfLicense = 62, firstOfCredits = 63, lastOfCredits = 64;
    int legalButton = 74, creditsButton = 75;
};
void PlugSupAboutDialog(const PlugSupAboutTexts& texts = {}); // shows the pointers 251 and 252 as icons
