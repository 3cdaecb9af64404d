/*
 * Makes one random change to a file in memory. Damage builds a Damager, which draws an offset in
 * the file, and Run then draws the kind of change. The search functions return views into the
 * text, and Replace turns such a view back into an offset, so a view of the file must be used
 * before the file changes.
 */
#include "tools/fuzz/damage.h"

#include <algorithm>

namespace {

constexpr std::string_view kDigits = "0123456789";
constexpr std::string_view kNumberSigns = "0123456789.-";
constexpr std::string_view kDelimiters = " \t\r\n/[]<>()";

constexpr std::string_view kNumbers[] = {
    "0",      "1",       "-1",         "2",           "255",         "256",
    "4000",   "32767",   "-32767",     "32768",       "-32768",      "65535",
    "65536",  "8388607", "2147483647", "-2147483648", "4294967295",  "99999999999999999999",
    ".00002", "-.00002", ".001",       "32767.99999", "-32767.99999"};
// Explicit lengths keep the zero bytes. Without them, a view would end before its first zero byte.
constexpr std::string_view kBinaryNumbers[] = {{"\0\0", 2},   "\xFF\xFF",         "\x7F\xFF",
                                               {"\x80\0", 2}, "\x7F\xFF\xFF\xFF", {"\x80\0\0\0", 4}};
constexpr std::string_view kValues[] = {"null", "true", "[]", "<<>>", "()", "/", "[", "<<", "(", "1 0 R"};

class Damager {
public:
    Damager(std::string& file, std::string_view other, std::mt19937& random)
        : file_(file), other_(other), random_(random), place_(Below(file.size())) {}

    void Run() {
        // The default covers 12 to 15, so 5 of 16 draws replace a number, counting case 11. Cases
        // 5 and 6 take the new reference from the file itself, so its number already occurs there.
        switch (Below(16)) {
        case 0: return ChangeBytes();
        case 1: return Overwrite(AnyOf(kBinaryNumbers));
        case 2: return Replace(Word(file_, place_, "/"), AnyOf(kValues));
        case 3:
        case 4: return Replace(Word(file_, place_, "/"), Word(other_, Below(other_.size()), "/"));
        case 5:
        case 6: return Replace(Reference(place_), Reference(Below(file_.size())));
        case 7: return Replace(Piece(file_, place_), "");
        case 8: return Replace(Piece(file_, place_), Piece(other_, Below(other_.size())));
        case 9: return Repeat();
        case 10: return Below(4) ? ChangeBytes() : file_.resize(place_);
        case 11: return Replace(Number(place_), Number(Below(file_.size())));
        default: return Replace(Number(place_), AnyOf(kNumbers));
        }
    }

private:
    size_t Below(size_t limit) { return limit ? random_() % limit : 0; }
    template <size_t count> std::string_view AnyOf(const std::string_view (&list)[count]) {
        return list[Below(count)];
    }

    // --- Parts of a file ---

    // Word, Number and Reference search from the offset `from` on. If they find nothing, they return an empty
    // part at the end of the text.

    static std::string_view Between(std::string_view text, size_t start, size_t end) {
        // If nothing was found, `start` is npos and becomes the end of the text, where the result
        // is empty for any `end`. If `end` is npos, substr cuts the length to the rest.
        start = std::min(start, text.size());
        return text.substr(start, end - start);
    }
    static std::string_view Word(std::string_view text, size_t from, std::string_view firstSigns) {
        const size_t start = text.find_first_of(firstSigns, from);
        return Between(text, start, text.find_first_of(kDelimiters, start + 1));
    }
    std::string_view Number(size_t from) const {
        const size_t start = file_.find_first_of(kDigits, from);
        return Between(file_, start, file_.find_first_not_of(kNumberSigns, start));
    }
    std::string_view Reference(size_t from) const { // returns the object number
        const size_t end = file_.find(" 0 R", from);
        // In "/Parent 12 0 R" this finds "12". If only digits precede, npos + 1 gives offset 0.
        return Between(file_, end == file_.npos ? end : file_.find_last_not_of(kDigits, end - 1) + 1, end);
    }
    std::string_view Piece(std::string_view text, size_t from) { // short pieces are more frequent
        return text.substr(from, 1 + Below(size_t(2) << Below(12)));
    }

    // --- Changes ---

    // Replaces `old`, a part of the file, by `text`. Usually fills up a shorter `text` with blanks, so that
    // the offsets in the file stay correct.
    void Replace(std::string_view old, std::string_view text) {
        // The copy is needed because `text` may be a view into the same file. If "1" replaces
        // "4000", three of four draws write it with three blanks; the others shorten the file. An
        // empty `old` at the end of the file appends the text.
        std::string filled(text);
        if (filled.size() < old.size() && Below(4)) filled.resize(old.size(), ' ');
        file_.replace(size_t(old.data() - file_.data()), old.size(), filled);
    }
    void Overwrite(std::string_view bytes) { file_.replace(place_, bytes.size(), bytes); }
    void ChangeBytes() {
        for (size_t count = 1 + Below(8); count > 0; count--) {
            Overwrite(std::string(1, char(random_())));
            // Beyond the end, replace would throw. At the end itself, the next byte is appended.
            place_ = std::min(place_ + Below(40), file_.size());
        }
    }
    void Repeat() {
        const std::string piece = file_.substr(place_, 1 + Below(60));
        std::string repeated;
        for (size_t count = size_t(1) << Below(10); count > 0; count--) repeated += piece;
        file_.insert(place_, repeated);
    }

    std::string& file_;
    std::string_view other_;
    std::mt19937& random_;
    // Must be declared after `random_`, because its initializer calls Below, which draws from
    // `random_`.
    size_t place_;
};

} // namespace

void Damage(std::string* file, std::string_view other, std::mt19937& random) {
    Damager(*file, other, random).Run();
}
