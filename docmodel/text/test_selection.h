// For tests. Makes selections on pages of text, and returns what they contain.
#pragma once

#include "docmodel/text/text_select.h"
#include "docmodel/words/test_words.h"

// Base for tests that compare selections by their word ranges or their text. The pointers it
// returns own their pages and selections.
class SelectionTest : public WordsTest {
protected:
    using Ranges = std::vector<PDTextSelectRange>;

    PDPagePtr Page(int32_t number = 0) { return PDPagePtr(PDDocAcquirePage(doc, number)); }

    // By default, selects the whole page. The acquired page is a temporary, which is held until
    // the selection has been created.
    PDTextSelectPtr Select(const Ranges& ranges = {{0, kToEndOfPage, 0, 0}}, int32_t page = 0) {
        return PDTextSelectPtr(
            PDTextSelectCreateRanges(Page(page).get(), ranges.data(), int32_t(ranges.size())));
    }

    static Ranges RangesOf(const PDTextSelectPtr& selection) {
        Ranges ranges(size_t(PDTextSelectGetRangeCount(selection.get())));
        for (size_t i = 0; i < ranges.size(); i++)
            PDTextSelectGetRange(selection.get(), int32_t(i), &ranges[i]);
        return ranges;
    }

    // Returns the text of a selection, with `mark` after each run.
    static std::string Copy(const PDTextSelectPtr& selection, const char* mark = "") {
        // The callback gets only one number as its client data, so the mark and the collected text
        // travel together behind one pointer.
        struct Copied {
            const char* mark;
            std::string text;
        } copied = {mark, ""};
        // The lambda captures nothing, since only then does it convert to a plain function
        // pointer.
        const PDTextSelectEnumTextProc append = [](RTWord data, PDFont*, Fixed, const PDStyleColor*,
                                                   const char* text, int32_t length) -> RTBool {
            auto* to = reinterpret_cast<Copied*>(data);
            to->text.append(text, size_t(length)).append(to->mark);
            return true;
        };
        PDTextSelectEnumText(selection.get(), append, reinterpret_cast<RTWord>(&copied));
        return copied.text;
    }
};
