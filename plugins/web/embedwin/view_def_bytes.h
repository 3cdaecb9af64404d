// Converts a view definition to the kEWHViewDefSize bytes that a browser keeps for each page of its history,
// and back.
#pragma once

#include "objects/object.h"
#include "viewer/doc/view_def.h"

#include <optional>
#include <string>
#include <string_view>

namespace embedwin {

std::string EncodeViewDef(const UIDocViewDef& view);

// Returns the view definition that EncodeViewDef has converted to `bytes`, or nothing if the bytes are not
// valid. The result has no window frame, because the browser determines the frame. It has no active article
// bead either, because the bead belonged to the closed document.
std::optional<UIDocViewDef> DecodeViewDef(std::string_view bytes);

} // namespace embedwin
