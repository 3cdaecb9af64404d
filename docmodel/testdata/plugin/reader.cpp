// A plug-in that describes a document, with a line of text for each thing that it finds. This is the only
// function of its table "Reader".
#include "docmodel/pdmodel.h"
#include "objects/lum.h"
#include "support/extensions/plugin.h"

#include <sstream>
#include <utility>

// Setup looks up this table and pdModel, and reports failure unless it finds both, so the
// functions below use them without a check.
static HFT lum;
#define HFT_TABLE lum
#include "objects/lum_list.h"
#undef HFT_TABLE

static HFT pdModel;
#define HFT_TABLE pdModel
#include "docmodel/pdmodel_list.h"
#undef HFT_TABLE

namespace {

// Say adds each line here, so the callbacks need no client data for their output. Describe copies
// the text to its caller at the end.
std::ostringstream out;

// The result is always true, so a callback can end with Say and let its enumeration go on.
template <class... Parts> RTBool Say(const Parts&... parts) {
    // The first exchange yields the empty string and later ones a space, so Say("a", 1) writes "a
    // 1" without a space at either end.
    const char* gap = "";
    ((out << std::exchange(gap, " ") << parts), ...) << '\n';
    return true;
}

// A Fixed has 16 bits after the point, so 98304 gives 1.5.
double Number(Fixed number) { return number / 65536.0; }

std::string NameOf(PDFont* font) {
    char name[40] = "";
    PDFontGetName(font, name, sizeof name);
    return name;
}

// --- Contents and resources ------------------------------------------------------------

RTBool SayString(PDFont* font, const char* bytes, int32_t length, Fixed adjustment, RTWord) {
    return Say("string", std::string(bytes, size_t(length)), NameOf(font), Number(adjustment));
}

RTBool SayPath(PDPath* path, RTWord) {
    // Only this callback is set, so rectangles are the only parts of a path that are described.
    // They come before the line with its paint operator.
    const PDPathEnumProcs procs = {.rectangle = [](const FixedPoint*, const FixedPoint* size, RTWord) {
        return Say("rectangle", Number(size->h), Number(size->v));
    }};
    PDPathEnum(path, &procs, 0);
    return Say("painted", PDPathGetPaintOp(path));
}

RTBool SayInlineImage(PDInlineImage* image, RTWord) {
    PDImageAttrsRec attrs;
    PDInlineImageGetAttrs(image, &attrs, sizeof attrs);
    // The attributes are read first because they tell how large this buffer must be.
    std::string data(size_t(attrs.dataLength), ' ');
    PDInlineImageGetData(image, data.data(), attrs.dataLength);
    return Say("inline image", attrs.width, attrs.height, data);
}

// Pages, glyph procedures and forms all use these callbacks, so their contents are described in
// the same way.
const PDContentEnumProcs kContents = {
    .text = [](PDText* text, RTWord) { return PDTextEnum(text, SayString, 0); },
    .path = SayPath,
    .image = SayInlineImage,
    .xobject = [](const char* name, const FixedRect* box,
                  RTWord) { return Say("do", name, Number(box->top)); },
    .glyphWidth = [](RTWord, FixedPoint width) { return Say("width", Number(width.h)); },
};

RTBool SayGlyph(const char* name, PDCharProc* glyph, RTWord) {
    Say("glyph", name);
    PDCharProcEnum(glyph, &kContents, 0);
    return true;
}

RTBool SayFontResource(PDFont* font, const char* name, RTWord) {
    Say("font", name, RTAtomGetString(PDFontGetSubtype(font)));
    PDFontEnumCharProcs(font, SayGlyph, 0);
    return true;
}

RTBool SayXObject(PDXObject* xobject, const char* name, RTWord) {
    Say("xobject", name, LumIntegerValue(LumDictGet(PDXObjectGetLumObj(xobject), atom::Length)));
    // A form contains drawing operators, so its contents are enumerated. The data of other
    // XObjects is written as bytes.
    if (PDXObjectGetSubtype(xobject) == atom::Form) {
        PDFormEnumPaintProc(xobject, &kContents, 0);
        return true;
    }
    const auto sayData = [](const void* bytes, int32_t length, RTWord) {
        return Say("data", std::string(static_cast<const char*>(bytes), size_t(length)));
    };
    PDXObjectGetData(xobject, sayData, 0);
    return true;
}

// --- Fonts and words -------------------------------------------------------------------

RTBool SayFont(PDFont* font, void*, RTWord) {
    int16_t widths[256];
    PDFontGetWidths(font, widths);
    const char* const* names = PDFontAcquireEncodingArray(font);
    Say(NameOf(font), names['a'], widths['a'], PDFontIsEmbedded(font));
    // This must follow Say, which still reads names['a'].
    PDFontEncodingArrayRelease(names);
    return true;
}

// Takes over the selection and frees it on return, so callers can pass a new one directly. A run
// is cut at its first space or carriage return, so "wanted word" is shown as "wanted". A run with
// neither is kept whole.
void SaySelection(PDTextSelectPtr selection) {
    const auto sayRun = [](RTWord, PDFont*, Fixed size, const PDStyleColor*, const char* text,
                           int32_t length) {
        const std::string run(text, size_t(length));
        return Say("selected", run.substr(0, run.find_first_of(" \r")), Number(size));
    };
    PDTextSelectEnumText(selection.get(), sayRun, 0);
}

// `entry` is the address of a PDHiliteEntry, which receives the place of the word "wanted". If
// this word occurs several times, the last one counts, because the enumeration goes on.
RTBool SelectIfWanted(PDWordFinder*, PDWord* word, int32_t, RTWord entry) {
    char text[40];
    PDWordGetString(word, text, sizeof text);
    if (text == std::string("wanted"))
        *reinterpret_cast<PDHiliteEntry*>(entry) = {PDWordGetCharOffset(word), PDWordGetLength(word)};
    return Say("word", text);
}

void SayWords(PDDoc* doc, PDPage* page) {
    // This stays zero if the page has no such word. The enumeration must fill it before the
    // selection below is made.
    PDHiliteEntry found = {};
    PDWordFinderEnumWords(PDDocGetWordFinder(doc, 0), 0, SelectIfWanted, reinterpret_cast<RTWord>(&found));
    SaySelection(PDTextSelectPtr(PDTextSelectCreatePageHilite(page, &found, 1)));
    const FixedRect leftEdge = {0, IntToFixed(200), IntToFixed(15), 0};
    SaySelection(PDTextSelectPtr(PDDocCreateTextSelect(doc, 0, &leftEdge)));
}

// --- The document ----------------------------------------------------------------------

void SayAnnotation(PDAnnot annot) {
    char text[40];
    PDTextAnnotGetContents(annot, text, sizeof text);
    const FixedRect rect = {};
    Say("annotation", RTAtomGetString(PDAnnotGetSubtype(annot)), text);
    // RTTry turns an error into its code, so a refused change doesn't end the description. Only
    // kErrorObsoleteEntry adds a line.
    if (RTTry([&] { PDAnnotSetRect(annot, &rect); }) == kErrorObsoleteEntry) Say("it can't be moved");
}

void Describe(const char* path, char* buffer, int32_t size) {
    const PDDocPtr doc(PDDocOpen(RTPathPtr(RTPathFromPlatformPath(path)).get(), nullptr, nullptr, false));
    // The page is declared after the document, so it is released before the document is closed.
    const PDPagePtr page(PDDocAcquirePage(doc.get(), 0));
    FixedRect box;
    PDPageGetMediaBox(page.get(), &box);
    Say("pages", PDDocGetNumPages(doc.get()), Number(box.right), Number(box.top));
    for (int32_t i = 0; i < PDPageGetNumAnnots(page.get()); i++) SayAnnotation(PDPageGetAnnot(page.get(), i));

    PDPageEnumContents(page.get(), &kContents, 0);
    const PDResourceEnumProcs resources = {.font = SayFontResource, .xobject = SayXObject};
    PDPageEnumResources(page.get(), &resources, 0);
    PDDocEnumFonts(doc.get(), kAllPages, 0, SayFont, 0, nullptr, 0);
    SayWords(doc.get(), page.get());
    // A description that doesn't fit is cut to size - 1 bytes, and a zero byte still ends it.
    snprintf(buffer, size_t(size), "%s", out.str().c_str());
}

// --- The handshake ---------------------------------------------------------------------

RTBool ExportTables() {
    // The table is static so that the server's callback, which captures nothing, can still return
    // it after this function has ended.
    static HFT table;
    table = HFTNew(HFTServerNew(
                       "Reader", [](HFTServer*, int32_t, RTWord) { return table; }, nullptr, 0),
                   1);
    // The table holds untyped pointers, so a caller of entry 1 must use exactly the parameters of
    // Describe.
    HFTReplaceEntry(table, 1, reinterpret_cast<void*>(Describe), 0);
    return true;
}

RTBool Setup(int32_t, RTSetupData* data) {
    if (!RTConnect(data)) return false;
    lum = RTFindTable("Lum");
    pdModel = RTFindTable("PDModel");
    data->handshake = [](int32_t, RTHandshakeData* handshake) -> RTBool {
        handshake->name = RTAtomFromString("Reader");
        handshake->exportTables = ExportTables;
        return true;
    };
    return lum && pdModel;
}

} // namespace

// Settles on the lower of the two handshake versions. Each stage hands the host the next one: this
// function gives Setup, Setup gives the handshake, and the handshake gives ExportTables.
VELX_API RTBool PlugInMain(int32_t hostVersion, int32_t* version, RTSetupProc* setup) {
    *version = std::min(hostVersion, kHandshakeVersion);
    *setup = Setup;
    return true;
}
