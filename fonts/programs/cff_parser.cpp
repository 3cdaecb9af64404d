// A compact font consists of INDEX structures, which are arrays of byte strings, and of dictionaries, which
// contain the offsets of further structures. All offsets are checked before use.
#include "fonts/programs/cff_parser.h"

#include "fontengine/compact_keys.h"
#include "fontengine/standard_names.h"
#include "fontengine/truetype/font_tables.h"
#include "fonts/encodings.h"
#include "fonts/programs/table_file.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <string>

namespace {

using Span = std::span<const uint8_t>;

// Reads big-endian numbers. Bytes beyond the end of the data are read as 0.
class Reader {
public:
    // `at` may lie beyond the data, since a position is compared with the size before a byte is
    // read.
    explicit Reader(Span data, size_t at = 0) : data_(data), at_(at) {}
    uint32_t Read(int bytes) {
        uint32_t value = 0;
        // The position moves on even past the end, so AtEnd becomes true and the loops that test
        // it finish on short data. For example, Read(2) on the single byte 0x12 returns 0x1200 and
        // moves by 2.
        for (; bytes > 0; bytes--) value = value << 8 | (at_ < data_.size() ? data_[at_] : 0), at_++;
        return value;
    }
    bool AtEnd() const { return at_ >= data_.size(); }
    size_t Position() const { return at_; }

private:
    Span data_;
    size_t at_;
};

// An array of byte strings in the font. A string with invalid offsets is empty.
class Index {
public:
    Index() = default;
    Index(Span data, size_t at) : data_(data), table_(at + 3) {
        Reader reader(data, at);
        count_ = reader.Read(2);
        // An empty INDEX is just its count of 2 bytes, so the next structure follows at once. This
        // end also remains if the header turns out to be invalid below.
        end_ = at + 2;
        if (count_ == 0) return;
        width_ = int(reader.Read(1));
        // Offsets in the file count from the byte before the strings, so the first string has
        // offset 1. For an INDEX at 4 with one string and a width of 1, the table begins at 7 and
        // base_ is 7 + 2 * 1 - 1 = 8, which puts the string at 9.
        base_ = table_ + (count_ + 1) * size_t(width_) - 1;
        if (width_ < 1 || width_ > 4 || base_ >= data.size())
            count_ = 0;
        else
            end_ = base_ + Offset(count_);
    }
    int Count() const { return int(count_); }
    size_t End() const { return end_; }

    // A string ends where the next one begins. A number beyond the count gives an empty string, so
    // callers can pass numbers from the file unchecked.
    Span operator[](size_t i) const {
        if (i >= count_) return {};
        size_t from = base_ + Offset(i), to = base_ + Offset(i + 1);
        return from <= to && to <= data_.size() ? data_.subspan(from, to - from) : Span();
    }

private:
    // `i` can be equal to count_, because the table has one more offset, which marks the end of
    // the last string.
    size_t Offset(size_t i) const { return Reader(data_, table_ + i * size_t(width_)).Read(width_); }

    Span data_;
    size_t table_ = 0, base_ = 0, end_ = 0;
    size_t count_ = 0;
    int width_ = 0;
};

// A dictionary of a compact font. It maps keys (fontengine/compact_keys.h) to lists of numbers.
class Dict {
public:
    // In the file, operands come before their operator. They are collected until a byte up to 21
    // ends the entry. If a key occurs twice, the later entry replaces the earlier one, and numbers
    // after the last operator are dropped.
    explicit Dict(Span data) {
        // The length is limited, because a font can have 256 dictionaries that overlap in the file. If each
        // were as long as the whole file, reading them would take minutes.
        constexpr size_t kLongest = 1 << 16;
        Reader reader(data.first(std::min(data.size(), kLongest)));
        std::vector<double> operands;
        while (!reader.AtEnd()) {
            int first = int(reader.Read(1));
            if (first <= 21) {
                // Byte 12 announces a key of two bytes. For example, 12 and 30 become 0x0C1E.
                int key = first == 12 ? 0x0C00 | int(reader.Read(1)) : first;
                values_[key] = std::move(operands);
                // A vector that was moved from can have any content, so it is cleared before the
                // operands of the next key are collected.
                operands.clear();
            } else if (operands.size() < 64) {
                operands.push_back(Number(first, reader));
            }
        }
    }
    bool Has(int key) const { return values_.contains(key); }
    // The list belongs to the dictionary, or is a shared empty one if the key is missing. The
    // reference must not outlive the dictionary.
    const std::vector<double>& List(int key) const {
        static const std::vector<double> none;
        auto found = values_.find(key);
        return found == values_.end() ? none : found->second;
    }
    // A key that is present without operands also gives `otherwise`.
    double Value(int key, double otherwise = 0) const { return List(key).empty() ? otherwise : List(key)[0]; }
    Fixed FixedValue(int key, double otherwise = 0) const { return FEFixedFrom(Value(key, otherwise)); }
    int32_t Integer(int key, int otherwise = 0) const {
        // The value is limited before the conversion, because converting a double that does not
        // fit into int32_t is undefined.
        return int32_t(std::clamp(Value(key, otherwise), -2147483648.0, 2147483647.0));
    }
    // A negative offset becomes 0, which is also the result for a missing key.
    size_t Offset(int key) const { return size_t(std::max(Integer(key), 0)); }

private:
    // The first byte decides how many more belong to the number. For example, 149 alone is 10, 247
    // and 5 are 0 + 5 + 108 = 113, and 251 and 5 are -113. The bytes 22 to 27 and 31 count as
    // operands with the value 0.
    static double Number(int first, Reader& reader) {
        // The cast restores the sign: 0xFFFE is read as 65534 and becomes -2.
        if (first == 28) return int16_t(reader.Read(2));
        if (first == 29) return int32_t(reader.Read(4));
        if (first == 30) return Real(reader);
        if (first < 32) return 0;
        if (first < 247) return first - 139;
        if (first < 251) return (first - 247) * 256 + int(reader.Read(1)) + 108;
        return -(first - 251) * 256 - int(reader.Read(1)) - 108;
    }

    // Reads a decimal number, which is stored with two characters in each byte.
    static double Real(Reader& reader) {
        // The index is half a byte. 15 has no entry, because it ends the number.
        static constexpr const char* kParts[] = {"0", "1", "2", "3", "4",  "5", "6", "7",
                                                 "8", "9", ".", "E", "E-", "",  "-"};
        // For example, the bytes 0xE1, 0xA5 and 0xFF give "-1.5".
        std::string text;
        for (bool more = true; more && !reader.AtEnd() && text.size() < 64;) {
            int byte = int(reader.Read(1));
            for (int half : {byte >> 4, byte & 15}) {
                // `more` stays false after the end mark, so a half that follows in the same byte
                // is ignored, and kParts is not read at 15.
                more = more && half != 15;
                if (more) text += kParts[half];
            }
        }
        double value = 0;
        // If the text is no number or does not fit into a double, from_chars leaves the value at
        // 0.
        std::from_chars(text.data(), text.data() + text.size(), value);
        return value;
    }

    std::map<int, std::vector<double>> values_;
};

using enum compact::Key;

// Glyph programs store the number of a subroutine minus this bias, so that short operands reach
// more subroutines. With 1,000 subroutines the bias is 107, and the operand -107 calls subroutine
// 0.
int32_t SubrBias(int count) { return count < 1240 ? 107 : count < 33900 ? 1131 : 32768; }

// A matrix that does not have six numbers, or begins with 0, counts as missing and is replaced by
// kFontMatrix1000.
FEFontMatrix MatrixOf(const Dict& dict) {
    const std::vector<double>& m = dict.List(kFontMatrix);
    if (m.size() != 6 || m[0] == 0) return kFontMatrix1000;
    return {FEFracFrom(m[0]), FEFracFrom(m[1]), FEFracFrom(m[2]),
            FEFracFrom(m[3]), FEFracFrom(m[4]), FEFracFrom(m[5])};
}

// Returns the numbers of an array. In the file, each number is stored as the difference from the number
// before it.
std::vector<Fixed> Edges(const Dict& dict, int key) {
    std::vector<Fixed> edges;
    double sum = 0;
    // For example, the differences -20, 20, 500 and 10 give the edges -20, 0, 500 and 510. The sum
    // is kept as a double, so the rounding to Fixed does not add up.
    for (double delta : dict.List(key)) edges.push_back(FEFixedFrom(sum += delta));
    return edges;
}

// Adds alignment zones, which are pairs of edges. If `firstOnly` is true, only the first pair is a bottom
// zone. Otherwise, all pairs are bottom zones.
void AddZones(FEZones& zones, const std::vector<Fixed>& edges, bool firstOnly) {
    // The edges -20, 0, 500 and 510 give the zones {0, -20} and {510, 500}, with the upper edge
    // first. A last edge without a partner is ignored, and so are zones beyond kFEMaxZones.
    for (size_t i = 0; i + 1 < edges.size() && zones.count < kFEMaxZones; i += 2) {
        // The bit must be set before the next line increases the count, because it has the number
        // of the zone that is about to be added.
        if (!firstOnly || i == 0) zones.bottomMask |= 1u << zones.count;
        zones.zones[size_t(zones.count++)] = {edges[i + 1], edges[i]};
    }
}

FEPrivate ReadPrivate(const Dict& dict) {
    FEPrivate font;
    AddZones(font.blues, Edges(dict, 6), true);
    // This call appends to the zones of the call before. Its pairs are bottom zones throughout,
    // hence `false`.
    AddZones(font.blues, Edges(dict, 7), false);
    AddZones(font.familyBlues, Edges(dict, 8), true);
    AddZones(font.familyBlues, Edges(dict, 9), false);
    font.stdHW = dict.FixedValue(10);
    font.stdVW = dict.FixedValue(11);
    font.blueScale = dict.FixedValue(0x0C09, 0.039625);
    font.blueShift = dict.FixedValue(0x0C0A, 7);
    font.blueFuzz = dict.FixedValue(0x0C0B, 1);
    // Stem widths are stored as differences, like the edges of zones, so Edges decodes them, too.
    for (auto [key, snaps] : {std::pair(0x0C0C, &font.stemSnapH), {0x0C0D, &font.stemSnapV}}) {
        std::vector<Fixed> widths = Edges(dict, key);
        // The count is limited to the size of the array that the next line fills.
        snaps->count = int(std::min<size_t>(widths.size(), kFEMaxStemSnaps));
        std::copy_n(widths.begin(), snaps->count, snaps->widths.begin());
    }
    font.forceBold = dict.Value(kForceBold) != 0;
    font.defaultWidthX = dict.FixedValue(kDefaultWidthX);
    font.nominalWidthX = dict.FixedValue(kNominalWidthX);
    return font;
}

// Supplies the glyph programs after parsing. The record owns this object, and for fonts with CIDs
// `cids` points back to that record, so both end together.
struct Source final : FEFontSource {
    // `programs` points into these bytes, so they are kept here together with their owner.
    FEBytes data;
    Index programs;
    const FECIDRec* cids = nullptr;

    FEBytes CharString(int, int glyph) override {
        // In a font with CIDs, `glyph` is a CID and must first be mapped to the number of its
        // program. In other fonts it is that number already.
        size_t number = cids ? cids->PlaceOf(glyph).program : size_t(glyph);
        return {programs[number], nullptr}; // the font record keeps the bytes in memory
    }
};

class Parser {
public:
    explicit Parser(const FEBytes& font) : data_(font.bytes) { source_->data = font; }

    // Can be called once for each parser, because the source moves into the record at the end. The
    // order of the steps matters: strings, global subroutines and glyph programs must be located
    // before the record is read, since names, biases and the glyph count depend on them.
    std::unique_ptr<FERec> Parse() {
        if (data_.size() < 4 || data_[0] != 1) return nullptr;
        // The third byte of the header is its length. The four INDEX structures after it have no
        // offsets of their own, so each is found at the end of the one before.
        Index names(data_, data_[2]), tops(data_, names.End());
        strings_ = Index(data_, tops.End());
        globalSubrs_ = Index(data_, strings_.End());
        Dict top(tops[0]);
        source_->programs = Index(data_, top.Offset(kCharStrings));
        if (!top.Has(kCharStrings) || source_->programs.Count() == 0) return nullptr;
        std::unique_ptr<FERec> rec;
        if (top.Has(kROS))
            rec = ReadCIDFont(top);
        else
            rec = ReadNamedFont(top);
        if (!rec) return nullptr;
        Span name = names[0];
        rec->name.assign(name.begin(), name.end());
        // The subroutines of the font dictionaries were copied before, so the global ones get what
        // remains of the shared limit.
        CopySubrs(globalSubrs_, &rec->globalSubrs);
        rec->source = std::move(source_);
        return rec;
    }

private:
    int GlyphCount() const { return source_->programs.Count(); }

    // Returns a string of the font, such as the name of a glyph. Its length is limited to 127 characters,
    // because thousands of overlapping strings could each be as long as the file.
    std::string String(int number) const {
        constexpr size_t kLongest = 127;
        if (const char* name = FEStandardString(number)) return name;
        // The font's own strings are numbered after the standard ones, so the number
        // kFEStandardStrings is string 0 of the INDEX. A number without a string gives an empty
        // name.
        Span text = strings_[size_t(std::max(number - kFEStandardStrings, 0))];
        return {text.begin(), text.begin() + long(std::min(text.size(), kLongest))};
    }

    // Copies subroutines. Subroutines can overlap in the file, so their copies could take much more memory
    // than the file. A subroutine that would exceed the limit is left empty.
    void CopySubrs(const Index& subrs, FEByteStrings* copies) {
        constexpr size_t kMostCopies = 16; // the copies can be this many times as large as the file
        for (int i = 0; i < subrs.Count(); i++) {
            Span subr = subrs[size_t(i)];
            // An empty subroutine is still added. This keeps the numbers of the later ones, and
            // also the count from which the bias is derived.
            if (copied_ + subr.size() > kMostCopies * data_.size()) subr = {};
            copied_ += subr.size();
            copies->Add(subr);
        }
    }

    // Fills one font dictionary from `dict` and from the private dictionary that it refers to. A
    // font with CIDs calls this for each of its dictionaries, other fonts call it once with the
    // top dictionary.
    void ReadDict(const Dict& dict, FEFontDict* result) {
        const std::vector<double>& place = dict.List(kPrivate);
        // The operands are the size and then the start. Both are limited before the conversion to
        // integers. If there are not exactly two, the private dictionary is empty and the defaults
        // apply.
        size_t size = place.size() == 2 ? size_t(std::clamp(place[0], 0.0, 1e9)) : 0;
        size_t start = place.size() == 2 ? size_t(std::clamp(place[1], 0.0, 1e9)) : 0;
        // The start must be limited first, because subspan requires a start within the data, and
        // the next line subtracts it from the size.
        start = std::min(start, data_.size());
        Dict values(data_.subspan(start, std::min(size, data_.size() - start)));

        result->charStringType = dict.Integer(kCharstringType, 2) == 1 ? 1 : 2;
        result->fontMatrix = MatrixOf(dict);
        const std::vector<double>& box = dict.List(kFontBBox);
        for (size_t i = 0; i < 4 && box.size() == 4; i++) result->fontBBox[i] = FEFixedFrom(box[i]);
        result->paintType = dict.Integer(kPaintType);
        result->strokeWidth = dict.FixedValue(kStrokeWidth);
        result->languageGroup = values.Integer(kLanguageGroup);
        result->expansionFactor = std::clamp(values.FixedValue(kExpansionFactor, 0.06), 0, kFixedOne);
        result->initialRandomSeed = values.Integer(kInitialRandomSeed);
        // Glyph programs of compact fonts are not encrypted, which -1 stands for.
        result->lenIV = -1;
        result->masters = {ReadPrivate(values)};
        // The offset of the subroutines is relative to the private dictionary, not to the
        // beginning of the font.
        if (values.Has(kSubrs)) CopySubrs(Index(data_, start + values.Offset(kSubrs)), &result->subrs);
        // Glyph programs of type 1 call subroutines by their plain numbers, so the biases are not
        // set.
        if (result->charStringType == 1) return;
        result->subroutineNumberBias = SubrBias(result->subrs.count());
        // The count comes from the INDEX, because the record has no global subroutines until Parse
        // copies them at the end.
        result->gSubNumberBias = SubrBias(globalSubrs_.Count());
    }

    // Returns the CID of each glyph if `cids` is true, otherwise the number of the string with its name.
    std::vector<int> ReadCharset(const Dict& top, bool cids) {
        // Glyph 0 is not listed in the file, so its entry is added here.
        std::vector<int> charset = {0};
        size_t count = size_t(GlyphCount());
        auto add = [&](int first, int last) {
            for (int i = first; i <= last && charset.size() < count; i++) charset.push_back(i);
        };
        size_t offset = top.Offset(kCharset);
        // The offsets 0 to 2 stand for predefined lists of names. They have no CIDs, so a font
        // with CIDs continues with the numbering below.
        if (offset <= 2 && !cids) {
            for (auto [first, last] : FEPredefinedCharset(int(offset))) add(first, last);
        } else if (offset > 2) {
            Reader reader(data_, offset);
            int format = int(reader.Read(1));
            while (charset.size() < count && !reader.AtEnd()) {
                int first = int(reader.Read(2));
                // Format 0 lists single numbers, the others list ranges with the count of further
                // numbers in one or two bytes. In format 1, the number 34 followed by 3 adds 34 to
                // 37.
                add(first, first + (format == 0 ? 0 : int(reader.Read(format == 1 ? 1 : 2))));
            }
        }
        if (cids) add(int(charset.size()), 65535); // the CIDs of other glyphs are their numbers
        // If the list of names was too short, the remaining glyphs get string 0.
        charset.resize(count);
        return charset;
    }

    std::unique_ptr<FERec> ReadNamedFont(const Dict& top) {
        auto rec = std::make_unique<FET1Rec>();
        ReadDict(top, &rec->dicts[0]);
        std::vector<int> charset = ReadCharset(top, false);
        // The glyphs are added in the order of their numbers, and before ReadEncoding, which looks
        // for some of them by name.
        for (int string : charset) rec->AddGlyph(String(string));
        rec->fontID = top.Integer(kUniqueID);
        rec->italicAngle = top.FixedValue(kItalicAngle);
        rec->underlinePosition = top.FixedValue(kUnderlinePosition, -100);
        rec->underlineThickness = top.FixedValue(kUnderlineThickness, 50);
        ReadEncoding(top, charset, *rec);
        return rec;
    }

    void ReadEncoding(const Dict& top, const std::vector<int>& charset, FET1Rec& rec) {
        // Offset 0 means the standard encoding and 1 the expert encoding. Anything else is the
        // position of a table in the font.
        size_t offset = top.Offset(kEncoding);
        rec.standardEncoding = offset == 0;
        if (offset == 1) {
            const PDGlyphNames& names = PDEncodeLoadEnc(resource::ExpertEncoding);
            for (size_t code = 0; code < 256; code++)
                rec.encoding[code] = names[code] ? rec.FindCharName(names[code], 0) : 0;
            return;
        }
        if (offset == 0) {
            for (int code = 0; code < 256; code++) {
                uint16_t glyph = rec.GlyphIndexForCode(code);
                rec.encoding[size_t(code)] = glyph == FET1Rec::kNoGlyph ? 0 : glyph;
            }
            return;
        }
        auto set = [&](int code, int glyph) {
            // A range can run past code 255 or past the last glyph. Such entries are dropped, but
            // the caller goes on counting, so later entries keep their glyphs.
            if (code < 256 && glyph < GlyphCount()) rec.encoding[size_t(code)] = uint16_t(glyph);
        };
        Reader reader(data_, offset);
        // Bit 0 of the format selects ranges instead of single codes, and bit 7 announces
        // additional codes at the end. Glyphs are assigned in order from 1, because glyph 0 has no
        // entry.
        int format = int(reader.Read(1)), entries = int(reader.Read(1)), glyph = 1;
        for (int i = 0; i < entries; i++) {
            // For example, the range 65 and 2 assigns the codes 65, 66 and 67 to the next three
            // glyphs. Without ranges, `more` is 0 and one code is assigned.
            int code = int(reader.Read(1)), more = format & 1 ? int(reader.Read(1)) : 0;
            for (; more >= 0; more--) set(code++, glyph++);
        }
        if (!(format & 0x80)) return;
        for (int left = int(reader.Read(1)); left > 0; left--) { // additional codes of glyphs
            int code = int(reader.Read(1)), string = int(reader.Read(2));
            // The additional entries name a glyph by its string number, so the glyph is the place
            // of that number in the charset.
            auto found = std::find(charset.begin(), charset.end(), string);
            if (found != charset.end()) set(code, int(found - charset.begin()));
        }
    }

    std::unique_ptr<FERec> ReadCIDFont(const Dict& top) {
        auto rec = std::make_unique<FECIDRec>();
        const std::vector<double>& system = top.List(kROS);
        if (system.size() == 3) {
            rec->registry = String(int(std::clamp(system[0], 0.0, 65535.0)));
            rec->ordering = String(int(std::clamp(system[1], 0.0, 65535.0)));
            rec->supplement = FixedRound(FEFixedFrom(system[2]));
        }
        Index dicts(data_, top.Offset(kFDArray));
        // The number of a dictionary has to fit into one byte of the CID map.
        if (dicts.Count() == 0 || dicts.Count() > 256) return nullptr;
        rec->dicts.resize(size_t(dicts.Count()));
        for (size_t i = 0; i < rec->dicts.size(); i++) {
            Dict dict(dicts[i]);
            ReadDict(dict, &rec->dicts[i]);
            // Without an outer matrix, the one that ReadDict has stored remains.
            if (!top.Has(kFontMatrix)) continue;
            FEFontMatrix outer = MatrixOf(top);
            if (dict.Has(kFontMatrix)) {
                auto [a, b, c, d, h, v] = FEMatrixConcatFrac(
                    MatrixOf(dict), {outer.a, outer.b, outer.c, outer.d, outer.h, outer.v});
                // If both matrices scale by 0.001, the product is 0.000001 and glyphs would nearly
                // vanish, so the inner matrix is used alone. An inner 0.001 with an outer 1 gives
                // 0.001 and is kept.
                const bool scaledTwice = std::abs(int64_t(a)) < FEFracFrom(0.00001);
                outer = scaledTwice ? MatrixOf(dict) : FEFontMatrix{a, b, c, d, h, v};
            }
            rec->dicts[i].fontMatrix = outer;
        }

        std::vector<int> cids = ReadCharset(top, true);
        std::vector<uint8_t> choice = ReadFDSelect(top.Offset(kFDSelect), rec->dicts.size());
        // The map reaches to the largest CID, so each entry written below lies inside it.
        rec->cidCount = *std::max_element(cids.begin(), cids.end()) + 1;
        rec->fdBytes = 1;
        rec->gdBytes = 2;
        // An entry has 3 bytes: the dictionary, then the glyph number with its high byte first.
        // Glyph 300 is stored as 1 and 44.
        rec->cidMap.resize(size_t(rec->cidCount) * 3);
        // A CID without a glyph shows glyph 0, so it also needs the font dictionary of this glyph.
        for (size_t at = 0; at < rec->cidMap.size(); at += 3) rec->cidMap[at] = choice[0];
        for (size_t glyph = 0; glyph < cids.size(); glyph++) {
            // If two glyphs have the same CID, the later one replaces the earlier one.
            uint8_t* entry = rec->cidMap.data() + size_t(cids[glyph]) * 3;
            entry[0] = choice[glyph];
            entry[1] = uint8_t(glyph >> 8);
            entry[2] = uint8_t(glyph);
        }
        // The pointer stays valid when the record is returned, because only its owner changes.
        source_->cids = rec.get();
        return rec;
    }

    // Returns the number of the font dictionary of each glyph. Glyphs that the table does not
    // cover, and invalid numbers, get dictionary 0, so the results can be used as indexes.
    std::vector<uint8_t> ReadFDSelect(size_t offset, size_t dictCount) {
        std::vector<uint8_t> choice(size_t(GlyphCount()), 0);
        if (offset == 0) return choice;
        Reader reader(data_, offset);
        auto valid = [=](uint32_t dict) { return uint8_t(dict < dictCount ? dict : 0); };
        if (reader.Read(1) == 0) {
            for (uint8_t& dict : choice) dict = valid(reader.Read(1));
            return choice;
        }
        int ranges = int(reader.Read(2));
        size_t first = reader.Read(2);
        for (int i = 0; i < ranges && !reader.AtEnd(); i++) {
            uint8_t dict = valid(reader.Read(1));
            // The end of a range is also the start of the next. The numbers 0, dictionary 1, 10,
            // dictionary 0, 20 give dictionary 1 to the glyphs 0 to 9 and dictionary 0 to the
            // glyphs 10 to 19.
            size_t next = reader.Read(2);
            for (size_t glyph = first; glyph < std::min(next, choice.size()); glyph++) choice[glyph] = dict;
            first = next;
        }
        return choice;
    }

    std::unique_ptr<Source> source_ = std::make_unique<Source>();
    Span data_;
    Index strings_, globalSubrs_;
    size_t copied_ = 0; // the number of bytes in all subroutines that were copied
};

// Returns the compact font inside an OpenType file. Returns any other file unchanged.
FEBytes FindFont(const FEBytes& file, int face) {
    const uint32_t mark = Reader(file.bytes).Read(4);
    // A bare compact font begins with the byte 1, so it cannot be mistaken for one of these marks.
    if (mark != TTSTag("OTTO") && mark != TTSTag("ttcf") && mark != 0x10000) return file;
    FERec rec;
    rec.source = FSNewFileSource(file, face);
    try {
        return {TTSTables(rec).Read(TTSTag("CFF ")).bytes, file.owner};
    } catch (const FEError&) {
        // Parse returns null for empty data, so a damaged file is reported like one without
        // glyphs.
        return {};
    }
}

} // namespace

std::unique_ptr<FERec> FSParseCFF(const FEBytes& program, int face) {
    return Parser(FindFont(program, face)).Parse();
}
