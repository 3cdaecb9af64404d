// Turns the text that a page shows into words.
//
// Strings are collected in a line. When a string begins a new line, the line before is cut into words: at
// spaces, after punctuation, at gaps, and around ideographs. A word that ends its line with a hyphen is kept
// until the rest of it follows.
#pragma once

#include "content/words/text_line.h"

class PDWordCutter {
public:
    // Creates a cutter that adds words to `list`. Words outside `cropBox` are left out.
    PDWordCutter(PDWordList& list, PDWFFontEntries& fonts, const PDWordEncoding& encoding,
                 PDStyleTable& styles, const FixedRect& cropBox, bool isTypeset)
        : list_(list), cropBox_(cropBox), isTypeset_(isTypeset), reader_(fonts, encoding, styles) {}

    void Add(PDContentMachine* machine, const PDTextChunk& chunk);
    void Finish() { EndLine(nullptr); }

    // Returns whether typesetting software has placed the text in small pieces, which are joined later
    // according to their positions.
    bool IsTypeset() const { return isTypeset_; }

private:
    enum class Relation { Continues, StraySpace, Ends };
    Relation Compare(const PDTextRun& last, const PDTextRun& next);
    void Append(PDTextRun run);
    void EndLine(const PDTextRun* next);
    void PassOverTightSpaces();
    bool IsHyphenated(size_t end) const;
    void KeepFrom(size_t begin);

    struct Cut {
        size_t end;          // the index after the last glyph
        uint16_t attributes; // the attributes of the word that ends there
    };
    Cut FindEnd(size_t begin, size_t end) const;
    bool IsGap(const PDTextGlyph& glyph, const PDTextGlyph& next) const;
    bool IsRaised(const PDTextGlyph& glyph, const PDTextGlyph& next) const;
    bool IsInNumber(size_t begin, size_t glyph, size_t next) const;
    void AddWord(size_t begin, const Cut& cut, bool isHyphenated);
    void AddAreas(PDWord& word, size_t begin, size_t end);

    const PDTextRun& RunOf(const PDTextGlyph& glyph) const { return runs_[size_t(glyph.run)]; }
    bool ContinuesWord(const PDTextGlyph& glyph, const PDTextGlyph& next) const {
        return next.run != glyph.run && RunOf(next).continuesWord;
    }
    uint16_t TypeOf(const PDTextGlyph& glyph) const;
    int32_t Consumed(const PDTextGlyph& glyph) const {
        return RunOf(glyph).font->isComposite ? glyph.text->count : 1;
    }

    PDWordList& list_;
    const FixedRect cropBox_;
    bool isTypeset_;
    PDTextReader reader_;

    // The current line of text. It can begin with the first part of a hyphenated word, which was at the end
    // of the line before.
    std::vector<PDTextRun> runs_;
    std::vector<PDTextGlyph> glyphs_;
    bool isWaiting_ = false; // whether the line is only the first part of a hyphenated word

    int32_t offset_ = 0;   // the offset of the next character on the page
    int raisedGlyphs_ = 0; // single glyphs above the line, such as accents from typesetting software
};
