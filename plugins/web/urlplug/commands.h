// The plug-in's menu items and toolbar buttons.
// Internal to plugins/web/urlplug.
#pragma once

namespace urlplug {

void AddMenuItems();

void MakeToolButtons();
void NetJumpShowToolButton(bool show);
void DestroyToolButtons();

// For a range of pages of the active document, which the user chooses. Both need a document model that
// can add and remove annotations.
void NetJumpGenerateLinks(); // over the URLs in the text
void NetJumpRemoveLinks();

} // namespace urlplug
