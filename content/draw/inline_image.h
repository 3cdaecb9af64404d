// Images that are in the content itself, between BI and EI.
#pragma once

#include "content/draw/image_record.h"

// The check of BI: compiles an image with its samples. What is wrong with one is reported, and the
// content continues after it.
void PDCheckInlineImage(PDContentMachine* machine, const PDOperatorRow& row);

// Compiles a stream with a machine that has nothing yet, and returns the bytes of all its inline images;
// of a damaged one as many as could be read.
int64_t PDInlineImageCountBytes(PDContentMachine* machine, LumObj stream);

// Gets the decoded data in pieces of at most 512 bytes, until it returns false.
using PDInlineDataProc = RTBool (*)(const void* bytes, int32_t length, RTWord clientData);

struct PDInlineImageInfo {
    LumObj dict;           // for the caller to destroy
    int32_t start, behind; // where the data is in the stream
};

// For clients that read a content token by token: reads from after BI to after EI and returns how
// many bytes that were. The image's color space may be one of the resources, which can be null, as
// can the procedure. Raises what is wrong with the image, and then there is no dictionary.
VELX_API int32_t PDPageStmGetInlineImage(RTStm* stm, LumDoc* doc, LumObj resources, PDInlineDataProc data,
                                         RTWord clientData, PDInlineImageInfo* info);
