// pagerun find: prints a line for each match in a document or, with -all, for each page with matches. Tabs
// separate the page number, the boxes of the words in user space (left,bottom,right,top), and the text.
#include "docmodel/text/text_find.h"
#include "platform/control/text/code_page.h"
#include "tools/pagerun/opened.h"
#include "tools/pagerun/output.h"
#include "tools/pagerun/selection.h"

#include <cstdio>
#include <map>
#include <optional>

namespace {

// Maps a switch to its bit in the search options. -from is absent because a page number follows
// it, which FindText reads itself.
const std::map<std::string, uint32_t> kOptions = {{"-word", PDFindMatchWholeWord},
                                                  {"-case", PDFindMatchCase},
                                                  {"-back", PDFindReverse},
                                                  {"-all", PDFindAllOnPage}};

void PrintHit(PDTextSelect* hit) {
    printf("%d\t", PDTextSelectGetPage(hit) + 1);
    const PDTextSelectEnumQuadProc print = [](RTWord, int32_t, const FixedQuad* quad) -> RTBool {
        FixedRect box;
        FixedQuadToEnclosingRect(quad, &box);
        printf("%.1f,%.1f,%.1f,%.1f ", FixedToDouble(box.left), FixedToDouble(box.bottom),
               FixedToDouble(box.right), FixedToDouble(box.top));
        return true;
    };
    PDTextSelectEnumQuads(hit, print, 0);
    printf("\t%s\n", OneLine(SelectedText(hit)).c_str());
}

// The loop owns the current selection, and the search of the page ends when PDFindText returns
// null. With -all one selection stands for the whole page, so the first hit is enough.
void SearchPage(PDFind* find, int32_t page, const std::string& text, uint32_t options) {
    PDFindSetPage(find, page);
    while (const PDTextSelectPtr hit{PDFindText(find, text.c_str(), options, 0, 0, nullptr, 0)}) {
        PrintHit(hit.get());
        if (options & PDFindAllOnPage) return;
    }
}

} // namespace

int FindText(const Arguments& arguments) {
    const std::vector<std::string>& words = arguments.words;
    uint32_t options = 0;
    std::optional<std::string> from;
    // Words 0 and 1 are the file and the text. A -from at the end has no page after it and counts
    // as a wrong call.
    for (size_t i = 2; i < words.size(); i++) {
        if (kOptions.contains(words[i]))
            options |= kOptions.at(words[i]);
        else if (words[i] == "-from" && i + 1 < words.size())
            from = words[++i];
        else
            return kCalledWrongly;
    }
    bool isExact;
    const std::string text = platform::FromUtf8(words[1], &isExact);
    if (!isExact) return Complain("the text has characters that the code page lacks");

    const Opened opened(arguments);
    const int32_t count = PDDocGetNumPages(opened.doc);
    const bool isReverse = options & PDFindReverse;
    const PDFindPtr find(PDFindCreate(opened.doc));
    int32_t page = from ? opened.PageIndex(*from) : isReverse ? count - 1 : 0;
    int result = kDone;
    for (int32_t i = 0; i < count; i++) {
        // Catches the error of this page alone, so that the remaining pages are still searched and
        // the failure shows in the exit code.
        const RTErrorCode error = RTTry([&] { SearchPage(find.get(), page, text, options); });
        if (error) result = ComplainOfPage(page, error);
        // Adding count - 1 steps back one page without a negative remainder: with 5 pages, page 0
        // leads to (0 + 4) % 5 = 4. The search thus wraps around and visits each page once,
        // wherever it began.
        page = (page + (isReverse ? count - 1 : 1)) % count;
    }
    return result | opened.ComplainOfBlank({0, count - 1});
}
