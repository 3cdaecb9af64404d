// pagerun elements: lists the elements and resources of a page, as plug-ins get them. The contents of a form
// or a Type 3 font are listed only where it is first named.
//
// pagerun resources: prints the resource tree of a document.
#include "docmodel/resources/enum_resources.h"
#include "docmodel/resources/resource_tree.h"
#include "fonts/pdfont.h"
#include "objects/syntax/print_stream.h"
#include "support/md5.h"
#include "tools/pagerun/opened.h"

#include <cstdio>
#include <unordered_set>

namespace {

// Limits the recursion through forms, fonts and glyphs. Inside tests for equality, which suffices
// because each level passes on exactly depth + 1.
constexpr int kMaxDepth = 50;

// Indents a line. The callbacks that print a line get their nesting depth as client data.
void Indent(RTWord depth) { printf("%*s", int(2 * depth), ""); }

// Ends the line that a callback has begun. The shift drops the 16 fraction bits and so rounds
// down: 10.75 prints as 10, and -0.5 as -1.
RTBool EndWithBox(const FixedRect& box) {
    printf(" [%d %d %d %d]\n", box.left >> 16, box.bottom >> 16, box.right >> 16, box.top >> 16);
    return true;
}

RTBool EndWithBoxOf(PDGraphic* graphic) {
    FixedRect box;
    PDGraphicGetBBox(graphic, &box);
    return EndWithBox(box);
}

// Prints size, colors and checksum without ending the line, so that callers can append to it.
// `data` must already have received all bytes of the image, since MD5Final closes it here.
void PrintImage(const PDImageAttrsRec& image, MD5Context* data) {
    printf("%dx%dx%d %s%s %d bytes ", image.width, image.height, image.bitsPerComponent,
           image.imageMask ? "mask" : RTAtomGetString(image.family), image.indexed ? "+table" : "",
           image.dataLength);
    uint8_t digest[16];
    MD5Final(digest, data);
    for (const uint8_t byte : digest) printf("%02x", byte);
}

// --- Contents --------------------------------------------------------------------------

RTBool PrintString(PDFont*, const char* bytes, int32_t length, Fixed, RTWord) {
    // Going through uint8_t keeps bytes from 128 on positive, as "%03o" needs. A line feed prints
    // as \012, and a backslash as \134, so it cannot be confused with the start of such a code.
    for (const uint8_t byte : std::string_view(bytes, size_t(length)))
        printf(byte >= ' ' && byte <= '~' && byte != '\\' ? "%c" : "\\%03o", byte);
    return true;
}

RTBool ShowTextElement(PDText* text, RTWord depth) {
    PDTextStateRec state;
    PDTextGetState(text, &state, sizeof state);
    Indent(depth);
    printf("text /%s %g (", RTAtomGetString(PDFontGetNameAtom(state.font)), state.fontSize / 65536.0);
    // PrintString may be called for several pieces of the text; they all end up between the same
    // parentheses. The font size is Fixed, so 786432 was printed as 12.
    PDTextEnum(text, PrintString, 0);
    putchar(')');
    return EndWithBoxOf(text);
}

RTBool ShowPath(PDPath* path, RTWord depth) {
    Indent(depth);
    printf("path %02x", PDPathGetPaintOp(path));
    return EndWithBoxOf(path);
}

RTBool ShowInlineImage(PDInlineImage* image, RTWord depth) {
    PDImageAttrsRec attrs;
    PDInlineImageGetAttrs(image, &attrs, sizeof attrs);
    // The attributes have to be fetched first, as they tell how large the buffer must be.
    // ShowImage gets its data through a callback and needs no such buffer.
    std::vector<uint8_t> bytes(size_t(attrs.dataLength));
    PDInlineImageGetData(image, bytes.data(), attrs.dataLength);
    MD5Context data;
    MD5Init(&data);
    MD5Update(&data, bytes.data(), uint32_t(bytes.size()));
    Indent(depth);
    printf("inline ");
    PrintImage(attrs, &data);
    return EndWithBoxOf(image);
}

RTBool ShowUse(const char* name, const FixedRect* box, RTWord depth) {
    Indent(depth);
    printf("do /%s", name);
    return EndWithBox(*box);
}

// Used for the contents of pages, forms and glyphs alike. The client data given to the enumeration
// reaches each callback as its depth.
const PDContentEnumProcs kContents = {
    .text = ShowTextElement, .path = ShowPath, .image = ShowInlineImage, .xobject = ShowUse};

// --- Resources -------------------------------------------------------------------------

extern const PDResourceEnumProcs kResources;
// Shared by fonts, glyphs and XObjects and not cleared while the command runs. An object met again
// still gets its own line, but its contents are not repeated.
std::unordered_set<LumObj, LumObjHasher, LumObjSame> seen;

// Calls `work`, which lists the contents of `obj`, unless they have been listed before or are nested too
// deeply. If `work` raises an error, prints it.
template <class Work> RTBool Inside(LumObj obj, RTWord depth, Work work) {
    // The depth is tested first, so an object met at the limit is not marked as seen and can still
    // be listed where it occurs nearer to the page. It is marked before `work` runs, which stops a
    // form that names itself at the second encounter.
    if (depth == kMaxDepth || !seen.insert(obj).second) return true;
    // An error ends only the listing of this object. It is printed one level deeper, in the place
    // of the contents that could not be read, and the enumeration around it goes on.
    if (const RTErrorCode error = RTTry(work)) {
        Indent(depth + 1);
        printf("error %08X\n", error);
    }
    return true;
}

RTBool ShowGlyph(const char* name, PDCharProc* glyph, RTWord depth) {
    Indent(depth);
    printf("glyph /%s\n", name);
    return Inside(PDCharProcGetLumObj(glyph), depth, [&] { PDCharProcEnum(glyph, &kContents, depth + 1); });
}

// Prints the font itself, then lets ShowGlyph list its character procedures one level deeper.
// Those go through Inside again, each with an object of its own.
RTBool ShowFont(PDFont* font, const char* name, RTWord depth) {
    Indent(depth);
    printf("font /%s /%s %s\n", name, RTAtomGetString(PDFontGetNameAtom(font)),
           RTAtomGetString(PDFontGetSubtype(font)));
    return Inside(PDFontGetLumObj(font), depth, [&] { PDFontEnumCharProcs(font, ShowGlyph, depth + 1); });
}

void ShowImage(PDXObject* image, RTWord depth) {
    PDImageAttrsRec attrs;
    PDImageGetAttrs(image, &attrs, sizeof attrs);
    MD5Context data;
    MD5Init(&data);
    // Captures nothing, so that it converts to a plain function pointer. The MD5 context therefore
    // travels as client data, and the checksum grows with each block instead of needing the whole
    // image in memory.
    const PDGetDataProc add = [](const void* bytes, int32_t length, RTWord context) -> RTBool {
        MD5Update(reinterpret_cast<MD5Context*>(context), bytes, uint32_t(length));
        return true;
    };
    // The data is read before anything is printed. If reading raises an error, no half line stands
    // before the error line from Inside.
    PDXObjectGetData(image, add, reinterpret_cast<RTWord>(&data));
    Indent(depth);
    PrintImage(attrs, &data);
    PDXObjectEnumFilters(
        image, [](const char* name, LumObj, RTWord) -> RTBool { return printf(" %s", name) > 0; }, 0);
    putchar('\n');
}

// Images and forms are told apart by subtype; for others only the line with the object number
// appears. A form lists its resources first and then its contents, with the same tables as a page,
// which makes the listing recursive.
RTBool ShowXObject(PDXObject* xobject, const char* name, RTWord depth) {
    const LumObj stream = PDXObjectGetLumObj(xobject);
    Indent(depth);
    printf("xobject /%s object %d\n", name, LumObjGetID(stream));
    return Inside(stream, depth, [&] {
        if (PDXObjectGetSubtype(xobject) == atom::Image) ShowImage(xobject, depth + 1);
        if (PDXObjectGetSubtype(xobject) != atom::Form) return;
        PDFormEnumResources(xobject, &kResources, depth + 1);
        PDFormEnumPaintProc(xobject, &kContents, depth + 1);
    });
}

// Declared above without its value, because ShowXObject needs the table and the table needs
// ShowXObject.
const PDResourceEnumProcs kResources = {.font = ShowFont, .xobject = ShowXObject};

} // namespace

int ShowElements(const Arguments& arguments) {
    const Opened opened(arguments);
    const PDPagePtr page(PDDocAcquirePage(opened.doc, opened.PageIndex(arguments.words[1])));
    PDPageEnumContents(page.get(), &kContents, 0);
    PDPageEnumResources(page.get(), &kResources, 0);
    return kDone;
}

int ShowResources(const Arguments& arguments) {
    const Opened opened(arguments);
    PDResTreePtr tree;
    for (int32_t i = 0; i < PDDocGetNumPages(opened.doc); i++) {
        const PDPagePtr page(PDDocAcquirePage(opened.doc, i));
        // The first page creates the tree and later pages are added to it. Annotations are added
        // separately below, for the first page too.
        tree ? PDResTreeAdd(tree.get(), page.get()) : tree.reset(PDResTreeCreate(page.get()));
        PDResTreeAddAnnots(tree.get(), page.get());
    }
    // Passes what the library writes on to the standard output. The callback reports how many
    // bytes fwrite took, so a short write can be noticed.
    const RTStmPtr out(RTProcStmWrOpen(
        [](void* bytes, int32_t count, RTWord) { return int32_t(fwrite(bytes, 1, size_t(count), stdout)); },
        0));
    DumpPDResTree(PDResTreeGetRoot(tree.get()), out.get());
    PSPrintf(out.get(), "%% %d bytes of images\n", PDResTreeCountImageBytes(tree.get()));
    return kDone;
}
