// Adds the plug-in's menu items, except those whose menu the viewer lacks.
#include "viewer/menus/menus.h"
#include "docmodel/security/security.h"
#include "docmodel/text/text_select.h"
#include "plugins/web/support/dialog.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/preferences.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/texts.h"
#include "plugins/web/urlplug/commands.h"
#include "plugins/web/urlplug/dialogs.h"
#include "plugins/web/urlplug/drivers.h"
#include "plugins/web/urlplug/settings.h"
#include "plugins/web/urlplug/texts.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/startup.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"

#include <utility>

namespace urlplug {
namespace {

// --- When items are enabled ----------------------------------------------------------

constexpr RTWord kOwnsDocument = 0x8000; // permission that the document's owner has

RTBool HasDriver(RTWord) { return CurrentDriver() != nullptr; }
// Without a driver the answer is true, so that the preferences remain open to a user who has yet
// to choose one.
RTBool DriverIsFree(RTWord) {
    return !CurrentDriver() || !CurrentDriver()->Call(&NetJumpDriverProcs::isBusy);
}

// Any one of the given permissions is enough, not all of them. They are a template argument
// because Add passes 0 to each procedure of this kind. Without an open document, the item is
// disabled.
template <RTWord permissions> RTBool IsAllowed(RTWord) {
    UIDoc* doc = UIAppGetActiveDoc();
    return doc && (PDDocGetPermissions(UIDocGetPDDoc(doc)) & permissions);
}

// --- What they do --------------------------------------------------------------------

void Visit(RTWord textId) {
    // The item carries only the number of its text, so the address is read from the resources
    // again when the item is chosen.
    std::string address;
    if (PlugSupNextField(PlugSupLoadString(int(textId)), '=', 0, &address))
        NetJumpOpenURL(UIAppGetActiveDoc(), address.c_str(), nullptr);
}

std::string SelectedText(UIDoc* doc) {
    constexpr size_t kLongest = 255;
    std::string text;
    // This test also protects the cast below: the selection is a PDTextSelect only if its type is
    // Text.
    if (!doc || UIDocGetSelectionType(doc) != atom::Text) return text;
    const auto append = [](RTWord data, PDFont*, Fixed, const PDStyleColor*, const char* run,
                           int32_t length) {
        // Returning false ends the enumeration. The last run is appended whole and may exceed the
        // limit: 250 characters and a run of 20 give 270, which the final substr cuts to 255.
        return RTBool(AddressOf<std::string>(data)->append(run, size_t(length)).size() < kLongest);
    };
    PDTextSelectEnumText(AddressOf<PDTextSelect>(UIDocGetSelection(doc)), PlugSupCallback(+append),
                         WordOf(&text));
    return text.substr(0, kLongest);
}

void OpenURL(RTWord) {
    // The dialog gets the selected text, which is empty if there is no document or no selected
    // text. Nothing is opened if the dialog returns no address.
    if (const auto url = NetJumpOpenURLDialog(UIAppGetActiveDoc(), SelectedText(UIAppGetActiveDoc())))
        NetJumpOpenURL(UIAppGetActiveDoc(), url->c_str(), nullptr);
}

void EditBase(RTWord) {
    UIDoc* doc = UIAppGetActiveDoc();
    // The dialog shows the base from the catalog and not that of NetJumpGetDocBase. Otherwise,
    // confirming it would store the folder of the source URL in the document. CatalogBase needs a
    // document, which IsAllowed ensures by disabling the item without one.
    if (const auto base = NetJumpBaseURLDialog(CatalogBase(doc).value_or("")))
        RTIgnoreErrors([&] { NetJumpSetDocBase(doc, *base); });
}

// --- Where they stand ------------------------------------------------------------------

struct Item {
    const char* name;
    // The title "-" is used for separators, which have no procedures.
    std::string title;
    UIExecuteProc execute = nullptr;
    UIComputeEnabledProc enabled = nullptr;
    // This value goes to `execute` only. The procedure `enabled` gets 0 and must find what it
    // needs elsewhere.
    RTWord data = 0;
    UIMenu* submenu = nullptr;
    bool longOnly = false;
};

void Add(const UIMenuPtr& menu, const Item& item, int32_t index = kMenuAppend) {
    // Callers pass on the result of a search for a menu without testing it, so this is where the
    // items of a missing menu are dropped.
    if (!menu) return;
    const UIMenuItemPtr added(UIMenuItemNew(item.title.c_str(), item.name, item.submenu, item.longOnly, 0, 0,
                                            0, gPlugIn.extension));
    UIMenuItemSetExecuteProc(added.get(), PlugSupCallback(item.execute), item.data);
    UIMenuItemSetComputeEnabledProc(added.get(), PlugSupCallback(item.enabled), 0);
    UIMenuAddMenuItem(menu.get(), added.get(), index);
}

UIMenuPtr MenuNamed(const char* name) {
    return UIMenuPtr(UIMenubarAcquireMenuByName(UIAppGetMenubar(), name));
}

UIMenuItemPtr ItemNamed(const char* name) {
    return UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), name));
}

// The temporary item lives until the end of the whole expression, so it is still held while its
// submenu is acquired.
UIMenuPtr SubmenuOf(const char* name) { return UIMenuPtr(UIMenuItemAcquireSubmenu(ItemNamed(name).get())); }

// Returns the index of the menu item `name`, plus `offset`, or the end of the menu if there is none.
int32_t IndexOf(const UIMenuPtr& menu, const char* name, int32_t offset) {
    const int32_t index = UIMenuGetMenuItemIndex(menu.get(), ItemNamed(name).get());
    // The offset 0 places a new item in front of the one found, and 1 behind it. A missing item
    // gives kMenuAppend without the offset, which would otherwise change its meaning.
    return index < 0 ? kMenuAppend : index + offset;
}

// Adds a menu of web pages to the menu "Help". The titles and addresses of the pages are texts in the
// plug-in's resources. Pages without an address are left out, and so is an empty menu.
void AddAddresses() {
    const std::string title = PlugSupLoadString(kTextVisitMenu);
    const UIMenuPtr help = MenuNamed("Help"),
                    visit(UIMenuNew(title.c_str(), "Netjump:Visit", gPlugIn.extension));
    // A text "-" only requests a separator, and the next page that is really added puts it in.
    // Thus the menu neither begins nor ends with one, and several in a row, or pages left out
    // between them, yield a single line.
    bool separatorIsDue = false;
    const auto add = [&](const char* name, int textId) {
        const std::string text = PlugSupLoadString(textId);
        const size_t equals = text.find('=');
        if (text == "-") separatorIsDue = UIMenuGetNumMenuItems(visit.get()) > 0;
        // This skips texts without "=", such as the "-" above, and texts like "Title=" whose
        // address is empty.
        if (equals == text.npos || equals + 1 == text.size()) return;
        if (std::exchange(separatorIsDue, false)) Add(visit, {name, "-"});
        Add(visit, {name, text.substr(0, equals), Visit, HasDriver, textId});
    };
    const RTWord product = RTGetConfiguration(atom::Product);
    // The value -1 is no pointer and must be ruled out before the cast.
    const bool isPerusa = product != -1 && PlugSupStrEqual(AddressOf<const char>(product), "Perusa");
    add("Netjump:Home", isPerusa ? kTextHomeOfPerusa : kTextHomeOfOthers);
    for (int id = kTextFirstAddress; id <= kTextLastAddress; id++) add("Netjump:Visit3", id);
    // This must come before the help menu is changed, or an empty submenu and its separator would
    // appear there.
    if (UIMenuGetNumMenuItems(visit.get()) == 0) return;

    const int32_t index = IndexOf(help, "UsingExtensions", 1);
    Add(help, {.name = "Netjump:Visit1", .title = title, .enabled = HasDriver, .submenu = visit.get()},
        index);
    // The same index is used twice, so the separator pushes the menu down. If "UsingExtensions" is
    // at 4, the menu is first put at 5, then the separator takes 5 and the menu moves to 6.
    Add(help, {"Netjump:Visit2", "-"}, index);
}

// Returns the submenu "Links" of the menu "Edit". Creates this submenu, unless another plug-in has already
// done so.
UIMenuPtr LinksMenu() {
    const UIMenuPtr edit = MenuNamed("Edit");
    // An item "Links" in a different menu does not count, hence the comparison of the parents.
    if (UIMenuItemGetParentMenu(ItemNamed("Links").get()) == edit.get()) return SubmenuOf("Links");
    UIMenuPtr links(UIMenuNew("LinksSubmenu", "LinksSubmenu", gPlugIn.extension));
    Add(edit,
        {.name = "Links",
         .title = PlugSupLoadString(kTextLinksMenu),
         .submenu = links.get(),
         .longOnly = true},
        IndexOf(edit, "endObjectsEditGroup", 0));
    // If the menu "Edit" is missing, Add has done nothing. The submenu is returned all the same,
    // and the items added to it are simply not shown.
    return links;
}

void AddEditingItems() {
    // The commands that create and remove links appear only if this preference is set, since its
    // default is false. The item for the base below does not depend on it.
    if (PlugSupPrefs(kPlugSupGeneral).Flag("Create", false)) {
        const UIMenuPtr links = LinksMenu();
        Add(links, {"Netjump:CreateURLs", PlugSupLoadString(kTextCreateItem),
                    [](RTWord) { NetJumpGenerateLinks(); }, IsAllowed<kMayChange>});
        Add(links, {"Netjump:RemoveURLs", PlugSupLoadString(kTextRemoveItem),
                    [](RTWord) { NetJumpRemoveLinks(); }, IsAllowed<kMayChange>});
    }
    // Either the right to change the document or that of its owner enables this item, while the
    // two above accept only the former.
    Add(SubmenuOf("DocInfo"),
        {"Netjump:Base", PlugSupLoadString(kTextBaseItem), EditBase, IsAllowed<kMayChange | kOwnsDocument>});
}

} // namespace

void AddMenuItems() {
    Add(SubmenuOf("AboutExtensions"),
        {"Netjump:About", PlugSupLoadString(kTextAboutItem), [](RTWord) { PlugSupAboutDialog(); }});
    AddAddresses();
    // The preferences can replace the driver, so they are disabled while the current one is busy.
    Add(SubmenuOf("Prefs"), {"Netjump:Prefs", PlugSupLoadString(kTextPrefsItem),
                             [](RTWord) { NetJumpPrefsDialog(); }, DriverIsFree});
    if (PlugSupPrefs(kOpenURLSection).Flag("Enabled", false)) {
        const UIMenuPtr file = MenuNamed("File");
        Add(file, {"Netjump:OpenURL", PlugSupLoadString(kTextOpenItem), OpenURL, HasDriver},
            IndexOf(file, "Close", 1));
    }
    // Only the answer 0 leaves the editing items out.
    if (RTGetConfiguration(atom::CanEdit) != 0) AddEditingItems();
}

} // namespace urlplug
