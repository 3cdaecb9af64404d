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
    bool active = false;            // the first hit is to be brought into view
    std::optional<int32_t> version; // of the word finder that the positions were made with
};

// Nothing unless the data is complete and has a hit. Hits that can't be in a document of so many pages
// are left out.
std::optional<HighlightData> ReadHighlightData(std::string_view text, int32_t pageCount);

} // namespace markplug
