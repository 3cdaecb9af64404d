// Writes the dictionaries of a Type 1 font. Those of the compact font are read twice, because PostScript
// needs the number of entries in advance. The key that contains PostScript is omitted.
#include "print/compact/compact_converter.h"

#include "fontengine/compact_keys.h"
#include "print/compact/type1_output.h"
#include "print/compact/type2_converter.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

namespace compact {
namespace {

using type1::NumberText;

// --- Memory ----------------------------------------------------------------------------------

class ClientMemory final : public std::pmr::memory_resource {
public:
    explicit ClientMemory(CFFAllocateProc procedure) : procedure_(procedure) {}
    bool hasFailed = false; // whether the client could not free a block

private:
    // One procedure of the client does both jobs: a null block with a size allocates, and a block
    // with size 0 frees. Failure is thrown as a CFFError so that Attempt can return it.
    void* do_allocate(size_t size, size_t) override {
        void* block = nullptr;
        if (!procedure_(&block, size)) throw kCFFNoMemory;
        return block;
    }
    // Blocks are also freed by destructors, which must not throw, so a failure is only noted here.
    // CFFConvClose reports it.
    void do_deallocate(void* block, size_t, size_t) override { hasFailed |= !procedure_(&block, 0); }
    bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }

    CFFAllocateProc procedure_;
};

// Below this point errors are thrown, while the public functions return them. Only a CFFError is
// turned into a result.
template <class Work> CFFError Attempt(Work work) {
    try {
        work();
        return kCFFDone;
    } catch (const CFFError error) {
        return error;
    }
}

// --- Keys ------------------------------------------------------------------------------------

enum Form { kText, kPlainText, kTruth, kNumber, kSums, kHiddenSums, kStemSnaps, kBox, kMatrix, kCodes };
// Links a key of the compact font to its PostScript name and to the way its operands are written.
// A key that is in none of the tables is skipped without an error.
struct Entry {
    int key;
    const char* name;
    Form form;
    const char* missing = nullptr; // written if the compact font does not have the key
};

// WriteTopDict puts these into the FontInfo dictionary. An entry with a fourth value is written
// for every font, the others only if the font has the key.
constexpr Entry kInfoEntries[] = {
    {0, "version", kText},
    {1, "Notice", kText},
    {2, "FullName", kText},
    {3, "FamilyName", kText},
    {4, "Weight", kText},
    {Escaped(0), "Copyright", kText},
    {kItalicAngle, "ItalicAngle", kNumber, "0 def"},
    {Escaped(1), "isFixedPitch", kTruth, "false def"},
    {kUnderlinePosition, "UnderlinePosition", kNumber, "-100 def"},
    {kUnderlineThickness, "UnderlineThickness", kNumber, "50 def"},
    {Escaped(22), "BaseFontName", kPlainText},
    {Escaped(23), "BaseFontBlend", kSums},
};
constexpr Entry kFontEntries[] = {
    {kFontBBox, "FontBBox", kBox, "{ 0 0 0 0 } readonly def"},
    {kPaintType, "PaintType", kNumber, "0 def"},
    {kFontMatrix, "FontMatrix", kMatrix, "[0.001 0 0 0.001 0 0] readonly def"},
    {kStrokeWidth, "StrokeWidth", kNumber},
    {kUniqueID, "UniqueID", kNumber},
    {kEncoding, "Encoding", kCodes, "StandardEncoding def"},
};
constexpr Entry kPrivateEntries[] = {
    {kForceBold, "ForceBold", kTruth, "false def"},
    {kBlueValues, "BlueValues", kHiddenSums, "[] def"},
    {7, "OtherBlues", kHiddenSums},
    {8, "FamilyBlues", kHiddenSums},
    {9, "FamilyOtherBlues", kHiddenSums},
    {kStdHW, "StdHW", kHiddenSums},
    {kStdVW, "StdVW", kHiddenSums},
    {Escaped(9), "BlueScale", kNumber},
    {Escaped(10), "BlueShift", kNumber},
    {Escaped(11), "BlueFuzz", kNumber},
    {kStemSnapH, "StemSnapH", kStemSnaps},
    {Escaped(13), "StemSnapV", kStemSnaps},
    {Escaped(15), "ForceBoldThreshold", kNumber},
    {kUniqueID, "UniqueID", kNumber},
};
// Written only for Type 2 output. For Type 1, the glyph conversion gets both widths in T2Font
// instead.
constexpr Entry kType2Entries[] = {{kDefaultWidthX, "defaultWidthX", kNumber},
                                   {kNominalWidthX, "nominalWidthX", kNumber}};

using Entries = std::span<const Entry>;

const Entry* Find(Entries entries, int key) {
    const auto found = std::ranges::find(entries, key, &Entry::key);
    return found == entries.end() ? nullptr : &*found;
}

// Holds the operands of a dictionary by key, so that they can be counted and looked up before
// anything is written. If a key occurs twice, the later operands replace the earlier ones.
class Values {
public:
    void Keep(int key, const Operands& operands) { values_[key] = operands; }
    bool Has(int key) const { return values_.contains(key); }
    // The key must be present, or at() throws an exception that Attempt does not catch; callers
    // ask Has first. Too few operands are an error of the font.
    const CFFOperand& Operand(int key, size_t index = 0) const {
        if (values_.at(key).size() <= index) throw kCFFFewOperands;
        return values_.at(key)[index];
    }
    double Number(int key, double missing = 0) const { return Has(key) ? Operand(key).value : missing; }
    // Limits the number before the conversion, because converting a negative or huge double to
    // size_t is undefined. A missing key gives 0, and a far too large offset stays large enough to
    // fail the later comparison with the font's length.
    size_t Offset(int key, size_t index = 0) const {
        return Has(key) ? size_t(std::clamp(Operand(key, index).value, 0.0, 4e9)) : 0;
    }
    // Counts exactly the entries that WriteEntries and WriteMissing cover between them. A font
    // without any key in kFontEntries still gets 4, as four of these have a value for this case.
    int CountWritten(Entries entries) const {
        return int(std::ranges::count_if(
            entries, [&](const Entry& entry) { return Has(entry.key) || entry.missing; }));
    }

private:
    std::map<int, Operands> values_;
};

// Uses the operand's own text where there is one, so that the number is not formatted anew.
std::string TextOf(const CFFOperand& operand) {
    return operand.text.empty() ? NumberText(operand.value) : operand.text;
}

std::string ListOf(const Operands& operands, size_t count) {
    if (operands.size() < count) throw kCFFFewOperands;
    std::string text;
    for (size_t i = 0; i < count; i++) text += TextOf(operands[i]) + " ";
    return text;
}

// Returns an array as PostScript. In the compact font, each number is stored as the difference from the
// number before it. `last` must be 0, and is set to the last number.
std::string SumsOf(const Operands& operands, double* last) {
    // The stored numbers -15 15 450 10, for example, become [ -15 0 450 460 ].
    std::string text = "[ ";
    for (const CFFOperand& operand : operands) text += NumberText(*last += operand.value) + " ";
    return text + "] ";
}

// --- One font ----------------------------------------------------------------------------------

class FontWriter {
public:
    FontWriter(const FontSet& set, int font, type1::Output& out, int lenIV, int type, ClientMemory& memory)
        : set_(set), name_(set.names[font]), topDict_(set.topDicts[font]), out_(out), lenIV_(lenIV),
          type_(type), memory_(memory) {}

    // The order matters beyond the output. ReadTopDict finds the glyphs and decides whether they
    // are converted, and WritePrivate fills font_, which WriteGlyphs needs.
    void Write(bool anyKeyOrder) {
        ReadTopDict(anyKeyOrder);
        WriteTopDict();
        WritePrivate();
        WriteGlyphs();
        out_.Finish();
    }

private:
    void ReadTopDict(bool anyKeyOrder) {
        bool isPastInfo = false;
        ForEachKey(topDict_, [&](int key, const Operands& operands) {
            // Once a key of kFontEntries has occurred, a key of kInfoEntries is an error, unless
            // the client accepts any order. Keys that are in neither table do not matter.
            if (!anyKeyOrder && isPastInfo && Find(kInfoEntries, key)) throw kCFFKeyOrder;
            isPastInfo |= Find(kFontEntries, key) != nullptr;
            top_.Keep(key, operands);
        });
        if (!top_.Has(kCharStrings) || top_.Has(kROS)) throw kCFFNoCharStrings;
        if (top_.Offset(kCharStrings) + 3 > set_.data.size()) throw kCFFBadCharStrings;
        // Without the key, the glyphs count as Type 2. They can be copied as they are or converted
        // from 2 to 1; a request for 2 from a font that stores 1 is refused.
        const double stored = top_.Number(kCharstringType, 2);
        if (type_ < 1 || (stored != 1 && stored != 2) || type_ > stored) throw kCFFBadType;
        converts_ = type_ != stored;
        charStrings_ = CFFIndex(set_.data, top_.Offset(kCharStrings));
        charset_ = ReadCharset(set_.data, top_.Offset(kCharset), charStrings_.Count());
    }

    void WriteTopDict() {
        // The 7 leaves room for entries outside the table, such as FontInfo, FontName and
        // FontType. With only the four default entries, the dictionary is created for 4 + 7 = 11.
        out_.Line(std::to_string(top_.CountWritten(kFontEntries) + 7) + " dict begin");
        out_.Line("/FontInfo " + std::to_string(top_.CountWritten(kInfoEntries) + 2) + " dict dup begin");
        WriteMissing(kInfoEntries, top_);
        WriteEntries(kInfoEntries, topDict_);
        out_.Line("end readonly def");
        out_.Line("/FontName " + type1::NameText(std::string(name_.begin(), name_.end())) + " def");
        out_.Line("/FontType " + std::to_string(type_) + " def");
        WriteMissing(kFontEntries, top_);
        WriteEntries(kFontEntries, topDict_);
    }

    void WritePrivate() {
        // The first operand is the size and the second the position. Without the key both are 0,
        // so the dictionary is empty and only the default entries are written.
        const size_t size = top_.Offset(kPrivate, 0), start = top_.Offset(kPrivate, 1);
        if (start + size > set_.data.size()) throw kCFFTooShort;
        const Bytes dict = set_.data.subspan(start, size);
        // All keys are collected before the first is written. The number of entries depends on
        // them, and the stem snaps need the standard width even if it comes later.
        ForEachKey(dict, [&](int key, const Operands& operands) { private_.Keep(key, operands); });
        font_ = {{}, set_.globalSubrs, private_.Number(kDefaultWidthX), private_.Number(kNominalWidthX)};
        // The position of the local subroutines counts from the start of the private dictionary,
        // not from that of the font data.
        if (private_.Has(kSubrs)) font_.localSubrs = CFFIndex(set_.data, start + private_.Offset(kSubrs));

        // This may be more than is written: the two Type 2 widths are counted for Type 1 output,
        // too.
        out_.BeginPrivate(private_.CountWritten(kPrivateEntries) + private_.CountWritten(kType2Entries) + 12);
        WriteEntries(kPrivateEntries, dict);
        if (type_ == 2) WriteEntries(kType2Entries, dict);
        // Type 1 interpreters assume 4 if the entry is absent, so only other values are written.
        if (lenIV_ != 4) out_.Line("/lenIV " + std::to_string(lenIV_) + " def");
        WriteMissing(kPrivateEntries, private_);
        // Comes after the entries of the private dictionary, so in PostScript this number replaces
        // a UniqueID defined there.
        if (top_.Has(kUniqueID)) out_.Line("/UniqueID " + TextOf(top_.Operand(kUniqueID)) + " def");
        out_.Line("/MinFeature {16 16} def");
        out_.Line("/password 5839 def");
        if (private_.Has(kStdVW)) WriteErode(private_.Number(kStdVW));
    }

    void WriteErode(double stemWidth) {
        out_.Line("/Erode{");
        // For a stem width of 80, the first number is trunc(10) + 0.5 = 10.5, from which the
        // PostScript takes 0.5 again to get the factor 10.
        out_.Line(NumberText(std::trunc(stemWidth / 8) + 0.5) +
                  " dup 3 -1 roll 0.1 mul exch 0.5 sub mul cvi sub dup mul");
        // Gives the squared length of the stem width in device space. The value before it is
        // squared as well, so the comparison needs no square root.
        out_.Line(NumberText(stemWidth) + " 0 dtransform dup mul exch dup mul add");
        out_.Line("le{pop pop 1.0 1.0}{pop pop 0.0 1.5}ifelse}def");
    }

    void WriteMissing(Entries entries, const Values& values) {
        for (const Entry& entry : entries)
            if (entry.missing && !values.Has(entry.key))
                out_.Line(std::string("/") + entry.name + " " + entry.missing);
    }

    void WriteEntries(Entries entries, Bytes dict) {
        ForEachKey(dict, [&](int key, const Operands& operands) {
            const Entry* entry = Find(entries, key);
            if (!entry) return;
            // Only an array of hidden sums may be empty, and is then written as [ ]. For the other
            // forms this check lets ValueOf read the first operand.
            if (operands.empty() && entry->form != kHiddenSums) throw kCFFFewOperands;
            out_.Line(std::string("/") + entry->name + " " + ValueOf(*entry, operands));
        });
    }

    std::string ValueOf(const Entry& entry, const Operands& operands) const {
        const auto text = [&] {
            // The limits keep the conversion to int defined for any number in the font.
            return type1::StringText(set_.String(int(std::clamp(operands[0].value, -1.0, 1e6))));
        };
        double sum = 0;
        switch (entry.form) {
        case kText: return text() + " readonly def";
        case kPlainText: return text() + " def";
        case kTruth: return operands[0].value != 0 ? "true def" : "false def";
        case kNumber: return TextOf(operands[0]) + " def";
        case kSums: return SumsOf(operands, &sum) + "def";
        case kHiddenSums: return SumsOf(operands, &sum) + "|-";
        case kStemSnaps:
            return StemSnapsOf(operands, private_.Number(entry.key == kStemSnapH ? kStdHW : kStdVW));
        case kBox: return "{ " + ListOf(operands, 4) + "} readonly def";
        case kMatrix: return "[ " + ListOf(operands, 6) + "] readonly def";
        case kCodes: return EncodingText();
        }
        return {};
    }

    // Old interpreters accept only two stem widths. For such interpreters, the font contains PostScript that
    // keeps only the standard width and the largest width.
    static std::string StemSnapsOf(const Operands& operands, double usual) {
        // SumsOf leaves the last width here, which is the largest if the widths ascend.
        double widest = 0;
        const std::string all = SumsOf(operands, &widest);
        if (operands.size() < 3) return all + "|-";
        // The PostScript replaces the full array if the interpreter has no internaldict, if
        // StemSnapLength is missing there, or if it is less than the number of widths. With three
        // widths, a StemSnapLength of 2 leads to the short array and one of 12 keeps all.
        return all + "\r\nsystemdict/internaldict known{1183615869 systemdict/internaldict get exec\r\n" +
               "/StemSnapLength 2 copy known{get " + std::to_string(operands.size()) +
               " lt}{pop pop true}ifelse}{true}ifelse\r\n{pop [" + NumberText(usual) + " " +
               NumberText(widest) + "]} if |-";
    }

    std::string EncodingText() const {
        if (top_.Offset(kEncoding) == 0) return "StandardEncoding def";
        // Every code starts as .notdef, so only the codes that the font assigns need a line of
        // their own.
        std::string text = "256 array\r\n0 1 255 {1 index exch /.notdef put} for\r\n";
        for (const auto& [code, string] : ReadEncoding(set_.data, top_.Offset(kEncoding), charset_))
            text += "dup " + std::to_string(code) + " " + type1::NameText(set_.String(string)) + " put\r\n";
        return text + "readonly def";
    }

    void WriteGlyphs() {
        std::optional<type1::Programs> converted;
        if (converts_) {
            // All glyphs are converted before any is written, because the conversion also yields
            // the subroutines, and these precede the glyphs in the output.
            converted.emplace(&memory_);
            for (int i = 0; i < charStrings_.Count(); i++) ConvertGlyph(font_, charStrings_[i], &*converted);
            out_.WriteSubrs(*converted);
        } else if (const CFFIndex& subrs = font_.localSubrs; subrs.Count() > 0) {
            // Glyphs that are copied still call subroutines by number, so the local ones are
            // written in their old order with their old numbers.
            out_.Line("/Subrs " + std::to_string(subrs.Count()) + "  array");
            for (int i = 0; i < subrs.Count(); i++) out_.WriteSubr(i, subrs[i], false);
            out_.Line("|-");
        }
        out_.BeginCharStrings(charStrings_.Count());
        // The same index selects the glyph's name through charset_ and its program, whether
        // converted or copied.
        for (int i = 0; i < charStrings_.Count(); i++)
            out_.WriteGlyph(set_.String(charset_[size_t(i)]),
                            converts_ ? converted->glyphs[i] : charStrings_[i]);
    }

    const FontSet& set_;
    const Bytes name_, topDict_;
    type1::Output& out_;
    const int lenIV_, type_;
    ClientMemory& memory_;

    Values top_, private_;
    bool converts_ = false;
    CFFIndex charStrings_;
    std::vector<uint16_t> charset_;
    T2Font font_;
};

} // namespace
} // namespace compact

// What the client's handle points to. The state lies in a block from the client's own memory
// procedure, which it also contains.
struct CFFConvState {
    compact::FontSet set;
    compact::ClientMemory memory;
    CFFWriteProc write;
    void* clientData;
    uint16_t chunkSize;
    bool anyKeyOrder = false;
};

CFFError CFFConvOpen(const uint8_t* data, size_t length, CFFConvState** state, CFFWriteProc write,
                     CFFAllocateProc allocate, uint16_t chunkSize, void* clientData) {
    *state = nullptr;
    return compact::Attempt([&] {
        // The state is first built as a local object. If the font data is refused, `*state` stays
        // null and no block has been requested for the state.
        CFFConvState opened = {compact::FontSet({data, length}), compact::ClientMemory(allocate), write,
                               clientData, chunkSize};
        *state = new (opened.memory.allocate(sizeof opened)) CFFConvState(opened);
    });
}

CFFError CFFConvClose(CFFConvState** state) {
    // The client's pointer is cleared first, so closing again does nothing and succeeds.
    CFFConvState* closed = std::exchange(*state, nullptr);
    if (!closed) return kCFFDone;
    // The memory object lies in the block that is about to be freed. The copy outlives it, and
    // carries along any earlier failure to free a block.
    compact::ClientMemory memory = closed->memory;
    closed->~CFFConvState();
    memory.deallocate(closed, sizeof *closed);
    return memory.hasFailed ? kCFFNoMemory : kCFFDone;
}

// Has an effect only on later calls of CFFConvWriteType1, which reads the flag.
void CFFConvAcceptAnyKeyOrder(CFFConvState* state) { state->anyKeyOrder = true; }

CFFError CFFConvGetFontCount(const CFFConvState* state, int* count) {
    *count = state->set.names.Count();
    return kCFFDone;
}

CFFError CFFConvGetFontName(const CFFConvState* state, int font, char* buffer, size_t size) {
    return compact::Attempt([&] {
        const compact::Bytes name = state->set.names[font];
        // One byte is reserved for the final 0. A name of 10 bytes in a buffer of 10 is cut to 9
        // and reported as kCFFNameCut. With size 0 nothing is written, and the error is the same.
        if (size > 0) *std::copy_n(name.begin(), std::min(name.size(), size - 1), buffer) = 0;
        if (name.size() >= size) throw kCFFNameCut;
    });
}

CFFError CFFConvWriteType1(CFFConvState* state, int font, int lenIV, bool hex, bool eexec,
                           int charStringType) {
    // Limited before use, so that the output and the /lenIV entry written by FontWriter agree on
    // the value.
    lenIV = std::clamp(lenIV, -1, 4);
    type1::Output out(state->write, state->clientData, state->chunkSize, {lenIV, hex, eexec});
    return compact::Attempt([&] {
        compact::FontWriter(state->set, font, out, lenIV, charStringType, state->memory)
            .Write(state->anyKeyOrder);
    });
}
