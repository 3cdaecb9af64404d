// The resources that the names in a content stream refer to: fonts, including the glyphs of Type 3 fonts,
// images and forms.
//
// XObjects and glyphs live while their procedure is called; fonts as long as their document. Objects of
// the wrong kind raise kErrorNotAvailable, entries that are missing or of the wrong type the type error.
#pragma once

#include "docmodel/resources/enum_contents.h"
#include "objects/containers.h"

struct PDCharProc;
struct PDXObject;

// In this order, each until one returns false. Null ones are skipped.
struct PDResourceEnumProcs {
    int32_t size = sizeof(PDResourceEnumProcs);
    RTBool (*font)(PDFont* font, const char* name, RTWord clientData) = nullptr;
    RTBool (*xobject)(PDXObject* xobject, const char* name, RTWord clientData) = nullptr;
    RTBool (*procSet)(const char* name, RTWord clientData) = nullptr;
    RTBool (*colorSpace)(const char* name, RTWord clientData, LumObj space) = nullptr;
};

// A name that does not refer to a font raises kContentFontMissing.
VELX_API void PDPageEnumResources(PDPage* page, const PDResourceEnumProcs* procs, RTWord clientData);

// The names of one category with what they stand for, such as atom::Font. True without such resources.
VELX_API RTBool PDPageEnumResourceCategory(PDPage* page, RTAtom category, LumEnumProc procedure,
                                           RTWord clientData);

// --- All XObjects --------------------------------------------------------------------------

VELX_API RTAtom PDXObjectGetSubtype(PDXObject* xobject); // atom::Image, atom::Form...
VELX_API LumObj PDXObjectGetLumObj(PDXObject* xobject);
VELX_API int32_t PDXObjectGetDataLength(PDXObject* xobject); // as it is stored

// All of the decoded data, in pieces of 1024 bytes, whatever the procedure returns.
using PDGetDataProc = RTBool (*)(const void* bytes, int32_t length, RTWord clientData);
VELX_API void PDXObjectGetData(PDXObject* xobject, PDGetDataProc procedure, RTWord clientData);

// In the order of decoding, until the procedure returns false.
using PDFilterEnumProc = RTBool (*)(const char* name, LumObj parameters, RTWord clientData);
VELX_API void PDXObjectEnumFilters(PDXObject* xobject, PDFilterEnumProc procedure, RTWord clientData);

// --- Images --------------------------------------------------------------------------------

VELX_API void PDImageGetAttrs(PDXObject* image, PDImageAttrsRec* attrs, int32_t size);
// hival + 1 colors. Raises kErrorBadParameter unless the space is Indexed, on a base that is a name;
// kErrorBadLookup when the table has another length.
VELX_API void PDImageColorSpaceGetIndexLookup(PDXObject* image, void* buffer, int32_t size);

// --- Forms ---------------------------------------------------------------------------------

VELX_API int32_t PDFormGetFormType(PDXObject* form);
VELX_API LumObj PDFormGetXUIDLumObj(PDXObject* form);
VELX_API void PDFormGetBBox(PDXObject* form, FixedRect* box);        // its corners as they are written
VELX_API void PDFormGetMatrix(PDXObject* form, FixedMatrix* matrix); // raises when it has none

// Its own resources; there may be none.
VELX_API void PDFormEnumResources(PDXObject* form, const PDResourceEnumProcs* procs, RTWord clientData);
// In the form's own space, with its resources or else those of the page. Whatever is wrong with the
// content is raised.
VELX_API void PDFormEnumPaintProc(PDXObject* form, const PDContentEnumProcs* procs, RTWord clientData);

// --- Glyphs of Type 3 fonts ------------------------------------------------------------------

// For a font that came from resources or text.
using PDCharProcEnumProc = RTBool (*)(const char* name, PDCharProc* glyph, RTWord clientData);
VELX_API void PDFontEnumCharProcs(PDFont* font, PDCharProcEnumProc procedure, RTWord clientData);

// As for a form; the resources are those of the font, or else of the page.
VELX_API void PDCharProcEnum(PDCharProc* glyph, const PDContentEnumProcs* procs, RTWord clientData);
VELX_API LumObj PDCharProcGetLumObj(PDCharProc* glyph);
