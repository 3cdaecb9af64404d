// Menu items, and whether a form may be edited.
#include "viewer/menus/menus.h"
#include "docmodel/security/security.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/registry.h"
#include "plugins/web/support/dialog.h"
#include "plugins/web/support/plug_in.h"
#include "support/startup.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/tools/tool.h"

namespace forms {
namespace {

// Builds the plug-in's menu items and decides whether a form may be edited. A MenuItemSpec goes
// through MenuTitle, which loads and adapts its text, to AddItem, which creates the viewer's item,
// connects the callbacks and puts the item into the menu; separators skip MenuTitle. The questions
// about editing build on each other: FormsToolCanEdit adds conditions about the window and the
// active tool to the answer of MayEditForm.
constexpr int kStringAboutItem = 145;

void FormsAboutExecute(RTWord) {
    PlugSupAboutDialog({.releaseTag = 0,
                        .title = 154,
                        .version = 10,
                        .notice = 11,
                        .firstOfLicense = 12,
                        .lastOfLicense = 14,
                        .firstOfCredits = 15,
                        .lastOfCredits = 17,
                        .legalButton = 144,
                        .creditsButton = 140});
}

// Returns the title of a menu item. In the plug-in's texts, a tilde marks the underlined letter. The viewer's
// menus need an ampersand instead.
std::string MenuTitle(int id) {
    // A negative number means that there is no title, and is not looked up.
    std::string title = id < 0 ? "" : LoadText(id);
    // Replaces every tilde, so "~Print" becomes "&Print". A title therefore cannot show a tilde
    // itself.
    std::ranges::replace(title, '~', '&');
    return title;
}

// Takes the title apart from `spec`, because a separator's title is not one of the plug-in's
// texts. All three callbacks get the same `spec.clientData`.
void AddItem(UIMenu* menu, const std::string& title, const MenuItemSpec& spec, int32_t index) {
    const UIMenuItemPtr item(UIMenuItemNew(title.c_str(), spec.name, spec.submenu, spec.longOnly, 0, 0,
                                           spec.icon, gPlugIn.extension));
    if (spec.execute) UIMenuItemSetExecuteProc(item.get(), PlugSupCallback(spec.execute), spec.clientData);
    if (spec.enabled)
        UIMenuItemSetComputeEnabledProc(item.get(), PlugSupCallback(spec.enabled), spec.clientData);
    if (spec.marked)
        UIMenuItemSetComputeMarkedProc(item.get(), PlugSupCallback(spec.marked), spec.clientData);
    UIMenuAddMenuItem(menu, item.get(), index);
}

} // namespace

bool HostCanEdit() { return RTGetConfiguration(names::CanEdit) != 0; }

bool MayEditForm(PDDoc* doc) {
    const FormsDocRecord* record = FindDocRecord(doc);
    // A document without a record is not refused here. A record that is marked as dead refuses,
    // whatever the permissions are.
    if (!doc || (record && record->dead)) return false;
    constexpr int32_t kNeeded = kMayChange | kMayAnnotate;
    const int32_t permissions = PDDocGetPermissions(doc);
    // Without kMayDoAll, both other permissions are needed: kMayChange alone leaves only
    // kMayChange after the mask, which is not equal to kNeeded.
    return (permissions & kMayDoAll) || (permissions & kNeeded) == kNeeded;
}

bool FormsToolCanEdit(UIDoc* doc) {
    return doc && !UIDocIsExternal(doc) && UIToolGetType(UIAppGetActiveTool()) == names::Widget &&
           MayEditForm(UIDocGetPDDoc(doc));
}

MenuPlace PlaceOfItem(const char* name) {
    const UIMenuItemPtr item(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), name));
    UIMenu* menu = item ? UIMenuItemGetParentMenu(item.get()) : nullptr;
    // Index 0 is also a real position, so callers must check `menu` before they use the index.
    return {menu, menu ? UIMenuGetMenuItemIndex(menu, item.get()) : 0};
}

void FormsAddMenuItem(UIMenu* menu, const MenuItemSpec& item, int32_t index) {
    AddItem(menu, MenuTitle(item.title), item, index);
}

void FormsAddMenuSeparator(UIMenu* menu, int32_t index) {
    AddItem(menu, "-", {.name = "VelxForm:Separator", .title = -1}, index);
}

void AddAboutItem() {
    const UIMenuItemPtr holder(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), "AboutExtensions"));
    const UIMenuPtr menu(UIMenuItemAcquireSubmenu(holder.get()));
    // Without the viewer's menu for such items, the about box gets no item.
    if (!menu) return;
    const MenuItemSpec about = {"VelxForm:About", kStringAboutItem, FormsAboutExecute,
                                [](RTWord) -> RTBool { return true; }};
    FormsAddMenuItem(menu.get(), about, kMenuAppend);
}

} // namespace forms
