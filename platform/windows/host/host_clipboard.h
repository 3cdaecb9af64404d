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

// Puts a picture on the host's clipboard, where other programs find it. The picture stays there until this
// program or another one copies something.
void OfferHostPicture(std::shared_ptr<const Pixmap> picture);

// Tells HostPictureWasReplaced that this program itself replaces the picture on the host's clipboard. Call
// this before this program copies a text.
void ForgetHostPicture();

// Returns whether another program has replaced the picture of OfferHostPicture. Returns true only once for
// each picture.
bool HostPictureWasReplaced();

// Calls HostClipboardChanged after each change of the host's clipboard from now on.
void FollowHostClipboard();

// Copies the text `utf8` to the host's clipboard. Returns false if there is no connection to an X server.
bool PutTextOnX(const std::string& utf8);

// Returns the text on the host's clipboard, in UTF-8. Returns an empty text if there is none, or if the
// program that has copied it does not answer in time. Returns nothing if there is no connection to an X
// server.
std::optional<std::string> TextOnX();

// Asks the clipboard manager, if there is one, to take over the text or picture that this program has copied.
// Call this when the program ends, because the X server does not store what was copied.
void LeaveHostClipboard();

} // namespace platform
