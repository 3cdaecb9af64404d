// Highlight data, as a search engine sends it for a document:
//
//     <XML>
//     <Body units=words color=#FF8000 mode=active version=2>
//     <Highlight>
//     <loc pg=0 pos=17 len=2>
//     </Highlight>
//     </Body>
//     </XML>
//
// It only resembles XML: it is a sequence of case-insensitive words with arbitrary separators; quotes are
// part of a word. Pages and positions count from 0.
//
// Internal to plugins/web/markplug.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "plugins/web/markplug/hit_list.h"

#include <optional>
#include <string_view>

namespace markplug {

struct HighlightData {
    VelxHLSList list;
    VelxHLSUnits units = kHLSWords;
    std::optional<PDColorSpec> color;
    bool active = false;            // whether to scroll to the first hit
    std::optional<int32_t> version; // version of the word finder that the positions are for
};

// Reads highlight data for a document with `pageCount` pages. Returns nothing if it is incomplete or has no
// hits. Ignores hits with an invalid page or position.
std::optional<HighlightData> ReadHighlightData(std::string_view text, int32_t pageCount);

} // namespace markplug
