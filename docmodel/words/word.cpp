// The properties of words and of their styles.
#include "content/resources/doc_fonts.h"
#include "docmodel/words/finder_record.h"
#include "docmodel/words/held_words.h"

#include <algorithm>

// Answers queries about a word from its record in the finder's word list: characters, offsets,
// areas and styles. Text and areas are copied into the caller's variables, while styles are handed
// out as pointers into a chain. The chain's head is built in the finder on each request, and the
// later links are the word's own style changes. The style getters at the end take such a link and
// look up its font, size and color in that finder's style table.
static void Check(bool isRight) {
    if (!isRight) Raise(kErrorBadParameter);
}

// --- The text of a word --------------------------------------------------------------------

uint16_t PDWordGetAttr(const PDWord* word) { return word->attributes; }
RTBool PDWordIsLastWordOnLine(const PDWord* word) { return word->Has(kWordEndsLine); }
RTBool PDWordIsRotated(const PDWord* word) { return word->Has(kWordRotated); }
uint8_t PDWordGetLength(const PDWord* word) { return word->length; }

// Copies one code byte per character. The closing zero is written only if there is room: a word of
// 5 characters gets it with a `size` of 8, but not with 5.
void PDWordGetString(const PDWord* word, char* buffer, int32_t size) {
    Check(word && buffer);
    const int32_t count = std::min<int32_t>(word->length, size);
    for (int32_t i = 0; i < count; i++) buffer[i] = char(word->Chars()[size_t(i)].code);
    if (count < size) buffer[std::max(count, 0)] = 0;
}

void PDWordGetCharacterTypes(const PDWord* word, uint16_t* types, int32_t count) {
    count = std::min<int32_t>(count, word->length);
    for (int32_t i = 0; i < count; i++) types[i] = word->Chars()[size_t(i)].type;
}

// The result is the full length even if fewer characters were written, so a caller can tell that
// `text` was too small. No zero is appended.
int32_t PDWordGetUnicode(const PDWord* word, char32_t* text, int32_t size) {
    size = std::min<int32_t>(size, word->length);
    for (int32_t i = 0; i < size; i++) text[i] = word->Chars()[size_t(i)].unicode;
    return word->length;
}

// Keeps only the low 16 bits: an offset of 70000 comes back as 4464. PDWordGetFullCharOffset
// returns it whole.
uint16_t PDWordGetCharOffset(const PDWord* word) { return uint16_t(word->offset); }
int32_t PDWordGetFullCharOffset(const PDWord* word) { return word->offset; }
int8_t PDWordGetCharDelta(const PDWord* word) { return word->delta; }

int32_t PDWordEndOffset(const PDWord* word) { return word->endOffset; }

uint16_t PDWordGetNthCharCOffset(const PDWordFinder* finder, const PDWord* word, int32_t n) {
    Check(finder && word && n >= 0 && n < word->length);
    // A word can be drawn in several parts, each with its own offset. The last joint at or before
    // `n` wins, so joints must be in ascending order. With offset 100 and a joint at character 4
    // with offset 120, character 2 gives 102 and character 5 gives 121.
    PDWordJoint part = {0, word->offset};
    for (int32_t i = 0; i < word->jointCount; i++) {
        const PDWordJoint& joint = word->list->joints[size_t(word->firstJoint + i)];
        if (joint.firstChar <= n) part = joint;
    }
    return uint16_t(part.offset + n - part.firstChar);
}

// --- The position of a word -------------------------------------------------------------------

int32_t PDWordGetNumQuads(const PDWord* word) { return word->areaCount; }
int32_t PDWordGetNumBBox(const PDWord* word) { return word->Has(kWordRotated) ? 0 : word->areaCount; }

RTBool PDWordGetNthQuad(const PDWord* word, int32_t n, FixedQuad* quad) {
    if (n < 0 || n >= word->areaCount) return false;
    *quad = word->Areas()[size_t(n)];
    return true;
}

static bool GetBox(const PDWord* word, int32_t n, FixedRect* box) {
    FixedQuad quad;
    if (!PDWordGetNthQuad(word, n, &quad)) return false;
    FixedQuadToEnclosingRect(&quad, box);
    return true;
}

RTBool PDWordGetNthBBox(const PDWord* word, int32_t n, FixedRect* box) {
    return !word->Has(kWordRotated) && GetBox(word, n, box);
}

// Unlike PDWordGetNthBBox, this also accepts rotated words and gives their enclosing box. For
// vertical words the axes are swapped, and the direction of the text decides which end comes
// first.
RTBool PDWordNormalizeNthBBox(const PDWord* word, int32_t n, FixedRect* box) {
    if (!GetBox(word, n, box)) return false;
    const FixedRect r = *box;
    if (!word->Has(kWordVertical)) return true;
    *box = word->turn == kUpwards ? FixedRect{r.bottom, r.left, r.top, r.right}
                                  : FixedRect{r.top, r.right, r.bottom, r.left};
    return true;
}

// --- The styles of a word ---------------------------------------------------------------------

const PDStyle* PDWordGetStyles(PDWordFinder* finder, const PDWord* word) {
    // Each finder has just one such record, so the next call for any word overwrites the earlier
    // result.
    finder->style = {word->changes, word->style, 0, finder};
    return &finder->style;
}

// With changes at characters 3 and 7, an `n` of 5 gives the style that begins at 3. An `n` behind
// the end gives the last style.
const PDStyle* PDWordGetNthCharStyle(PDWordFinder* finder, const PDWord* word, int32_t n) {
    Check(finder && word && n >= 0);
    const PDStyle* style = PDWordGetStyles(finder, word);
    while (style->next && style->next->firstCharacter <= n) style = style->next;
    return style;
}

// Character 0 counts as the first transition. Changes at 3 and 7 with a `max` of 2 give 0 and 3.
int32_t PDWordGetStyleTransition(const PDWord* word, int32_t* characters, int32_t max) {
    int32_t count = 0;
    if (count < max) characters[count++] = 0;
    for (const PDStyle* style = word->changes; style && count < max; style = style->next)
        characters[count++] = style->firstCharacter;
    return count;
}

static const PDTextStyle* Find(const PDStyle* style) { return style->finder->styles.Get(style->style); }

PDFont* PDStyleGetFont(const PDStyle* style) {
    const PDTextStyle* found = Find(style);
    return found ? PDDocFontsGet(PDDocGetFonts(style->finder->doc), found->font) : nullptr;
}
Fixed PDStyleGetFontSize(const PDStyle* style) {
    const PDTextStyle* found = Find(style);
    return found ? found->size : 0;
}
void PDStyleGetColor(const PDStyle* style, PDStyleColor* color) {
    const PDTextStyle* found = Find(style);
    // `color` stays as it was if the style is not in the table.
    if (!found) return;
    color->space = found->space;
    std::copy_n(found->color, 4, color->values);
}
