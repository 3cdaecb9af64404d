// Stacks of stream filters, as a dictionary names them.
//
// This is the only place that reads filter parameters from dictionaries; the codecs get
// plain records.
//
// Every function takes `decode` (else: encode) and the stream at the bottom, and returns
// the stream on top, which is the bottom itself when there is no filter. On failure the
// filters already there are closed and the bottom stays open. An unknown filter name
// raises kErrorUnknownFilter.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

#include <initializer_list>

// By full or abbreviated name. The number of a filter is its place in kFilters.
VELX_API int32_t RTFilterKind(RTAtom name);
VELX_API RTBool RTFilterTakesDecodeParams(RTAtom name);

// `filter` is a name or an array of names, `params` a dictionary, an array of dictionaries
// and nulls, or null.
VELX_API RTStm* LumOpenFilterChain(LumObj filter, LumObj params, RTBool decode, RTStm* bottom);

// By the dictionary of a stream or of an inline image. Null parameters: those that the
// dictionary gives.
VELX_API RTStm* LumStreamOpenDecodeChain(LumObj streamOrDict, LumObj params, RTBool decode, RTStm* bottom);

// The same for stream data in an outside file.
RTStm* LumStreamOpenFileFilterChain(LumObj streamOrDict, LumObj params, RTBool decode, RTStm* bottom);

// What to store under Filter: one name, or a new array of names.
LumObj LumNewFilterValue(LumDoc* doc, std::initializer_list<RTAtom> names);
