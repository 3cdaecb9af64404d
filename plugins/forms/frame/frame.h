// Services that all parts of the plug-in use: menu items, listeners, and whether forms may be edited.
#pragma once

#include "viewer/base/types.h"

namespace forms {

bool HostCanEdit(); // the configuration "CanEdit"
// Whether the permissions let the form of a document be changed, as opposed to filled in.
bool MayEditForm(PDDoc* doc);
bool FormsToolCanEdit(UIDoc* doc); // and the form tool is active, in a window of the viewer's own

struct MenuItemSpec {
    const char* name;
    int title; // the number of a string; negative if none
    void (*execute)(RTWord) = nullptr;
    RTBool (*enabled)(RTWord) = nullptr;
    RTBool (*marked)(RTWord) = nullptr;
    UIMenu* submenu = nullptr;
    RTWord clientData = 0;
    bool longOnly = false;
    UIIcon icon = 0;
};
struct MenuPlace {
    UIMenu* menu = nullptr; // null if there is no such item
    int32_t index = 0;
};
MenuPlace PlaceOfItem(const char* name);
void FormsAddMenuItem(UIMenu* menu, const MenuItemSpec& item, int32_t index); // or kMenuAppend
void FormsAddMenuSeparator(UIMenu* menu, int32_t index);
void AddAboutItem();

// Keep the registry in step with annotations and pages, and with the opening, saving and closing of
// documents.
void FormsRegisterTreeNotifications();
void FormsRegisterDocNotifications();

// What a host that can save hands to the listeners of PDDocWillSaveEx. The flags are those of
// objects/files/save.h.
struct PDDocSaveParams {
    int32_t size = sizeof(PDDocSaveParams);
    int32_t flags = 0;
};

} // namespace forms
