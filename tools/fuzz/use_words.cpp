// Reads the words of a page in several orders, and searches, selects and copies them.
#include "content/words/word_finder.h"
#include "docmodel/text/text_find.h"
#include "docmodel/text/text_rtf.h"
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

void UseOrders(PDWordFinder* finder, int32_t index) {
    for (const int16_t order : {kOrderVertical, kOrderByPosition}) {
        const FixedPoint point = {IntToFixed(100), IntToFixed(150)};
        int16_t inside;
        PDWordFinderSetWordSortOrder(finder, index, order);
        PDWordFinderFindCursorPoint(finder, point, &inside, order == kOrderVertical);
        PDWordFinderFindPoint(finder, point, &inside);
    }
}

void UseSelection(PDTextSelect* selection) {
    if (!selection) return;
    const PDTextSelectPtr held(selection);
    FixedRect box;
    PDHiliteEntry entries[4];
    PDTextSelectGetBoundingRect(selection, &box);
    PDTextSelectGetHiliteList(selection, entries, std::size(entries));
    PDTextSelectEnumQuads(selection, GoOn, 0);

    PDTextSelectRTFContext rtf;
    PDTextSelectCopyRTFBegin(&rtf, selection);
    const AtExit end([&] { PDTextSelectCopyRTFEnd(&rtf); });
    const PDTextSelectEnumTextProc collect = [](RTWord context, auto... run) {
        return PDTextSelectCopyRTFCollect(reinterpret_cast<PDTextSelectRTFContext*>(context), run...);
    };
    PDTextSelectEnumText(selection, collect, reinterpret_cast<RTWord>(&rtf));
    PDTextSelectCopyRTFCopy(&rtf);
}

void Find(PDPage* page, const char* text, uint32_t options) {
    const PDFindPtr find(PDFindCreate(PDPageGetDoc(page)));
    PDFindSetPage(find.get(), PDPageGetNumber(page));
    UseSelection(PDFindText(find.get(), text, options, 0, 0, nullptr, 0));
}

} // namespace

void UseWords(PDPage* page) {
    const FixedRect dragged = {0, IntToFixed(600), IntToFixed(200), IntToFixed(140)};
    const PDHiliteEntry characters = {3, 20};
    PDWordFinder* finder = PDDocGetWordFinder(PDPageGetDoc(page), 0);
    const int32_t index = PDPageGetNumber(page);
    PDWord *first, **sorted;
    int32_t count;
    PDWordFinderAcquireWordList(finder, index, &first, &sorted, nullptr, &count);
    const AtExit release([&] { PDWordFinderReleaseWordList(finder, index); });
    for (int32_t i = 0; i < count; i++) UseWord(finder, sorted[i]);
    TryEach([&] { UseOrders(finder, index); }, [&] { Find(page, "en l", PDFindAllOnPage); },
            [&] { Find(page, "A", PDFindMatchWholeWord | PDFindMatchCase | PDFindReverse); },
            [&] { UseSelection(PDDocCreateTextSelect(PDPageGetDoc(page), index, &dragged)); },
            [&] { UseSelection(PDTextSelectCreatePageHilite(page, &characters, 1)); });
}
