// Functions for the host's clipboard that SDL does not have. They offer pictures to other programs, and
// report when those have copied something. They use an X server. On Wayland, this works only if the
// compositor can also run programs for X.
//
// On X, texts are transferred here, too. SDL deletes what another program has copied if that program does not
// answer within a second. It cannot paste long texts, and leaves nothing to a clipboard manager.
//
// Internal to platform/windows.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace platform {

struct Pixmap;

// Offers a picture to other programs, until something else is copied.
void OfferHostPicture(std::shared_ptr<const Pixmap> picture);

// Call this when this program copies something else, so that HostPictureWasReplaced does not report it.
void ForgetHostPicture();

// Returns whether another program has replaced the picture of OfferHostPicture. Returns true only once for
// each picture.
bool HostPictureWasReplaced();

// Has HostClipboardChanged called after each change of the clipboard from now on.
void FollowHostClipboard();

// Copies a text, which is in UTF-8. Returns false if there is no connection to an X server.
bool PutTextOnX(const std::string& utf8);

// Returns the text on the clipboard, in UTF-8. Returns an empty text if the program that has copied it does
// not answer in time, and nothing if there is no connection to an X server.
std::optional<std::string> TextOnX();

// Gives what this program has copied to the clipboard manager, if there is one. Call this when the program
// ends, because X then forgets what it has copied.
void LeaveHostClipboard();

} // namespace platform
