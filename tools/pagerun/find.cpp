// pagerun find: the hits of a search, once around the document. A line for each, with tabs between: the
// page, the boxes of its words in user space (left,bottom,right,top), and their text.
#include "docmodel/text_find.h"
#include "platform/control/codepage.h"
#include "tools/pagerun/opened.h"
#include "tools/pagerun/selection.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <optional>

namespace {

const std::map<std::string, uint32_t> kOptions = {{"-word", PDFindMatchWholeWord},
                                                  {"-case", PDFindMatchCase},
                                                  {"-back", PDFindReverse},
                                                  {"-all", PDFindAllOnPage},
                                                  {"-width", PDFindFoldWidth}};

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
    std::string text = SelectedText(hit);
    std::ranges::replace(text, '\n', ' ');
    printf("\t%s\n", text.c_str());
}

void SearchPage(PDFind* find, int32_t page, const std::string& text, uint32_t options) {
    PDFindSetPage(find, page);
    while (const PDTextSelectPtr hit{PDFindText(find, text.c_str(), options, 0, 0, nullptr, 0)}) {
        PrintHit(hit.get());
        if (options & PDFindAllOnPage) return;
    }
}

int Refuse(const std::string& why) {
    fprintf(stderr, "pagerun find: %s\n", why.c_str());
    return 1;
}

} // namespace

int FindText(const Arguments& arguments) {
    const std::vector<std::string>& words = arguments.words;
    uint32_t options = 0;
    std::optional<int32_t> from;
    for (size_t i = 2; i < words.size(); i++) {
        if (kOptions.contains(words[i]))
            options |= kOptions.at(words[i]);
        else if (words[i] == "-from" && i + 1 < words.size())
            from = atoi(words[++i].c_str());
        else
            return Refuse("unknown option " + words[i]);
    }
    bool isExact;
    const std::string text = platform::FromUtf8(words[1], &isExact);
    if (!isExact) return Refuse("the text has characters that the code page lacks");

    const Opened opened(arguments);
    const int32_t count = PDDocGetNumPages(opened.doc);
    if (from && (*from < 1 || *from > count)) return Refuse("there is no such page");
    const bool isReverse = options & PDFindReverse;
    const PDFindPtr find(PDFindCreate(opened.doc));
    for (int32_t i = 0, page = from.value_or(isReverse ? count : 1) - 1; i < count; i++) {
        SearchPage(find.get(), page, text, options);
        page = (page + (isReverse ? count - 1 : 1)) % count;
    }
    return 0;
}
