// What SDL lacks of the host's clipboard: pictures for other programs, and news of what these copy. Both go
// by way of X, and a Wayland compositor passes them on if it also runs programs for X.
//
// Internal to platform/windows.
#pragma once

#include <memory>

namespace platform {

struct Pixmap;

void OfferHostPicture(std::shared_ptr<const Pixmap> picture); // until something else is copied
void ForgetHostPicture();                                     // we put something else there
bool HostPictureWasReplaced(); // true once, when another program has copied something
void FollowHostClipboard();    // HostClipboardChanged is called for each change from now on

} // namespace platform
