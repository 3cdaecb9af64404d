/*
 * Keeps a text in the bytes of the current code page and edits it so that positions stay on whole
 * characters. Insert() works out how much fits, records the change, and then lets Put() alter the
 * string; Undo() and Redo() walk through the recorded changes and replace text directly. Snap() is
 * the basis for positions: Select() and Previous() depend on it, and the word functions move with
 * Next() and Previous(). Some characters are spelled as an alias of several bytes, which counts as
 * one character except in a secret. A secret has no recorded changes, so `secret` must be set
 * before text is inserted.
 */
#include "platform/windows/controls/fields/text_model.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {
constexpr size_t kMostChanges = 1000;
}

TextModel::~TextModel() {
    // An ordinary memset could be optimised away here, because the memory is about to be freed.
    // The bytes after the text need nothing, since Put() has already overwritten them.
    if (secret) explicit_bzero(text_.data(), text_.size());
}

// Replaces a part of the text. If a password needs more memory, this function moves it and overwrites the old
// memory, because std::string would leave a copy there.
void TextModel::Put(size_t from, size_t to, std::string_view with) {
    const size_t before = text_.size(), after = before - (to - from) + with.size();
    // Beyond this block the text fits into its memory, so replace() does not move it. `with` must
    // not point into text_, because the old memory is overwritten before `with` is read.
    if (secret && after > text_.capacity()) {
        std::string larger;
        larger.reserve(2 * after);
        larger.append(text_);
        explicit_bzero(text_.data(), before);
        text_.swap(larger);
    }
    text_.replace(from, to - from, with);
    if (secret && after < before) explicit_bzero(text_.data() + after, before - after);
}

// The start of a line is a certain character boundary, from which characters can be counted
// forwards.
size_t TextModel::LineStart(size_t at) const {
    while (at > 0 && text_[at - 1] != '\n') at--;
    return at;
}

size_t TextModel::Snap(size_t at) const {
    at = std::min(at, text_.size());
    if (at > 0 && at < text_.size() && text_[at] == '\n' && text_[at - 1] == '\r') at--;
    constexpr size_t kLongestAlias = 22;
    // Looks for an alias that starts before `at` and ends after it. The search goes back no
    // further than the longest alias.
    for (size_t start = at - std::min(at, kLongestAlias); start < at && !secret; start++)
        if (start + AliasLength(std::string_view(text_).substr(start)) > at) return start;
    // If the byte before is not a lead byte, `at` is a boundary. If it is one, it may still be a
    // second byte: in code page 932, FA ends the character 93 FA but can also start one. Counting
    // from the start of the line decides.
    if (at == 0 || !IsLeadByte(uint8_t(text_[at - 1]))) return at;
    size_t whole = LineStart(at);
    while (whole < at) {
        size_t next = whole + size_t(CharLength(std::string_view(text_).substr(whole)));
        if (next > at) break;
        whole = next;
    }
    return whole;
}

size_t TextModel::Next(size_t at) const {
    if (at >= text_.size()) return text_.size();
    if (text_.compare(at, 2, "\r\n") == 0) return at + 2;
    const std::string_view rest = std::string_view(text_).substr(at);
    const size_t alias = secret ? 0 : AliasLength(rest);
    // The minimum keeps the result within the text if it ends with a lone lead byte.
    return alias ? at + alias : std::min(text_.size(), at + size_t(CharLength(rest)));
}

size_t TextModel::Previous(size_t at) const { return at == 0 ? 0 : Snap(at - 1); }

TextModel::Kind TextModel::KindAt(size_t at) const {
    uint8_t c = uint8_t(text_[at]);
    // Control characters count as space, so words also end at tabs and line ends.
    if (c <= ' ') return Space;
    if (c == '~' && !secret && AliasLength(std::string_view(text_).substr(at))) return Word;
    return c >= 0x80 || c == '_' || std::isalnum(c) ? Word : Other;
}

size_t TextModel::NextWord(size_t at) const {
    if (at >= text_.size()) return text_.size();
    for (Kind kind = KindAt(at); at < text_.size() && KindAt(at) == kind && kind != Space;) at = Next(at);
    while (at < text_.size() && KindAt(at) == Space) at = Next(at);
    return at;
}

size_t TextModel::PreviousWord(size_t at) const {
    while (at > 0 && KindAt(Previous(at)) == Space) at = Previous(at);
    if (at == 0) return 0;
    for (Kind kind = KindAt(Previous(at)); at > 0 && KindAt(Previous(at)) == kind;) at = Previous(at);
    return at;
}

void TextModel::SelectWord(size_t at) {
    size_t from = Snap(at), to = from;
    // At the end of the text, the last character decides, so that a double click after the text
    // selects the last word.
    if (from == text_.size() && from > 0) from = Previous(from);
    if (from < text_.size()) {
        Kind kind = KindAt(from);
        to = from;
        while (to < text_.size() && KindAt(to) == kind) to = Next(to);
        while (from > 0 && KindAt(Previous(from)) == kind) from = Previous(from);
    }
    Select(from, to);
}

void TextModel::Set(std::string_view text) {
    Put(0, text_.size(), text.substr(0, text.find('\0')));
    if (text_.size() > limit) Put(Snap(limit), text_.size(), "");
    cursor_ = anchor_ = 0;
    changes_.clear();
    done_ = 0;
}

void TextModel::Select(size_t anchor, size_t cursor) { anchor_ = Snap(anchor), cursor_ = Snap(cursor); }

void TextModel::Remember(size_t from, size_t to, std::string_view inserted, bool typed) {
    // A new change drops the changes that could have been redone.
    changes_.resize(done_);
    Change* last = changes_.empty() ? nullptr : &changes_.back();
    // Typed text joins the last change if it directly follows it. A space or a line end starts a
    // new one. `inserted` is not empty when its first byte is read, because Insert() returns early
    // if there is neither a text nor a selection.
    if (typed && last && last->typed && from == to && last->at + last->inserted.size() == from &&
        inserted != " " && inserted[0] != '\r') {
        last->inserted += inserted;
    } else {
        if (changes_.size() >= kMostChanges) changes_.erase(changes_.begin());
        changes_.push_back(
            {from, text_.substr(from, to - from), std::string(inserted), anchor_, cursor_, typed});
    }
    done_ = changes_.size();
}

bool TextModel::Insert(std::string_view with, bool typed) {
    // What is left after removing the selection counts. With a limit of 8, a text of 7 and 3 bytes
    // selected, the room is 4. The inner minimum prevents an underflow if the limit is now below
    // the length.
    size_t from = From(), to = To(), room = limit - std::min(limit, text_.size() - (to - from));
    std::string_view fitting = with.substr(0, with.find('\0'));
    if (fitting.size() > room) {
        size_t end = 0;
        while (end < room) {
            const std::string_view rest = fitting.substr(end);
            const size_t alias = secret ? 0 : AliasLength(rest);
            const size_t next = end + (alias ? alias : size_t(CharLength(rest)));
            if (next > room) break;
            end = next;
        }
        fitting = fitting.substr(0, end);
        if (fitting.empty()) return false;
    }
    if (fitting.empty() && from == to) return true;
    // Must come before Put(), because it copies the text that is about to be removed.
    if (!secret) Remember(from, to, fitting, typed);
    Put(from, to, fitting);
    cursor_ = anchor_ = from + fitting.size();
    return true;
}

bool TextModel::Undo() {
    if (!CanUndo()) return false;
    const Change& change = changes_[--done_];
    text_.replace(change.at, change.inserted.size(), change.removed);
    anchor_ = change.anchor, cursor_ = change.cursor;
    return true;
}

bool TextModel::Redo() {
    if (!CanRedo()) return false;
    const Change& change = changes_[done_++];
    text_.replace(change.at, change.removed.size(), change.inserted);
    cursor_ = anchor_ = change.at + change.inserted.size();
    return true;
}

} // namespace platform
