// The toolbar button that brings the browser to the front, and the separator behind it.
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/urlplug/commands.h"
#include "plugins/web/urlplug/drivers.h"
#include "plugins/web/urlplug/settings.h"
#include "plugins/web/urlplug/texts.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/menus/toolbar.h"

#include <utility>

namespace urlplug {
namespace {

constexpr int kButtonBitmap = 103;
constexpr int32_t kFirstVersionWithHelpTexts = 0x20002;

HBITMAP bitmap = 0;
UIToolButton *button = nullptr, *separator = nullptr;

// Without a current driver, a click on the button does nothing.
void BringBrowserForward(RTWord) {
    if (CurrentDriver()) CurrentDriver()->Call(&NetJumpDriverProcs::bringBrowserForward);
}

RTBool HasBrowser(RTWord) { return settings.application != ""; }

// The toolbar is asked each time and no flag is kept, so repeated calls of NetJumpShowToolButton
// neither add a button twice nor remove one that is absent.
bool IsOnBar(UIToolButton* which) {
    return UIToolBarGetButtonByName(UIAppGetToolBar(), UIToolButtonGetName(which));
}

} // namespace

void MakeToolButtons() {
    bitmap = PlugSupLoadBitmap(kButtonBitmap);
    separator = UIToolButtonNew(RTAtomFromString("Netjump:Separator"), 0, false, true);
    button = UIToolButtonNew(RTAtomFromString("Netjump:Mosaic"), bitmap, false, false);
    UIToolButtonSetExecuteProc(button, PlugSupCallback(BringBrowserForward), 0);
    UIToolButtonSetComputeEnabledProc(button, PlugSupCallback(HasBrowser), 0);
    if (gPlugIn.pdScreenVersion >= kFirstVersionWithHelpTexts)
        UIToolButtonSetHelpText(button, PlugSupLoadString(kTextButtonHelp).c_str());
    // The preferences must be loaded by now, because settings.toolButton decides whether the
    // button and the separator appear.
    NetJumpShowToolButton(settings.toolButton);
}

void NetJumpShowToolButton(bool show) {
    UIToolBar* toolbar = UIAppGetToolBar();
    UIToolButton* anchor = UIToolBarGetButtonByName(toolbar, RTAtomFromString("endDialogGroup"));
    // The button comes first in this list because the anchor moves on to each one that is on the
    // bar: the button is placed next to endDialogGroup, and the separator then next to the button.
    // If the button found no room, endDialogGroup remains the anchor for the separator.
    for (UIToolButton* own : {button, separator}) {
        if (!show && IsOnBar(own)) UIToolButtonRemove(own);
        if (show && !IsOnBar(own) && UIToolBarIsRoomFor(toolbar, 1, own == separator))
            UIToolBarAddButton(toolbar, own, false, anchor);
        if (IsOnBar(own)) anchor = own;
    }
}

void DestroyToolButtons() {
    // std::exchange leaves null behind, so a second call finds no button to destroy. The bitmap
    // goes last, since the button was created with it.
    for (UIToolButton** own : {&button, &separator})
        if (*own) UIToolButtonDestroy(std::exchange(*own, nullptr));
    PlugSupDeleteBitmap(std::exchange(bitmap, 0));
}

} // namespace urlplug
