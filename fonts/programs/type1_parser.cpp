// A Type 1 program has a font dictionary in PostScript, and then an encrypted part with the Private
// dictionary, the subroutines and the glyphs. Each subroutine and glyph is encrypted a second time.
//
// A multiple-master font has most values twice: for the default design, and as arrays with one value for each
// master.
#include "fonts/programs/type1_parser.h"

#include "fontengine/mm_fit.h"
#include "fonts/encodings.h"
#include "fonts/programs/ps_scanner.h"
#include "fonts/programs/type1_sections.h"

#include <algorithm>

namespace {

// Limits the declared count as well as the number of each subroutine, because both can set the
// size of the vector in ReadSubrs.
constexpr int kMostSubrs = 65536;
// Glyph numbers are stored as uint16_t. FinishEncoding may add one more glyph to this many, and
// its number is then 65534, which still fits.
constexpr int kMostGlyphs = 65534;

// Decrypts the programs of glyphs when they are needed.
class Source final : public FEFontSource {
public:
    // A position in `part`, counted from its start. The .notdef that FinishEncoding adds has a
    // length of 0.
    struct Place {
        uint32_t start, length;
    };
    // The decrypted second part, or the whole text if nothing is encrypted. It must stay unchanged
    // once `glyphs` is filled, because the places refer to it.
    FSPlainBytes part;
    // The index is the glyph number, so each AddGlyph on the record needs one push_back here.
    std::vector<Place> glyphs;
    // The number of extra bytes at the start of each encrypted program. A negative number means
    // that programs are not encrypted a second time.
    int lenIV = 4;

    FEBytes CharString(int, int glyph) override {
        if (glyph < 0 || size_t(glyph) >= glyphs.size()) return {};
        std::span<const uint8_t> program(part.data() + glyphs[size_t(glyph)].start,
                                         glyphs[size_t(glyph)].length);
        if (lenIV < 0) return {program, nullptr}; // the font record keeps the bytes in memory
        // The decrypted bytes exist only for this call, so the result carries their owner with it.
        auto plain = std::make_shared<FSPlainBytes>(FSDecrypt(program, kFSGlyphKey, size_t(lenIV)));
        return {{plain->data(), plain->size()}, plain};
    }
};

// A key whose value is a number, or in a multiple-master font an array with a number for each master design.
// If `inArray` is true, this value is the first element of another array, such as [30] or [[30 45]].
struct MasterKey {
    const char* name;
    Fixed FEPrivate::*field;
    bool inArray;
};
constexpr MasterKey kMasterKeys[] = {
    {"BlueScale", &FEPrivate::blueScale, false}, {"BlueFuzz", &FEPrivate::blueFuzz, false},
    {"BlueShift", &FEPrivate::blueShift, false}, {"StdHW", &FEPrivate::stdHW, true},
    {"StdVW", &FEPrivate::stdVW, true},
};
// FinishZones relies on this order: an even index is a list whose first pair is a bottom zone, and
// the odd index after it is the list of the same family that has bottom zones only.
constexpr const char* kZoneKeys[] = {"BlueValues", "OtherBlues", "FamilyBlues", "FamilyOtherBlues"};

// Collects values while it scans, and postpones whatever depends on values that may come later,
// such as zones and the encoding. A parser can be used once, because Parse gives its record and
// source away.
class Parser {
public:
    std::unique_ptr<FET1Rec> Parse(std::span<const uint8_t> file) {
        const FSType1Sections sections = FSSplitType1(file);
        if (sections.secret.empty()) {
            // Copies the text because the places of glyphs must refer to bytes that the source
            // owns.
            source_->part.assign(sections.text.begin(), sections.text.end());
        } else {
            // Glyphs are not read here. Their places would count from the start of this text, but
            // CharString looks them up in the decrypted part.
            ReadDictionaries(sections.text, false);
            source_->part = FSDecrypt(sections.secret, kFSSecretKey, 4);
        }
        ReadDictionaries(source_->part, true);
        if (source_->glyphs.empty()) return nullptr;
        FinishEncoding();
        // Must wait until both parts are read, since WeightVector decides how many masters need
        // zones.
        FinishZones();
        // Any key of a multiple-master font can create the blend. Without a WeightVector there are
        // no masters, and the font is treated as an ordinary one.
        if (rec_->blend && rec_->blend->masterCount == 0) rec_->blend = nullptr;
        if (rec_->blend) FinishBlend();
        // Comes last because FinishEncoding may still add a glyph to the source.
        rec_->source = std::move(source_);
        return std::move(rec_);
    }

private:
    FEFontDict& Dict() { return rec_->dicts[0]; }
    // ReadDesign copies the first element to create the others, so the list must not be empty.
    std::vector<FEPrivate>& Masters() { return Dict().masters; }

    // Looks for known names at any depth, without following the structure of the dictionaries. An
    // unknown name such as /Private consumes nothing more, so the names inside its dictionary are
    // found next.
    void ReadDictionaries(std::span<const uint8_t> part, bool withGlyphs) {
        PSScanner text(part);
        while (true) {
            PSToken token = text.Next();
            if (token.kind == PSToken::kEnd) return;
            if (token.kind != PSToken::kName) continue;
            if (token.text == "Encoding")
                ReadEncoding(text);
            else if (token.text == "Subrs")
                ReadSubrs(text);
            else if (token.text == "CharStrings" && withGlyphs)
                ReadGlyphs(text, part);
            else if (!ReadPrivate(token.text, text))
                ReadFont(token.text, text);
        }
    }

    // --- Values of the font ----------------------------------------------------------

    bool ReadPrivate(std::string_view key, PSScanner& text) {
        // Reads the value once and hands it to each master that exists so far. Masters that a
        // later WeightVector adds are copies of the first one.
        auto set = [&](auto assign) {
            PSValue value = text.Value();
            for (size_t i = 0; i < Masters().size(); i++) assign(Masters()[i], value, i);
            return true;
        };
        for (const MasterKey& known : kMasterKeys) {
            if (key != known.name) continue;
            return set([&](FEPrivate& master, const PSValue& value, size_t i) {
                // Keeps the present value if the array is empty, and protects the access to its
                // first element.
                if (known.inArray && value.list.empty()) return;
                // For [[40 160 40 160]], the master 1 gets 160. For [88], the first element is a
                // single number, for which At returns 88 whatever the master is.
                master.*known.field = FEFixedFrom(known.inArray ? value.list[0].At(i) : value.At(i));
            });
        }
        for (int i = 0; i < 4; i++) {
            if (key != kZoneKeys[i]) continue;
            // Only stored here. FinishZones converts the lists when the number of masters is
            // final.
            blues_[i] = text.Value();
            return true;
        }
        for (auto [name, field] :
             {std::pair("StemSnapH", &FEPrivate::stemSnapH), {"StemSnapV", &FEPrivate::stemSnapV}}) {
            if (key != name) continue;
            // The outer array has an element for each width, and the inner ones have a number for
            // each master: [[30 90][40 100]] gives the master 1 the widths 90 and 100.
            return set([&, f = field](FEPrivate& master, const PSValue& value, size_t i) {
                FEStemSnaps& snaps = master.*f;
                snaps.count = int(std::min<size_t>(value.list.size(), kFEMaxStemSnaps));
                for (int j = 0; j < snaps.count; j++)
                    snaps.widths[size_t(j)] = FEFixedFrom(value.list[size_t(j)].At(i));
            });
        }
        if (key != "ForceBold") return false;
        // The scanner gives the word "true" the number 1, so a comparison with 0 is enough.
        return set(
            [](FEPrivate& master, const PSValue& value, size_t i) { master.forceBold = value.At(i) != 0; });
    }

    void ReadFont(std::string_view key, PSScanner& text) {
        // These helpers read from the text only when they are called. A key that matches no branch
        // therefore reaches ReadDesign with its value still unread.
        auto number = [&] { return text.Value().number; };
        auto fixed = [&] { return FEFixedFrom(number()); };
        auto integer = [&] { return FixedRound(FEFixedFrom(number())); };
        if (key == "FontName") {
            // Only the first name counts. Later, /FontName can be an operand in a procedure.
            const PSValue name = text.Value();
            // The value has been read in any case, so that the scanner is behind it even if the
            // name is not used.
            if (rec_->name.empty()) rec_->name = name.text;
        } else if (key == "FontMatrix")
            ReadMatrix(text.Value());
        else if (key == "FontBBox")
            ReadBox(text.Value());
        else if (key == "PaintType")
            Dict().paintType = integer();
        else if (key == "StrokeWidth")
            Dict().strokeWidth = fixed();
        else if (key == "LanguageGroup")
            Dict().languageGroup = integer();
        else if (key == "ExpansionFactor")
            Dict().expansionFactor = std::clamp(fixed(), 0, kFixedOne);
        else if (key == "ForceBoldThreshold")
            Dict().forceBoldThreshold = fixed();
        else if (key == "initialRandomSeed")
            Dict().initialRandomSeed = integer();
        else if (key == "lenBuildCharArray")
            Dict().lenBuildCharArray = integer();
        else if (key == "lenIV")
            source_->lenIV = Dict().lenIV = std::clamp(integer(), -1, 64);
        else if (key == "UniqueID")
            rec_->fontID = int32_t(std::clamp(number(), 0.0, double(INT32_MAX)));
        else if (key == "UnderlinePosition")
            rec_->underlinePosition = fixed();
        else if (key == "UnderlineThickness")
            rec_->underlineThickness = fixed();
        else if (key == "ItalicAngle")
            rec_->italicAngle = fixed();
        else
            ReadDesign(key, text);
    }

    void ReadMatrix(const PSValue& value) {
        auto at = [&](size_t i) { return FEFracFrom(value.At(i)); };
        // Otherwise the matrix that the dictionary already has is kept. The first element is
        // tested after its conversion, so a number that becomes 0 is refused as well.
        if (value.list.size() == 6 && at(0) != 0)
            Dict().fontMatrix = {at(0), at(1), at(2), at(3), at(4), at(5)};
    }

    void ReadBox(const PSValue& value) {
        if (value.list.size() != 4) return;
        // A flat array is the box of the default design. A nested one has a list for each side,
        // not for each master, and goes to the blend instead.
        if (!value.list[0].isList) {
            for (size_t side = 0; side < 4; side++) Dict().fontBBox[side] = FEFixedFrom(value.At(side));
            return;
        }
        // With {{0 0 0 0}{-20 -20 -20 -20}{300 340 700 740}{700 700 720 720}}, there are four
        // boxes, and the master 1 gets 0, -20, 340 and 700.
        Blend().masterBoxes.resize(std::min<size_t>(value.list[0].list.size(), kFEMaxMasters));
        for (size_t master = 0; master < Blend().masterBoxes.size(); master++)
            for (size_t side = 0; side < 4; side++)
                Blend().masterBoxes[master][side] = FEFixedFrom(value.list[side].At(master));
    }

    // Creates the alignment zones from pairs of edges. In BlueValues and FamilyBlues, only the first pair is
    // a bottom zone. In OtherBlues and FamilyOtherBlues, all pairs are bottom zones.
    void FinishZones() {
        for (size_t master = 0; master < Masters().size(); master++) {
            for (int family : {0, 2}) {
                FEZones& zones = family ? Masters()[master].familyBlues : Masters()[master].blues;
                for (int list : {family, family + 1}) {
                    const std::vector<PSValue>& edges = blues_[list].list;
                    // An edge without a partner at the end of a list is ignored, and so are pairs
                    // beyond the capacity of the zones.
                    for (size_t i = 0; i + 1 < edges.size() && zones.count < kFEMaxZones; i += 2) {
                        // Starting from empty zones, BlueValues [-15 0 700 715] and OtherBlues
                        // [-250 -240] give the zones 0 to 2. Bits 0 and 2 are set, so the mask is
                        // 5.
                        if (list != family || i == 0) zones.bottomMask |= 1u << zones.count;
                        // The second edge of a pair is stored first: -15 0 becomes {0, -15}. An
                        // edge can itself be an array with a number for each master.
                        zones.zones[size_t(zones.count++)] = {FEFixedFrom(edges[i + 1].At(master)),
                                                              FEFixedFrom(edges[i].At(master))};
                    }
                }
            }
        }
    }

    // --- Encoding ----------------------------------------------------------------

    // Reads an encoding, which is the name of a standard one, an array of names, or "dup 65 /A put" for each
    // code.
    void ReadEncoding(PSScanner& text) {
        PSToken token = text.Peek();
        // The word stays unread, and ReadDictionaries skips it because it is not a name.
        if (token.text == "StandardEncoding") return;
        // Drops the entries of an earlier encoding. From here on, the list has exactly 256
        // entries.
        encoding_.assign(256, std::string());
        rec_->standardEncoding = false;
        if (token.text == "ISOLatin1Encoding" || token.text == "ExpertEncoding") {
            const PDGlyphNames& names =
                PDEncodeLoadEnc(token.text[0] == 'E' ? resource::ExpertEncoding : resource::WinAnsiEncoding);
            // A code without a name has a null pointer in the table, from which no std::string can
            // be made.
            for (size_t code = 0; code < 256; code++) encoding_[code] = names[code] ? names[code] : "";
            return;
        }
        if (token.kind == PSToken::kOpen) {
            PSValue names = text.Value();
            for (size_t code = 0; code < std::min<size_t>(names.list.size(), 256); code++)
                encoding_[code] = names.list[code].text;
            return;
        }
        while (true) {
            size_t before = text.Position();
            token = text.Next();
            if (token.kind == PSToken::kEnd || token.text == "def" || token.text == "readonly") return;
            if (token.text == "Private" || token.text == "FontBBox") return text.Seek(before - 1);
            // Skips everything outside an entry, such as the loop with which many fonts first fill
            // the array with .notdef.
            if (token.text != "dup") continue;
            PSToken code = text.Next(), name = text.Next();
            // The range is checked before the number is converted to an index. "dup 65 /A put"
            // stores "A" at 65, and an entry in another form is passed over.
            if (code.kind == PSToken::kNumber && name.kind == PSToken::kName && code.number >= 0 &&
                code.number < 256)
                encoding_[size_t(code.number)] = name.text;
        }
    }

    void FinishEncoding() {
        if (rec_->FindCharName(".notdef", FET1Rec::kNoGlyph) == FET1Rec::kNoGlyph) {
            rec_->AddGlyph(".notdef"); // otherwise the first glyph would be used for missing ones
            // An empty place keeps the source in step with the glyphs of the record.
            source_->glyphs.push_back({});
        }
        rec_->notdef = rec_->FindCharName(".notdef", 0);
        // This is also true if the list has no entries at all, so the loop below indexes it only
        // when it has 256.
        if (std::all_of(encoding_.begin(), encoding_.end(), [](auto& name) { return name.empty(); }))
            rec_->standardEncoding = true;
        for (int code = 0; code < 256; code++) {
            uint16_t glyph = rec_->standardEncoding
                                 ? rec_->GlyphIndexForCode(code)
                                 : rec_->FindCharName(encoding_[size_t(code)], FET1Rec::kNoGlyph);
            // Codes whose glyph the font lacks show .notdef.
            rec_->encoding[size_t(code)] = glyph == FET1Rec::kNoGlyph ? rec_->notdef : glyph;
        }
    }

    // --- Programs ----------------------------------------------------------------

    // Reads the subroutines, which have the form "dup 5 23 RD <23 bytes> NP". They can be in any order.
    void ReadSubrs(PSScanner& text) {
        PSToken count = text.Next();
        // Only the first set of subroutines counts. Without a number, the name is not followed by
        // a set.
        if (count.kind != PSToken::kNumber || Dict().subrs.count() > 0) return;
        std::vector<std::span<const uint8_t>> programs(
            size_t(std::clamp(count.number, 0.0, double(kMostSubrs))));
        while (true) {
            size_t before = text.Position();
            PSToken token = text.Next();
            if (token.kind == PSToken::kEnd) break;
            // The array ends with one of these words or at the next key. The scanner goes back
            // before a key, such as /CharStrings, so that ReadDictionaries can read it.
            if (token.kind == PSToken::kName || token.text == "def" || token.text == "ND" ||
                token.text == "|-") {
                if (token.kind == PSToken::kName) text.Seek(before);
                break;
            }
            if (token.text != "dup") continue;
            // The two tokens are read from left to right, first the number of the subroutine and
            // then its length.
            PSToken number = text.Next(), length = text.Next();
            text.Next(); // skips the word RD
            if (number.kind != PSToken::kNumber || length.kind != PSToken::kNumber) continue;
            // Read before the number is checked. Otherwise the bytes of a refused subroutine would
            // be scanned as text, and could look like tokens.
            std::span<const uint8_t> program = text.Binary(length.number);
            // Written as a negation so that a NaN is refused, too.
            if (!(number.number >= 0 && number.number < kMostSubrs)) continue;
            // The number may exceed the declared count, in which case the list grows.
            programs.resize(std::max(programs.size(), size_t(number.number) + 1));
            programs[size_t(number.number)] = program;
        }
        // Numbers that were not defined are added as empty programs, so that the index of each
        // subroutine remains its number.
        for (std::span<const uint8_t> program : programs) {
            // Uses the lenIV known at this point, so the key must come before the subroutines.
            // Glyphs are different: they are decrypted on request, after everything is read.
            if (Dict().lenIV < 0)
                Dict().subrs.Add(program);
            else
                Dict().subrs.Add(FSDecrypt(program, kFSGlyphKey, size_t(Dict().lenIV)));
        }
    }

    // Reads the glyphs, which have the form "/A 186 RD <186 bytes> ND".
    void ReadGlyphs(PSScanner& text, std::span<const uint8_t> part) {
        if (text.Peek().kind != PSToken::kNumber) return; // this is only the name, without glyphs
        while (source_->glyphs.size() < kMostGlyphs) {
            PSToken name = text.Next();
            if (name.kind == PSToken::kEnd || name.text == "end") return;
            // Skips what stands between glyphs, such as "dict dup begin" before the first one and
            // ND after each.
            if (name.kind != PSToken::kName) continue;
            PSToken length = text.Next();
            text.Next(); // skips the word RD
            if (length.kind != PSToken::kNumber) continue;
            std::span<const uint8_t> program = text.Binary(length.number);
            // Binary returns nothing if the text is cut off. Such a glyph is left out completely,
            // so that the record and the source stay in step.
            if (program.empty()) continue;
            rec_->AddGlyph(std::string(name.text));
            // The difference is an offset into source_->part, since Parse passes exactly these
            // bytes when glyphs are read.
            source_->glyphs.push_back({uint32_t(program.data() - part.data()), uint32_t(program.size())});
        }
    }

    // --- Multiple masters ------------------------------------------------------------

    FEBlend& Blend() {
        // Even a call that only reads creates the blend, so test rec_->blend directly to find out
        // whether there is one.
        if (!rec_->blend) rec_->blend = std::make_unique<FEBlend>();
        return *rec_->blend;
    }

    void ReadDesign(std::string_view key, PSScanner& text) {
        if (key == "WeightVector") {
            PSValue value = text.Value();
            int count = int(std::min<size_t>(value.list.size(), kFEMaxMasters));
            // Returns before Blend is called, so a value that is not an array does not turn the
            // font into a multiple-master font.
            if (count == 0) return;
            Blend().masterCount = count;
            for (int i = 0; i < count; i++)
                Blend().defaultWeights[size_t(i)] = FEFixedFrom(value.At(size_t(i)));
            // New masters begin as copies of the first one, which keeps the values that were read
            // before this key.
            Masters().resize(size_t(count), Masters()[0]);
        } else if (key == "BlendDesignPositions") {
            positions_ = text.Value();
            // There is one list for each master, with a coordinate for each axis: [[0 0][1 0][0
            // 1][1 1]] describes four masters and two axes.
            if (!positions_.list.empty())
                Blend().axisCount = int(std::min<size_t>(positions_.list[0].list.size(), kFEMaxAxes));
        } else if (key == "BlendAxisTypes") {
            PSValue value = text.Value();
            for (size_t i = 0; i < std::min<size_t>(value.list.size(), kFEMaxAxes); i++)
                Blend().axisNames[i] = value.list[i].text;
        } else if (key == "BlendDesignMap") {
            PSValue value = text.Value();
            for (size_t axis = 0; axis < std::min<size_t>(value.list.size(), kFEMaxAxes); axis++) {
                // A second map in the font replaces the first instead of extending it.
                Blend().designMaps[axis].clear();
                // Each point pairs a design coordinate with its position on the axis. [[200 0][800
                // 1]] maps the weights 200 to 800 to the range 0 to 1.
                for (const PSValue& point : value.list[axis].list)
                    Blend().designMaps[axis].push_back({FEFixedFrom(point.At(0)), FEFixedFrom(point.At(1))});
            }
        }
    }

    // Finds the master design at each corner of the design space. If a master design is not at a corner, or
    // shares its corner with another one, only the font's default design can be used.
    void FinishBlend() {
        FEBlend& blend = Blend();
        blend.cornerTable = FENewBitIndexTable(blend.axisCount, blend.masterCount);
        // Clearing the table also ends the loop, and an empty table is the sign that the masters
        // cannot be used.
        for (int master = 0; master < blend.masterCount && !blend.cornerTable.empty(); master++) {
            std::vector<Fixed> corner(size_t(blend.axisCount));
            // A master without a position keeps zeros and counts as being at the origin. If
            // another master is there already, the table is cleared.
            if (size_t(master) < positions_.list.size())
                for (size_t axis = 0; axis < corner.size(); axis++)
                    corner[axis] = FEFixedFrom(positions_.list[size_t(master)].At(axis));
            if (!FEBitIndexTableSet(blend.cornerTable, master, corner)) blend.cornerTable.clear();
        }
    }

    std::unique_ptr<FET1Rec> rec_ = std::make_unique<FET1Rec>();
    std::unique_ptr<Source> source_ = std::make_unique<Source>();
    // Names by code, either empty or with 256 entries. They become glyph numbers in
    // FinishEncoding, because the encoding usually comes before the glyphs.
    std::vector<std::string> encoding_;
    PSValue blues_[4]; // in the order of kZoneKeys
    // Kept until FinishBlend, since the number of masters may not be known yet when the positions
    // are read.
    PSValue positions_;
};

} // namespace

// Returns null if the program has no glyphs.
std::unique_ptr<FET1Rec> FSParseType1(std::span<const uint8_t> program) { return Parser().Parse(program); }
