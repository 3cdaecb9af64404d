// The text of a page: its words in each of their orders.
#include "content/words/word_finder.h"
#include "tools/fuzz/use.h"

namespace {

void UseWord(PDWordFinder* finder, const PDWord* word) {
    char text[16];
    char32_t unicode[16];
    uint16_t types[16];
    PDWordGetString(word, text, sizeof text);
    PDWordGetUnicode(word, unicode, std::size(unicode));
    PDWordGetCharacterTypes(word, types, std::size(types));
    PDWordGetNthCharCOffset(finder, word, PDWordGetLength(word) - 1);
    for (int32_t i = 0; i < PDWordGetNumQuads(word); i++) {
        FixedQuad quad;
        FixedRect box;
        PDWordGetNthQuad(word, i, &quad);
        PDWordNormalizeNthBBox(word, i, &box);
    }
    for (const PDStyle* style = PDWordGetStyles(finder, word); style; style = style->next) {
        PDStyleColor color;
        PDStyleGetColor(style, &color);
        PDStyleGetFont(style);
    }
}

} // namespace

void UseWords(PDPage* page) {
    PDWordFinder* finder = PDDocGetWordFinder(PDPageGetDoc(page), 0);
    const int32_t index = PDPageGetNumber(page);
    PDWord *first, **sorted;
    int32_t count;
    PDWordFinderAcquireWordList(finder, index, &first, &sorted, nullptr, &count);
    const AtExit release([&] { PDWordFinderReleaseWordList(finder, index); });
    for (int32_t i = 0; i < count; i++) UseWord(finder, sorted[i]);
    for (const int16_t order : {kOrderInBlocks, kOrderVertical, kOrderByPosition}) {
        const FixedPoint point = {IntToFixed(100), IntToFixed(150)};
        int16_t inside;
        PDWordFinderSetWordSortOrder(finder, index, order);
        PDWordFinderFindCursorPoint(finder, point, &inside, order == kOrderInBlocks);
        PDWordFinderFindPoint(finder, point, &inside);
    }
}
