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
    // A page whose words have been found. It is removed when the words of another page are needed, unless
    // somebody still uses it.
    struct Page : RTAllocated {
        int32_t number;
        // The number of times that the page was acquired and not yet released. If the page has changed
        // meanwhile, the lists of its old and its new words share this number, because a release does not
        // tell which list was used.
        std::shared_ptr<int32_t> uses;
        bool isStale = false; // the page or one in front of it has changed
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
    PDStyle style = {}; // the result of PDWordGetStyles

    std::vector<std::unique_ptr<Page>> pages; // functions without a page number use the last one
    int32_t changes = 0;                      // how often pages of the document have changed

    Page* Current() const { return pages.empty() ? nullptr : pages.back().get(); }
    PDWordList* Words() const { return pages.empty() ? nullptr : &pages.back()->words; }
};
