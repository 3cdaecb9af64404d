#include "content/words/word_cutter.h"

#include "content/words/accents.h"

#include <algorithm>

static constexpr int kLongestWord = 255;

// When the gap after a single letter is compared with the width of that letter, a wider letter counts as if
// it had this width, in ems.
static constexpr double kWidestLetter = 0.7;

static bool IsBlank(const PDTextGlyph& glyph) {
    return glyph.isPassedOver || glyph.text->Is(PDCodeText::kSpace | PDCodeText::kReturn);
}

uint16_t PDWordCutter::TypeOf(const PDTextGlyph& glyph) const {
    return RunOf(glyph).font->Chars(*glyph.text)[0].type;
}

// --- Lines -------------------------------------------------------------------------------

void PDWordCutter::Add(PDContentMachine* machine, const PDTextChunk& chunk) {
    PDTextRun run;
    if (!reader_.Read(machine, chunk, &run)) return;
    const bool isReturn = run.count == 1 && reader_.glyphs[0].text->Is(PDCodeText::kReturn);
    const Relation relation = isReturn        ? Relation::StraySpace
                              : runs_.empty() ? Relation::Continues
                                              : Compare(runs_.back(), run);
    if (relation == Relation::StraySpace) {
        offset_++;
        return;
    }
    if (relation == Relation::Ends) EndLine(&run);
    Append(run);
}

PDWordCutter::Relation PDWordCutter::Compare(const PDTextRun& last, const PDTextRun& next) {
    const bool isLike = last.frame.IsLike(next.frame);
    const double height = next.Height();
    if (isLike && next.bottom == last.bottom) return Relation::Continues;
    if (isLike && next.bottom < last.top && last.bottom < next.top - height / 4) return Relation::Continues;
    if (next.count == 1 && IsBlank(reader_.glyphs[0])) return Relation::StraySpace;
    const bool isJustAbove = next.bottom > last.top && next.bottom < last.bottom + 3 * height;
    if (isLike && isJustAbove && (last.count == 1 || next.count == 1) && ++raisedGlyphs_ > 1)
        isTypeset_ = true;
    return Relation::Ends;
}

void PDWordCutter::Append(PDTextRun run) {
    run.continuesWord = isWaiting_;
    isWaiting_ = false;
    for (PDTextGlyph& glyph : reader_.glyphs) glyph.run = int32_t(runs_.size());
    runs_.push_back(run);
    glyphs_.insert(glyphs_.end(), reader_.glyphs.begin(), reader_.glyphs.end());
}

// Skips spaces that have hardly any width, which occur in tightly set text.
void PDWordCutter::PassOverTightSpaces() {
    for (size_t i = 1; i + 1 < glyphs_.size(); i++) {
        const PDTextGlyph &last = glyphs_[i - 1], &next = glyphs_[i + 1];
        const PDTextRun& run = RunOf(glyphs_[i]);
        if (run.spacing < 0 && run.count > 2 && glyphs_[i].text->Is(PDCodeText::kSpace) &&
            last.run == next.run && !IsBlank(last) && !IsBlank(next) &&
            next.start - last.end < (last.end - last.start) / 8)
            glyphs_[i].isPassedOver = true;
    }
}

// Returns whether the line ends with a hyphen directly after a letter, so that a word may continue on the
// next line. An unknown character counts as a letter. The last hyphen of the page number "- 2 -", for
// example, is not after a letter.
bool PDWordCutter::IsHyphenated(size_t end) const {
    if (end < 2 || !(TypeOf(glyphs_[end - 1]) & kTypeHyphen)) return false;
    const PDTextGlyph& before = glyphs_[end - 2];
    return !IsBlank(before) && TypeOf(before) & (kTypeLetter | kTypeOtherLetter | kTypeUnknown) &&
           !IsGap(before, glyphs_[end - 1]);
}

void PDWordCutter::EndLine(const PDTextRun* next) {
    if (glyphs_.empty()) return;
    PDCombineAccents(glyphs_, runs_);
    PassOverTightSpaces();
    size_t end = glyphs_.size();
    while (end > 0 && IsBlank(glyphs_[end - 1])) end--;

    const bool isHyphenated = next && IsHyphenated(end);
    const PDTextRun& last = runs_.back();
    const bool goesOn =
        isHyphenated && !isTypeset_ && last.frame.IsLike(next->frame) && next->bottom < last.bottom;
    for (size_t begin = 0; begin < glyphs_.size();) {
        if (begin >= end || (IsBlank(glyphs_[begin]) && !glyphs_[begin].isPassedOver)) {
            offset_ += Consumed(glyphs_[begin++]);
            continue;
        }
        Cut cut = FindEnd(begin, end);
        if (cut.end == end) {
            if (goesOn) return KeepFrom(begin);
            cut.attributes |= kWordEndsLine | kWordBeforeSpace;
        }
        AddWord(begin, cut, isHyphenated && cut.end == end);
        begin = cut.end;
    }
    runs_.clear();
    glyphs_.clear();
}

// Removes all glyphs before `begin`. The rest is the first part of a hyphenated word.
void PDWordCutter::KeepFrom(size_t begin) {
    const int32_t firstRun = glyphs_[begin].run;
    glyphs_.erase(glyphs_.begin(), glyphs_.begin() + ptrdiff_t(begin));
    runs_.erase(runs_.begin(), runs_.begin() + firstRun);
    for (PDTextGlyph& glyph : glyphs_) {
        glyph.run -= firstRun;
        glyph.isPassedOver |= glyph.text->Is(PDCodeText::kSpace | PDCodeText::kReturn);
    }
    isWaiting_ = true;
}

// --- Where words end ------------------------------------------------------------------------

// Returns whether the gap between two glyphs is at least a quarter of an average glyph's width. Inside a
// string, a gap counts only if the string has additional spacing. Between two strings, a large step back
// counts as a gap, too: if `next` begins at least the width of a glyph before the end of `glyph`.
bool PDWordCutter::IsGap(const PDTextGlyph& glyph, const PDTextGlyph& next) const {
    const PDTextRun& run = RunOf(glyph);
    const double usual = run.advance > 0 ? run.advance : run.em / 2; // marks have no width
    double least = usual / 4;
    // The least width of a gap depends on the average width of the letters in the string. If the string is a
    // single wide letter, such as "m", the narrow spaces of a typeset line would not count as gaps.
    if (run.count == 1 && TypeOf(glyph) & TypeOf(next) & kTypeLetter)
        least = std::min(least, (kWidestLetter * run.em + run.spacing) / 4);
    const double gap = next.start - glyph.end;
    if (glyph.run == next.run) return run.spacing > 0 && gap >= least;
    return gap >= least || gap <= -usual;
}

// Returns whether one of two glyphs is raised or lowered, like a footnote number. Overlapping letters, as in
// a logo, do not count. Neither does a subscript, because it is part of a name or formula such as H2O. But a
// subscript that is next to another digit counts, or the two numbers would become one.
bool PDWordCutter::IsRaised(const PDTextGlyph& glyph, const PDTextGlyph& next) const {
    const PDTextRun &run = RunOf(glyph), &other = RunOf(next);
    const double shift =
        std::min(std::abs(other.baseline - run.baseline), std::abs(other.bottom - run.bottom));
    if (shift <= run.Height() / 8) return false;
    const bool isLower = other.baseline < run.baseline;
    const bool isIndex = isLower ? other.em < 0.9 * run.em : run.em < 0.9 * other.em;
    if (isIndex && !(TypeOf(glyph) & TypeOf(next) & kTypeDigit)) return false;
    return !(TypeOf(glyph) & TypeOf(next) & kTypeLetter) || next.start > glyph.end - run.em / 12;
}

bool PDWordCutter::IsInNumber(size_t begin, size_t glyph, size_t next) const {
    return TypeOf(glyphs_[glyph]) & (kTypeComma | kTypeStop) && glyph > begin &&
           TypeOf(glyphs_[glyph - 1]) & kTypeDigit && TypeOf(glyphs_[next]) & kTypeDigit;
}

PDWordCutter::Cut PDWordCutter::FindEnd(size_t begin, size_t end) const {
    auto nextOf = [&](size_t i) {
        for (i++; i < end && glyphs_[i].isPassedOver;) i++;
        return i;
    };
    size_t at = glyphs_[begin].isPassedOver ? nextOf(begin) : begin;
    if (at == end) return {end, 0};
    const PDTextGlyph* letter = &glyphs_[at]; // the last glyph that is not a mark
    for (int length = glyphs_[at].text->count;;) {
        const size_t next = nextOf(at);
        if (next >= end) return {end, 0};
        const PDTextGlyph &glyph = glyphs_[at], &other = glyphs_[next];
        length += other.text->count;
        if (length > kLongestWord) return {at + 1, kWordClosed};
        const bool isMark = !IsBlank(other) && PDIsMarkOf(other, *letter, RunOf(*letter));
        if (!isMark && !ContinuesWord(glyph, other)) {
            if (IsBlank(other)) return {at + 1, kWordBeforeSpace};
            if (IsRaised(*letter, other)) return {at + 1, kWordBeforeSpace};
            if (IsGap(*letter, other))
                return {at + 1, uint16_t(kWordBeforeSpace | (glyph.run == other.run ? kWordClosed : 0))};
            if ((glyph.text->flags | other.text->flags) & PDCodeText::kWordByItself)
                return {at + 1, kWordClosed};
            if (glyph.text->Is(PDCodeText::kEndsWord) && !IsInNumber(begin, at, next))
                return {at + 1, kWordClosed};
        }
        if (!isMark) letter = &other;
        at = next;
    }
}

// --- Words ------------------------------------------------------------------------------------

void PDWordCutter::AddAreas(PDWord& word, size_t begin, size_t end) {
    const PDLineFrame& frame = RunOf(glyphs_[begin]).frame;
    word.firstArea = int32_t(list_.areas.size());
    for (size_t i = begin; i < end;) {
        const PDTextRun* run = &RunOf(glyphs_[i]);
        double start = glyphs_[i].start, stop = glyphs_[i].end, bottom = run->bottom, top = run->top;
        for (i++; i < end && !ContinuesWord(glyphs_[i - 1], glyphs_[i]); i++) {
            run = &RunOf(glyphs_[i]);
            start = std::min(start, glyphs_[i].start);
            stop = std::max(stop, glyphs_[i].end);
            bottom = std::min(bottom, run->bottom);
            top = std::max(top, run->top);
        }
        list_.areas.push_back(frame.ToPage(start, stop, bottom, top));
        word.areaCount++;
    }
    FixedQuadToEnclosingRect(&list_.areas[size_t(word.firstArea)], &word.box);
    word.written = frame.turn;
    word.ReadAs(frame.turn);
    if (frame.isSlanted) {
        word.attributes |= kWordRotated;
        for (const FixedQuad& area : word.Areas()) {
            FixedRect box;
            FixedQuadToEnclosingRect(&area, &box);
            FixedRectUnion(&word.box, &word.box, &box);
        }
    }
}

void PDWordCutter::AddWord(size_t begin, const Cut& cut, bool isHyphenated) {
    PDWord word = {.list = &list_,
                   .firstChar = int32_t(list_.chars.size()),
                   .style = RunOf(glyphs_[begin]).style,
                   .offset = offset_,
                   .attributes = cut.attributes,
                   .hasVerticalFont = RunOf(glyphs_[begin]).isVertical};
    AddAreas(word, begin, cut.end);
    int32_t length = 0, style = word.style;
    const size_t changes = list_.changes.size();
    for (size_t i = begin; i < cut.end; i++) {
        const PDTextGlyph& glyph = glyphs_[i];
        offset_ += Consumed(glyph);
        if (glyph.isPassedOver) continue;
        const PDTextRun& run = RunOf(glyph);
        if (run.style != style) {
            style = run.style;
            list_.changes.push_back({nullptr, style, length, list_.finder});
        }
        const bool breaksLine = i + 1 < cut.end ? ContinuesWord(glyph, glyphs_[i + 1]) : isHyphenated;
        for (PDWordChar character : run.font->Chars(*glyph.text)) {
            if (breaksLine) {
                character.type |= kTypeLineHyphen;
                word.attributes |= kWordBroken | kWordEndsLine;
            }
            list_.chars.push_back(character);
            length++;
        }
    }
    for (size_t i = changes; i < list_.changes.size(); i++) {
        if (i > changes)
            list_.changes[i - 1].next = &list_.changes[i];
        else
            word.changes = &list_.changes[i];
    }
    word.length = uint8_t(length);
    word.endOffset = offset_;
    if (!list_.words.empty()) word.previousEnd = list_.words.back().endOffset;
    word.delta = int8_t(std::clamp(offset_ - word.offset - length, -128, 127));
    word.AddCharacterAttributes();

    const bool isSeen = std::ranges::any_of(word.Areas(), [&](const FixedQuad& area) {
        FixedRect box;
        FixedQuadToEnclosingRect(&area, &box);
        return FixedRectOverlap(&box, &cropBox_);
    });
    if (length > 0 && isSeen) list_.Add(word);
}
