// The records behind the objects that enumerations hand out.
//
// Each record begins with its kind, so that wrong objects are detected.
// Internal to docmodel.
#pragma once

#include "content/content_api.h"
#include "docmodel/resources/enum_resources.h"

#include <cstring>

enum class PDObjectKind : int32_t {
    Text = 0,
    Path = 1,
    InlineImage = 3,
    Font = 10,
    XObject = 11,
    CharProc = 14
};

struct PDGraphic {
    PDObjectKind kind;
    PDElementKind elementKind;
    PDContentMachine* machine;
    int32_t element;
    LumObj page;
};

struct PDXObject {
    PDObjectKind kind = PDObjectKind::XObject;
    LumObj stream;
    PDPage* page; // the page whose resources led to the XObject
};

struct PDCharProc {
    PDObjectKind kind = PDObjectKind::CharProc;
    LumObj stream;
    LumObj resources; // for running the glyph procedure
    LumObj page;
};

// Returns the kind of `object`, which must point to one of the records in this file.
inline PDObjectKind PDKindOf(const void* object) {
    if (!object) Raise(kErrorBadParameter);
    PDObjectKind kind;
    memcpy(&kind, object, sizeof kind);
    return kind;
}

inline void PDRequireKind(const void* object, PDObjectKind kind) {
    if (PDKindOf(object) != kind) Raise(kErrorNotAvailable);
}

template <class Record> void PDRequireRoom(const Record*, int32_t size) {
    if (size < int32_t(sizeof(Record))) Raise(kErrorBadParameter);
}

// Marks `font` as one that comes from an enumeration of `page`. PDFontEnumCharProcs accepts only marked
// fonts.
PDFont* PDHandOutFont(PDFont* font, LumObj page);

// Calls the procedures in `procs` for the elements of `stream`, which is a form or the procedure of a Type 3
// glyph. `page` is the dictionary of the page to which `stream` belongs.
void PDEnumStreamContents(LumObj stream, LumObj resources, LumObj page, const PDContentEnumProcs* procs,
                          RTWord clientData);
