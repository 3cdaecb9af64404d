// The glyphs are first put as they stand, from the left. Then what is read from the right is turned round,
// and what is read from the left within that, Latin words and numbers, once more.
#include "content/words/right_to_left.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

using Glyphs = std::span<PDTextGlyph>;

enum class Kind { RightToLeft, Letter, Digit, Neutral };

class Line {
public:
    Line(Glyphs glyphs, const std::vector<PDTextRun>& runs) : glyphs_(glyphs), runs_(runs) {}

    PDLineDirection PutInOrder() {
        if (Count(Kind::RightToLeft) >= Count(Kind::Letter)) {
            Turn(glyphs_);
            return PDLineDirection::RightToLeft;
        }
        TurnStretches();
        return PDLineDirection::Mixed;
    }

private:
    Kind KindOf(const PDTextGlyph& glyph) const {
        if (glyph.text->Is(PDCodeText::kRightToLeft)) return Kind::RightToLeft;
        const PDWordChar& character = runs_[size_t(glyph.run)].font->Chars(*glyph.text)[0];
        const bool isArabicDigit = character.unicode >= 0x660 && character.unicode <= 0x6F9;
        if (character.type & kTypeDigit || isArabicDigit) return Kind::Digit;
        const bool isForeignLetter = character.unicode >= 0x100 && character.unicode < 0x2000;
        return character.type & kTypeLetter || isForeignLetter ? Kind::Letter : Kind::Neutral;
    }

    ptrdiff_t Count(Kind kind) const {
        return std::ranges::count(glyphs_, kind, [this](const PDTextGlyph& glyph) { return KindOf(glyph); });
    }

    // From a letter that is read from the right to the last such before a Latin one.
    void TurnStretches() const {
        for (size_t first = 0; first < glyphs_.size(); first++) {
            if (KindOf(glyphs_[first]) != Kind::RightToLeft) continue;
            size_t last = first;
            for (size_t i = first; i < glyphs_.size() && KindOf(glyphs_[i]) != Kind::Letter; i++) {
                if (KindOf(glyphs_[i]) == Kind::RightToLeft) last = i;
            }
            Turn(glyphs_.subspan(first, last + 1 - first));
            first = last;
        }
    }

    // How many glyphs from the first one on are read from the left: Latin text with its numbers, or a number.
    size_t LengthOfIsland(Glyphs glyphs) const {
        const Kind first = KindOf(glyphs[0]);
        if (first != Kind::Letter && first != Kind::Digit) return 0;
        size_t length = 1;
        for (size_t i = 1; i < glyphs.size() && KindOf(glyphs[i]) != Kind::RightToLeft; i++) {
            if (first == Kind::Digit && glyphs[i].text->Is(PDCodeText::kSpace)) break;
            if (KindOf(glyphs[i]) != Kind::Neutral) length = i + 1;
        }
        return length;
    }

    void Turn(Glyphs glyphs) const {
        for (Glyphs rest = glyphs; !rest.empty();) {
            const size_t length = std::max<size_t>(LengthOfIsland(rest), 1);
            std::ranges::reverse(rest.first(length));
            rest = rest.subspan(length);
        }
        std::ranges::reverse(glyphs);
    }

    Glyphs glyphs_;
    const std::vector<PDTextRun>& runs_;
};

// Of a mark from a glyph that could bear it.
double Distance(const PDTextGlyph& mark, const PDTextGlyph& glyph) {
    if (glyph.text->Is(PDCodeText::kSpace) || !glyph.HasWidth()) return INFINITY;
    return std::max(glyph.start - mark.start, mark.start - glyph.end);
}

} // namespace

// Marks stay with the nearer of the letters around them.
void PDSortFromLeft(Glyphs glyphs, const std::vector<PDTextRun>& runs) {
    auto middle = [](const PDTextGlyph& glyph) { return (glyph.start + glyph.end) / 2; };
    std::vector<std::pair<double, PDTextGlyph>> placed;
    for (auto at = glyphs.begin(), before = at, behind = at; at != glyphs.end(); at++) {
        if (at->HasWidth()) before = at;
        if (behind < at) behind = at;
        while (!behind->HasWidth() && behind + 1 != glyphs.end()) behind++;
        const PDTextGlyph& letter = Distance(*at, *before) < Distance(*at, *behind) ? *before : *behind;
        placed.emplace_back(middle(PDIsMarkOf(*at, letter, runs[size_t(letter.run)]) ? letter : *at), *at);
    }
    std::ranges::stable_sort(placed, {},
                             [](const auto& each) { return std::pair(each.first, each.second.HasWidth()); });
    std::ranges::copy(placed | std::views::values, glyphs.begin());
}

PDLineDirection PDTurnForReading(Glyphs glyphs, const std::vector<PDTextRun>& runs) {
    return Line(glyphs, runs).PutInOrder();
}
