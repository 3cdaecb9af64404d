// Writes the parts of a PostScript job, for plug-ins that print by themselves.
#include "fonts/pdfont.h"
#include "objects/syntax/print_stream.h"
#include "objects/syntax/writer.h"
#include "print/procsets/procsets.h"
#include "viewer/print/print_client.h"

#include <memory>
#include <string>

namespace {

// The encoding and translation tables are read with one entry for each value of a byte.
constexpr int kCodes = 256;

// The last operand of TZ, the PostScript procedure that defines a font with its encoding. kMacRoman and
// kWinAnsi select these standard encodings. For kDifferences, TZ also gets a list of the differences from the
// encoding of the base font. For kTranslated, it gets a list of translated codes.
enum EncodingKind { kMacRoman = 0, kWinAnsi = 1, kDifferences = -1, kTranslated = -2 };

// Writes the prolog through the client's writeText and emitProcSet. It keeps a reference to the
// client's `needed`, so the needed sets must be known before Write is called, and the client must
// outlive this object.
class Prolog {
public:
    explicit Prolog(UIPrintClient* client) : client_(client), needed_(client->needed) {}

    void Write() {
        if (client_->psLevel == 2) Set(procset::LevelCheck);
        // Where the interpreter knows currentpacking, its old value stays on the operand stack
        // until the last line of the prolog restores it. Whatever is written in between must leave
        // the stack balanced, or setpacking gets a wrong operand.
        Lines({"/currentpacking where{pop currentpacking true setpacking}if", "userdict /PDF 85 dict put"});
        Set(procset::Variables);
        Lines({"PDFVars begin PDF begin"});
        Set(procset::Utilities);
        if (client_->psLevel == 1) Set(procset::Level1);
        Set(procset::Graphics);
        if (needed_.text) WriteText();
        if (needed_.image) WriteImages();
        if (client_->fitToPage) Set(procset::FitToPage);
        // The current dictionary is PDF here. It becomes read-only before the two dictionaries
        // opened above are closed.
        Lines({"currentdict readonly pop end end", "/currentpacking where {pop setpacking}if"});
        WriteInitAndTerm();
    }

private:
    void Set(int32_t number) { client_->emitProcSet(client_, number); }
    void Lines(std::initializer_list<const char*> lines) {
        // The string with the line end is temporary, so writeText must not keep the pointer.
        for (const char* line : lines) client_->writeText(client_, (std::string(line) + "\r\n").c_str());
    }

    // The numbers before TE are the values of kMacRoman and kWinAnsi, with which TZ later selects
    // these encodings. Both must change together.
    void WriteText() {
        Set(procset::Text);
        Lines({"PDFText begin", "["});
        Set(procset::MacRomanEncoding);
        Lines({"0 TE", "["});
        Set(procset::WinAnsiEncoding);
        Lines({"1 TE", "end"});
    }

    void WriteImages() {
        Set(procset::Images);
        // At level 2, the separate flags for gray, color and indexed images make no difference.
        if (client_->psLevel != 2) {
            if (needed_.imageB) Set(procset::GrayImages);
            if (needed_.imageC) Set(procset::ColorImages);
            if (needed_.imageI) Set(procset::IndexedImages);
        }
        Set(procset::Level2Images);
    }

    // Stores two procedures in PDFVars, which UIPrintEmitProcSetsInit and UIPrintEmitProcSetsTerm
    // run later. A set may be named here only if Write has also sent it. Termination goes in the
    // opposite order: PDF, text and images are initialized, then images, text and PDF are
    // terminated.
    void WriteInitAndTerm() {
        Lines({"PDFVars/InitAll{", "PDF/initialize get exec"});
        if (needed_.text) Lines({"PDFText/initialize get exec"});
        if (needed_.image) Lines({"PDFImage/initialize get exec"});
        Lines({needed_.text ? "initgs 0 Tr" : "initgs", "}put", "PDFVars/TermAll{"});
        if (needed_.image) Lines({"PDFImage/terminate get exec"});
        if (needed_.text) Lines({"PDFText/terminate get exec"});
        Lines({"PDF/terminate get exec", "}put"});
    }

    UIPrintClient* client_;
    const UIPrintProcSets& needed_;
};

// Prefers the font's alias to its own name. The buffer has room for 100 characters and the
// terminating zero.
std::string NameOf(const PDFont* font) {
    char name[101];
    if (!PDFontGetAlias(font, name, sizeof name)) PDFontGetName(font, name, sizeof name);
    return name;
}

std::string ObjectNameOf(const PDFont* font) {
    char name[kPSNameSize];
    LumObjGetPSName(PDFontGetLumObj(font), name, false);
    return name;
}

// Replaces everything from "Identity" to the end, so "Foo-Identity-H" becomes "Foo-RKSJ-H". Other
// names are returned unchanged.
std::string WithoutIdentity(const std::string& name) {
    const size_t at = name.find("Identity");
    return at == name.npos ? name : name.substr(0, at) + "RKSJ-H";
}

// WriteString, WriteName and WriteBeginComment write texts from the document. They make sure that these are
// not executed as PostScript code, and do not end the line of a comment.
void WriteString(RTStm* stm, const std::string& text) {
    WritePSStr(stm, text.data(), int32_t(text.size()), false);
}

// Writes a name that PostScript could not read after a slash as a string, which cvn converts. The
// name "A evil" becomes "(A evil)cvn ". The space at the end separates cvn from the next token,
// while a slash or parenthesis needs no space before it.
void WriteName(RTStm* stm, const std::string& name) {
    if (PSIsPlainName(name.c_str())) return PSWriteCString(stm, ("/" + name).c_str());
    WriteString(stm, name);
    PSWriteCString(stm, "cvn ");
}

void WriteBeginComment(RTStm* stm, const PDFont* font, std::string text) {
    // Line ends are removed with the other control characters, so the text cannot leave the
    // comment. Bytes above 127 go too, whether char is signed or not.
    std::erase_if(text, [](char c) { return c < ' ' || c > '~'; });
    PSWriteCString(stm, ("%PDF_BeginEncoding: " + ObjectNameOf(font) + " " + text + "\r\n").c_str());
}

// Writes a code only where the sequence is interrupted, because names without a number continue
// from the previous code. Names for 65, 66 and 70 give " 65/A/B 70/F". If the font has no encoding
// array, nothing is written.
void WriteDifferences(RTStm* stm, PDFont* font) {
    constexpr int kNamesInLine = 6;
    const std::unique_ptr<const char* const, decltype(&PDFontEncodingArrayRelease)> names(
        PDFontAcquireEncodingArray(font), PDFontEncodingArrayRelease);
    int written = 0, next = -1;
    for (int code = 0; names && code < kCodes; code++) {
        const char* name = names.get()[code];
        if (!name) continue;
        if (code != next) PSPrintf(stm, " %d", code);
        // `next` starts at -1, so the first name gets its code even if that is 0.
        next = code + 1;
        WriteName(stm, name);
        if (++written % kNamesInLine == 0) PSWriteCRLF(stm);
    }
    // Ends a line that is not full. After 6 or 12 names, the loop has already done so.
    if (written % kNamesInLine) PSWriteCRLF(stm);
}

// Returns false, with nothing written, if the font has no table. The caller then falls back to an
// empty list of differences.
bool WriteTranslation(RTStm* stm, PDFont* font) {
    constexpr int kNumbersInLine = 18;
    const std::unique_ptr<const int16_t, decltype(&PDFontXlateTableRelease)> table(
        PDFontAcquireXlateTable(font), PDFontXlateTableRelease);
    if (!table) return false;
    for (int code = 0; code < kCodes; code++) {
        PSWriteInt(stm, table.get()[code]);
        PSWriteCString(stm, (code + 1) % kNumbersInLine ? " " : "\r\n");
    }
    // 256 numbers make 14 lines of 18 and a rest of 4, which still needs its line end.
    PSWriteCRLF(stm);
    return true;
}

// Writes the list, if any, into the array that UIPrintEmitEncodingDelta has begun, and returns the
// matching operand for TZ. If both flags are set, the font's own encoding wins. Without flags, the
// encoding index decides: Mac Roman and WinAnsi need no list, and a font with the standard
// encoding or none gets an empty one.
EncodingKind WriteEncoding(RTStm* stm, PDFont* font, uint8_t flags) {
    if (flags & kEmitOwnEncoding) return kDifferences;
    if (flags & kEmitTranslatedEncoding) return WriteTranslation(stm, font) ? kTranslated : kDifferences;
    const int16_t index = PDFontGetEncodingIndex(font);
    if (index == kFontMacRoman) return kMacRoman;
    if (index == kFontWinAnsi) return kWinAnsi;
    if (index != kFontStandard && index != kFontNoEncoding) WriteDifferences(stm, font);
    return kDifferences;
}

} // namespace

void UIPrintEmitString(UIPrintClient* client, const char* text) { PSWriteCString(client->stm, text); }
void UIPrintEmitProlog(UIPrintClient* client) { Prolog(client).Write(); }
// The prolog must come first, because it stores InitAll. The names in that procedure are looked up
// when it runs, so the dictionaries that define them must be open by then.
void UIPrintEmitProcSetsInit(UIPrintClient* client) {
    UIPrintEmitString(client, "PDFVars/InitAll get exec\r\n");
}
void UIPrintEmitProcSetsTerm(UIPrintClient* client) {
    UIPrintEmitString(client, "\n\rPDFVars/TermAll get exec\r\n");
}
// UIPrintEmitPageEnd1 writes the matching restore, which discards what the page has changed in the
// interpreter.
void UIPrintEmitPageBegin(UIPrintClient* client) { UIPrintEmitString(client, "save\r\n"); }

void UIPrintEmitPageEnd1(UIPrintClient* client) {
    UIPrintEmitString(client, "restore\r\n");
    // showpage resets the graphics state, and the gsave and grestore around it preserve it for the
    // next page. For the pages 3 to 5, the command follows pages 3 and 4.
    if (client->pageIndex != client->lastPage) UIPrintEmitString(client, "gsave showpage grestore\r\n");
}

void UIPrintEmitDocFonts(UIPrintClient* client) {
    PDDocEnumFonts(client->doc, client->firstPage, client->lastPage, client->emitFont,
                   reinterpret_cast<RTWord>(client), nullptr, 0);
}

// Works only while `client->page` is set, for example in a procedure that UIPrintPages calls for a
// page.
void UIPrintEmitPageFontEncodings(UIPrintClient* client) {
    PDPageEnumFonts(client->page, client->emitEncoding, reinterpret_cast<RTWord>(client));
}

// Writes the object name, the font name as a string, the encoding as a name, and then TZzero. If
// the font has descendants, two arrays precede TZzero: their names, and a style for each of them
// in the same order.
void UIPrintEmitEncodingType0(UIPrintClient* client, PDFont* font) {
    RTStm* stm = client->stm;
    const std::string name = WithoutIdentity(NameOf(font));
    const char* encoding = PDFontGetEncodingName(font);
    WriteBeginComment(stm, font, "(" + name + ")");
    PSWriteCString(stm, ("/" + ObjectNameOf(font) + " ").c_str());
    WriteString(stm, name);
    PSPutChar(stm, ' ');
    WriteName(stm, WithoutIdentity(encoding ? encoding : ""));
    if (const int32_t count = PDFontGetDescCnt(font)) {
        PSWriteCString(stm, " [ ");
        for (int32_t i = 0; i < count; i++) {
            WriteString(stm, NameOf(PDFontGetDescendant(font, i)));
            PSPutChar(stm, ' ');
        }
        PSWriteCString(stm, "] [ ");
        for (int32_t i = 0; i < count; i++)
            PSWriteCString(stm, PDFontGetFlags(PDFontGetDescendant(font, i)) ? "/Serif " : "/SanSerif ");
        PSPutChar(stm, ']');
    }
    PSWriteCString(stm, " TZzero\r\n");
}

// No closing bracket is written for the "[", so the list of the encoding, the two names and the
// number all lie above the mark when TZ runs. WriteEncoding must therefore come before the names.
void UIPrintEmitEncodingDelta(UIPrintClient* client, PDFont* font, RTWord, uint8_t flags) {
    RTStm* stm = client->stm;
    WriteBeginComment(stm, font, NameOf(font));
    PSPutChar(stm, '[');
    const EncodingKind kind = WriteEncoding(stm, font, flags);
    WriteName(stm, ObjectNameOf(font));
    WriteName(stm, NameOf(font));
    PSPrintf(stm, " %d TZ\n", int32_t(kind));
    PSWriteCString(stm, "%PDF_EndEncoding \r\n");
}
