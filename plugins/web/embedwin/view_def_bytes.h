// A view definition as the browser keeps it for a page of its history: kEWHViewDefSize bytes.
#pragma once

#include "objects/object.h"
#include "viewer/doc/view_def.h"

#include <optional>
#include <string>
#include <string_view>

namespace embedwin {

std::string EncodeViewDef(const UIDocViewDef& view);

// The frame and the active bead are left out: the one is the browser's to say, and the other belonged to a
// document that is closed. Nothing for bytes that are no view.
std::optional<UIDocViewDef> DecodeViewDef(std::string_view bytes);

} // namespace embedwin
