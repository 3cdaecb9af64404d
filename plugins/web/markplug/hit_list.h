// The contents of a list of hits. velxhls.h has the functions for it.
// Internal to plugins/web/markplug.
#pragma once

#include "docmodel/text/text_select.h"
#include "plugins/web/markplug/velxhls.h"

#include <set>
#include <unordered_map>
#include <vector>

struct VelxHLSList {
    struct Page {
        int32_t number;
        std::vector<PDHiliteEntry> hits; // never empty
        std::set<uint16_t> positions;    // positions of all hits, to find duplicates
        int32_t LastHit() const { return int32_t(hits.size()) - 1; }
    };

    bool Has(int32_t pageIndex, int32_t hitIndex) const {
        return size_t(pageIndex) < pages.size() && size_t(hitIndex) < pages[size_t(pageIndex)].hits.size();
    }

    RTWord clientValue = 0;
    std::vector<Page> pages;
    std::unordered_map<int32_t, int32_t> pageIndices; // indices of pages, by page number
    int32_t count = 0;
};
