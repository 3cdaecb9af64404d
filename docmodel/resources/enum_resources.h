// Enumerates the resources that a content stream names: fonts, including the glyphs of Type 3 fonts, images
// and forms.
//
// XObjects and glyphs are valid only during the call of their procedure, and fonts as long as their document.
// An object of the wrong kind raises kErrorNotAvailable. A missing or wrong dictionary entry raises the error
// for the expected type.
#pragma once

#include "docmodel/resources/enum_contents.h"
#include "objects/containers.h"

struct PDCharProc;
struct PDXObject;

// The callbacks that receive the resources. Each is called for all resources of one category: first `font`
// for all fonts, then `xobject` for all XObjects, and so on. A callback that is null is skipped. If a
// callback returns false, the enumeration ends.
struct PDResourceEnumProcs {
    int32_t size = sizeof(PDResourceEnumProcs);
    RTBool (*font)(PDFont* font, const char* name, RTWord clientData) = nullptr;
    RTBool (*xobject)(PDXObject* xobject, const char* name, RTWord clientData) = nullptr;
    RTBool (*procSet)(const char* name, RTWord clientData) = nullptr;
    RTBool (*colorSpace)(const char* name, RTWord clientData, LumObj space) = nullptr;
};

// Calls the procedures in `procs` for the resources of the page. Raises kContentFontMissing if a resource in
// the category Font is no font.
VELX_API void PDPageEnumResources(PDPage* page, const PDResourceEnumProcs* procs, RTWord clientData);

// Calls `procedure` for each name and its object in one category of the page's resources, such as atom::Font.
// Ends and returns false if the procedure returns false.
VELX_API RTBool PDPageEnumResourceCategory(PDPage* page, RTAtom category, LumEnumProc procedure,
                                           RTWord clientData);

// --- All XObjects --------------------------------------------------------------------------

VELX_API RTAtom PDXObjectGetSubtype(PDXObject* xobject); // atom::Image, atom::Form...
VELX_API LumObj PDXObjectGetLumObj(PDXObject* xobject);
VELX_API int32_t PDXObjectGetDataLength(PDXObject* xobject); // the length of the stored data

// Passes the decoded data of the XObject to `procedure`, in pieces of at most 1024 bytes. The procedure's
// result is ignored.
using PDGetDataProc = RTBool (*)(const void* bytes, int32_t length, RTWord clientData);
VELX_API void PDXObjectGetData(PDXObject* xobject, PDGetDataProc procedure, RTWord clientData);

// Calls `procedure` for each filter of the XObject's data, in the order of decoding, until it returns false.
using PDFilterEnumProc = RTBool (*)(const char* name, LumObj parameters, RTWord clientData);
VELX_API void PDXObjectEnumFilters(PDXObject* xobject, PDFilterEnumProc procedure, RTWord clientData);

// --- Images --------------------------------------------------------------------------------

VELX_API void PDImageGetAttrs(PDXObject* image, PDImageAttrsRec* attrs, int32_t size);
// Copies the color table of an indexed image to `buffer`: PDImageAttrsRec::hival + 1 colors. Raises
// kErrorBadParameter if the color space is not Indexed with a named base, or if `size` is too small. Raises
// kErrorBadLookup if the file has too few colors.
VELX_API void PDImageColorSpaceGetIndexLookup(PDXObject* image, void* buffer, int32_t size);

// --- Forms ---------------------------------------------------------------------------------

VELX_API int32_t PDFormGetFormType(PDXObject* form);
VELX_API LumObj PDFormGetXUIDLumObj(PDXObject* form);
VELX_API void PDFormGetBBox(PDXObject* form, FixedRect* box);        // the corners as the file has them
VELX_API void PDFormGetMatrix(PDXObject* form, FixedMatrix* matrix); // raises an error if there is none

// Calls the procedures in `procs` for the form's own resources.
VELX_API void PDFormEnumResources(PDXObject* form, const PDResourceEnumProcs* procs, RTWord clientData);
// Calls the procedures in `procs` for the elements of a form, in the form's own space. The resources that
// these elements name are looked up in the form's Resources dictionary. If the form has none, they are looked
// up in the resources of the page on which the form was found. Errors in the content are raised.
VELX_API void PDFormEnumPaintProc(PDXObject* form, const PDContentEnumProcs* procs, RTWord clientData);

// --- Glyphs of Type 3 fonts ------------------------------------------------------------------

// Calls `procedure` for each glyph of `font`, a Type 3 font, until it returns false. Raises
// kErrorNotAvailable if the font does not come from PDResourceEnumProcs, PDTextEnum or PDTextGetState.
using PDCharProcEnumProc = RTBool (*)(const char* name, PDCharProc* glyph, RTWord clientData);
VELX_API void PDFontEnumCharProcs(PDFont* font, PDCharProcEnumProc procedure, RTWord clientData);

// Calls the procedures in `procs` for the elements of a glyph. The resources that these elements name are
// looked up in the font's Resources dictionary. If the font has none, they are looked up in the resources of
// the page on which the font was found.
VELX_API void PDCharProcEnum(PDCharProc* glyph, const PDContentEnumProcs* procs, RTWord clientData);
VELX_API LumObj PDCharProcGetLumObj(PDCharProc* glyph);
