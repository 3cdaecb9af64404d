// The records behind the objects that enumerations hand out.
//
// Each begins with its kind, so that a handle of the wrong kind is detected.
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
    PDPage* page; // whose resources led to it
};

struct PDCharProc {
    PDObjectKind kind = PDObjectKind::CharProc;
    LumObj stream;
    LumObj resources; // to run it with
    LumObj page;
};

// Whatever the client has passed for the object.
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

// Notes in a font that it is handed out, and for which page.
PDFont* PDHandOutFont(PDFont* font, LumObj page);

// Runs a form or a glyph procedure that was met on this page.
void PDEnumStreamContents(LumObj stream, LumObj resources, LumObj page, const PDContentEnumProcs* procs,
                          RTWord clientData);
