// The record behind PDWordFinder.
// Internal to docmodel.
#pragma once

#include "content/words/font_text.h"
#include "content/words/style_table.h"
#include "content/words/word_list.h"
#include "docmodel/docmodel_api.h"

#include <memory>
#include <vector>

struct PDWordFinder : RTAllocated {
    // A page whose words have been found. It is evicted for the next page unless someone still uses it.
    struct Page : RTAllocated {
        int32_t number;
        int32_t uses = 0;
        bool isStale = false; // it has changed since
        bool hasComposite = false;
        int16_t order = 0;
        PDWordList words;
    };

    PDDoc* doc;
    std::vector<uint16_t> ownTypes;
    PDWordEncoding encoding;
    uint16_t flags;
    int16_t version;
    RTWord clientData;
    PDWordPageProc pageProc = nullptr;
    RTBool (*cancel)(RTWord) = nullptr;
    RTWord cancelData = 0;

    PDWFFontEntries fonts;
    PDStyleTable styles;
    PDStyle style = {}; // handed out

    std::vector<std::unique_ptr<Page>> pages; // queries refer to the last one
    int32_t changes = 0;                      // of the document; each can give words other numbers

    Page* Current() const { return pages.empty() ? nullptr : pages.back().get(); }
    PDWordList* Words() const { return pages.empty() ? nullptr : &pages.back()->words; }
};
