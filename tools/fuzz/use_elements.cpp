// Reads the elements, the resources and the resource tree of a page, as plug-ins and printing do.
#include "docmodel/resources/enum_resources.h"
#include "docmodel/resources/resource_tree.h"
#include "fonts/pdfont.h"
#include "tools/fuzz/use.h"

namespace {

uint8_t buffer[4096];

RTBool UseGraphic(PDGraphic* graphic) {
    FixedRect box;
    PDGraphicStateRec state;
    PDGraphicGetBBox(graphic, &box);
    PDGraphicGetState(graphic, &state, sizeof state);
    return true;
}

RTBool UseText(PDText* text, RTWord) {
    PDTextStateRec state;
    PDTextGetState(text, &state, sizeof state);
    PDTextEnum(text, GoOn, 0);
    return UseGraphic(text);
}

RTBool UsePath(PDPath* path, RTWord) {
    const PDPathEnumProcs procs = {sizeof procs, GoOn, GoOn, GoOn, GoOn, GoOn, GoOn, GoOn};
    PDPathEnum(path, &procs, 0);
    return UseGraphic(path);
}

RTBool UseInlineImage(PDInlineImage* image, RTWord) {
    PDImageAttrsRec attrs;
    TryEach([&] { PDInlineImageGetAttrs(image, &attrs, sizeof attrs); },
            [&] { PDInlineImageGetData(image, buffer, sizeof buffer); },
            [&] { PDInlineImageColorSpaceGetIndexLookup(image, buffer, sizeof buffer); });
    return UseGraphic(image);
}

const PDContentEnumProcs kElementProcs = {
    sizeof kElementProcs, UseText, UsePath, UseInlineImage, GoOn, GoOn, GoOn, GoOn, GoOn, GoOn};

RTBool UseGlyph(const char*, PDCharProc* glyph, RTWord) {
    RTIgnoreErrors([=] { PDCharProcEnum(glyph, &kElementProcs, 0); });
    return true;
}

RTBool UseFont(PDFont* font, const char*, RTWord) {
    const PDFontSectionProc ignore = [](int32_t, const uint8_t*, int32_t, RTWord) {};
    TryEach([=] { PDFontExtractEmbeddedFont(font, 0, ignore, 0); },
            [=] { PDFontEnumCharProcs(font, UseGlyph, 0); });
    return true;
}

RTBool UseXObject(PDXObject* xobject, const char*, RTWord) {
    const PDResourceEnumProcs resourceProcs = {sizeof resourceProcs, GoOn, GoOn, GoOn, GoOn};
    PDImageAttrsRec attrs;
    TryEach([&] { PDXObjectEnumFilters(xobject, GoOn, 0); },
            [&] { PDImageGetAttrs(xobject, &attrs, sizeof attrs); },
            [&] { PDImageColorSpaceGetIndexLookup(xobject, buffer, sizeof buffer); },
            [&] { PDFormEnumResources(xobject, &resourceProcs, 0); },
            [&] { PDFormEnumPaintProc(xobject, &kElementProcs, 0); });
    return true;
}

void UseResourceTree(PDPage* page) {
    const PDResTreePtr tree(PDResTreeCreate(page));
    PDResTreeAddAnnots(tree.get(), page);
    PDResTreeEnumInOrder(tree.get(), GoOn, 0);
}

} // namespace

void UseElements(PDPage* page) {
    const PDResourceEnumProcs resourceProcs = {sizeof resourceProcs, UseFont, UseXObject, GoOn, GoOn};
    TryEach([&] { PDPageEnumContents(page, &kElementProcs, 0); },
            [&] { PDPageEnumResources(page, &resourceProcs, 0); }, [&] { PDPageEnumFonts(page, GoOn, 0); },
            [&] { UseResourceTree(page); });
}
