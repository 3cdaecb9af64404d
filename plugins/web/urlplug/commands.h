// The plug-in's menu items and toolbar buttons.
// Internal to plugins/web/urlplug.
#pragma once

namespace urlplug {

void AddMenuItems();

void MakeToolButtons();
void NetJumpShowToolButton(bool show);
void DestroyToolButtons();

// These functions let the user choose pages of the active document, and change these pages. They need a host
// that can change annotations.
void NetJumpGenerateLinks(); // adds a link over each URL in the text
void NetJumpRemoveLinks();

} // namespace urlplug
