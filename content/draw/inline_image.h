// Images that are in the page content itself, between the operators BI and EI.
#pragma once

#include "content/draw/image_record.h"

// The check procedure of the operator BI. Reads an inline image with its samples, adds the image to the
// display list, and reports what is wrong with it.
void PDCheckInlineImage(PDContentMachine* machine, const PDOperatorRow& row);

// Compiles a stream, and returns the number of bytes in all its inline images. `machine` must be new.
int64_t PDInlineImageCountBytes(PDContentMachine* machine, LumObj stream);

// Called for each piece of an image's decoded samples, until it returns false. A piece has at most 512 bytes.
using PDInlineDataProc = RTBool (*)(const void* bytes, int32_t length, RTWord clientData);

struct PDInlineImageInfo {
    LumObj dict;           // the dictionary of the image, which the caller must destroy
    int32_t start, behind; // the offsets of the start and the end of the data in the stream
};

// Reads an inline image for clients that read the content token by token. The position of `stm` must be
// behind the operator BI. Afterwards it is behind EI. Returns the number of bytes read. The color space may
// be one of `resources`. `resources` and `data` may be null. After an error, `info` has no dictionary.
VELX_API int32_t PDPageStmGetInlineImage(RTStm* stm, LumDoc* doc, LumObj resources, PDInlineDataProc data,
                                         RTWord clientData, PDInlineImageInfo* info);
