// What SDL lacks of the host's clipboard: pictures for other programs, and news of what these copy. Both go
// by way of X, and a Wayland compositor passes them on if it also runs programs for X.
//
// On X texts go this way, too. SDL empties the clipboard of a program that does not answer within a second,
// can't paste long texts, and leaves nothing to a clipboard manager.
//
// Internal to platform/windows.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace platform {

struct Pixmap;

void OfferHostPicture(std::shared_ptr<const Pixmap> picture); // until something else is copied
void ForgetHostPicture();                                     // we put something else there
bool HostPictureWasReplaced(); // true once, when another program has copied something
void FollowHostClipboard();    // HostClipboardChanged is called for each change from now on

// In UTF-8. Without an X server these return false and nothing.
bool PutTextOnX(const std::string& utf8);
std::optional<std::string> TextOnX(); // empty if the program that has copied it does not answer in time

// X forgets what a program has copied when that ends. If there is a clipboard manager, it takes that over.
void LeaveHostClipboard();

} // namespace platform
