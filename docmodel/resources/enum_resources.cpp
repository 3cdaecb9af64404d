// Enumerates the resources of pages and forms, and the contents of forms and glyphs.
#include "content/resources/resources.h"
#include "docmodel/drawing/page_contents.h"
#include "docmodel/resources/enum_records.h"
#include "fonts/pdfont.h"
#include "objects/containers.h"

// The mark stores the kind and the page on the font itself, so that PDFontEnumCharProcs can later
// recognize a font that was handed out and find the resources of its page. Handing out the same
// font for another page replaces the mark.
PDFont* PDHandOutFont(PDFont* font, LumObj page) {
    PDFontGetMarks(font) = {int32_t(PDObjectKind::Font), page};
    return font;
}

// --- Resources -------------------------------------------------------------------------------

static void EnumResources(LumObj resources, PDPage* page, const PDResourceEnumProcs& procs,
                          RTWord clientData) {
    // Resources that are missing or no dictionary end the work without a callback.
    // PDFormEnumResources therefore reports nothing for a form without Resources, while
    // PDFormEnumPaintProc falls back to those of the page.
    if (!LumObjIs(resources, kLumDict)) return;
    const auto font = [&](LumObj name, LumObj dict) {
        // A null entry leaves `found` null, so it raises the same error as an entry that is no
        // font.
        PDFont* found = LumObjIsNull(dict) ? nullptr : PDDocGetFont(PDDocGetFonts(PDPageGetDoc(page)), dict);
        if (!found) Raise(kContentFontMissing);
        return procs.font(PDHandOutFont(found, PDPageGetLumObj(page)), LumNameString(name), clientData);
    };
    const auto xobject = [&](LumObj name, LumObj stream) {
        // The record is a local variable, so its address must not outlive the callback. It carries
        // the page because forms need it for their fallback.
        PDXObject record = {.stream = stream, .page = page};
        return LumObjIsNull(stream) || procs.xobject(&record, LumNameString(name), clientData);
    };
    const auto procSet = [&](LumObj name, LumObj) { return procs.procSet(LumNameString(name), clientData); };
    const auto colorSpace = [&](LumObj name, LumObj space) {
        return procs.colorSpace(LumNameString(name), clientData, space);
    };

    const auto all = [&](RTAtom category, auto report) {
        return LumForEach(LumDictGet(resources, category), report);
    };
    // Each of these lines leaves the function when a callback returned false, so the later
    // categories are dropped too.
    if (procs.font && !all(atom::Font, font)) return;
    if (procs.xobject && !all(atom::XObject, xobject)) return;
    if (procs.procSet && !all(atom::ProcSet, procSet)) return;
    if (procs.colorSpace) all(atom::ColorSpace, colorSpace);
}

void PDPageEnumResources(PDPage* page, const PDResourceEnumProcs* procs, RTWord clientData) {
    PDPageRunWithProc(page, nullptr, 0);
    EnumResources(PDPageGetLumResources(page), page, *procs, clientData);
}

RTBool PDPageEnumResourceCategory(PDPage* page, RTAtom category, LumEnumProc procedure, RTWord clientData) {
    const LumObj resources = PDPageGetLumResources(page);
    const LumObj entries = LumObjIs(resources, kLumDict) ? LumDictGet(resources, category) : LumObj();
    // A missing category counts as a complete enumeration and gives true.
    return LumObjIsNull(entries) || LumObjEnum(entries, procedure, clientData);
}

void PDFormEnumResources(PDXObject* form, const PDResourceEnumProcs* procs, RTWord clientData) {
    // This call also checks the kind of `form`, before form->page is read below.
    const LumObj resources = LumDictGet(PDXObjectGetLumObj(form), atom::Resources);
    EnumResources(resources, form->page, *procs, clientData);
}

// --- Forms and glyphs ------------------------------------------------------------------------

static LumObj ResourcesFor(LumObj owner, LumObj page) {
    // An own dictionary, even an empty one, replaces the resources of the page as a whole. The two
    // are not merged.
    const LumObj own = LumDictGetOfType(owner, atom::Resources, kLumDict);
    return LumObjIsNull(own) ? PDFindResources(page) : own;
}

void PDFormEnumPaintProc(PDXObject* form, const PDContentEnumProcs* procs, RTWord clientData) {
    const LumObj stream = PDXObjectGetLumObj(form), page = PDPageGetLumObj(form->page);
    PDEnumStreamContents(stream, ResourcesFor(stream, page), page, procs, clientData);
}

void PDFontEnumCharProcs(PDFont* font, PDCharProcEnumProc procedure, RTWord clientData) {
    if (!font) Raise(kErrorBadParameter);
    const PDFontMarks marks = PDFontGetMarks(font);
    // Without the mark from PDHandOutFont there is no page to take resources from.
    if (marks.kind != int32_t(PDObjectKind::Font)) Raise(kErrorNotAvailable);
    const LumObj dict = PDFontGetLumObj(font);
    if (LumObjIsNull(dict)) return;
    const LumObj resources = ResourcesFor(dict, marks.page);
    LumForEach(LumDictGetOfType(dict, atom::CharProcs, kLumDict), [&](LumObj name, LumObj stream) {
        PDCharProc glyph = {.stream = stream, .resources = resources, .page = marks.page};
        return LumObjIsNull(stream) || procedure(LumNameString(name), &glyph, clientData);
    });
}

void PDCharProcEnum(PDCharProc* glyph, const PDContentEnumProcs* procs, RTWord clientData) {
    // The kind is checked here, before the other fields of the glyph are read.
    const LumObj stream = PDCharProcGetLumObj(glyph);
    PDEnumStreamContents(stream, glyph->resources, glyph->page, procs, clientData);
}

LumObj PDCharProcGetLumObj(PDCharProc* glyph) {
    PDRequireKind(glyph, PDObjectKind::CharProc);
    return glyph->stream;
}
