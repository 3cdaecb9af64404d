// Functions for the host's clipboard that SDL does not have. They offer pictures to other programs, and
// report when another program has copied something. They need an X server, which many Wayland compositors
// provide, too.
//
// On X, texts are transferred here, too, because SDL can delete what another program has copied, cannot paste
// long texts, and leaves nothing to a clipboard manager.
//
// Internal to platform/windows.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace platform {

struct Pixmap;

// Puts a picture on the host's clipboard. It stays there until any program copies something else.
void OfferHostPicture(std::shared_ptr<const Pixmap> picture);

// Call this before this program puts a text on the host's clipboard. Otherwise HostPictureWasReplaced would
// report that another program has replaced the picture.
void ForgetHostPicture();

// Whether another program has replaced the picture that OfferHostPicture put on the host's clipboard. Returns
// true only once for each picture.
bool HostPictureWasReplaced();

// Calls HostClipboardChanged after each change of the host's clipboard from now on.
void FollowHostClipboard();

// Copies the text `utf8` to the host's clipboard. Returns false if there is no connection to an X server.
bool PutTextOnX(const std::string& utf8);

// Returns the text on the host's clipboard, in UTF-8. The text is empty if there is none, or if the program
// that has copied it does not answer in time. Returns nothing if there is no connection to an X server.
std::optional<std::string> TextOnX();

// Asks the clipboard manager, if there is one, to take over what this program has copied. Call this when the
// program ends, because the X server does not store what programs copy.
void LeaveHostClipboard();

} // namespace platform
