// Menu items, listeners, and whether forms may be edited.
#pragma once

#include "viewer/base/types.h"

namespace forms {

bool HostCanEdit(); // whether the host program can edit documents
// Whether the document's permissions allow changes to the form itself, not only to its values.
bool MayEditForm(PDDoc* doc);
// Whether the user can edit the form now: MayEditForm allows it, the form tool is active, and the document is
// not in a browser.
bool FormsToolCanEdit(UIDoc* doc);

struct MenuItemSpec {
    const char* name;
    int title; // the number of a text in locale/strings.txt; negative if none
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
void FormsAddMenuItem(UIMenu* menu, const MenuItemSpec& item, int32_t index); // `index` may be kMenuAppend
void FormsAddMenuSeparator(UIMenu* menu, int32_t index);
void AddAboutItem();

// These functions register callbacks that update the registry of fields when annotations and pages change,
// and when documents are opened, saved and closed.
void FormsRegisterTreeNotifications();
void FormsRegisterDocNotifications();

// The data that the notification PDDocWillSaveEx passes to its listeners. This viewer cannot save forms, and
// never sends the notification. It would come from a program that uses this plug-in and can save documents.
// `flags` has the flags of objects/files/save.h.
struct PDDocSaveParams {
    int32_t size = sizeof(PDDocSaveParams);
    int32_t flags = 0;
};

} // namespace forms
