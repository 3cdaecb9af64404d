// Opens the filters that a dictionary names, as a stack of streams.
//
// The functions that open filters return the topmost stream, or `bottom` itself if there are no filters. They
// return null if the parameter of a run-length encoder is not an integer. If they fail, `bottom` stays open.
// An unknown filter name raises kErrorUnknownFilter.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

#include <initializer_list>

// Returns the index of a filter in kFilters (filter_chain.cpp). `name` is its full or abbreviated name.
VELX_API int32_t RTFilterKind(RTAtom name);
VELX_API RTBool RTFilterTakesDecodeParams(RTAtom name);

// Opens filters on top of the stream `bottom`, for decoding if `decode` is set, otherwise for encoding.
// Returns the topmost stream. `filter` is a name or an array of names. `params` is a dictionary, an array of
// dictionaries and nulls, or null.
VELX_API RTStm* LumOpenFilterChain(LumObj filter, LumObj params, RTBool decode, RTStm* bottom);

// Opens the filters of a stream or an inline image, on top of the stream `bottom`. The filters decode the
// data if `decode` is set, and encode it otherwise. Returns the topmost stream, which is `bottom` if there
// are no filters.
//
// `streamOrDict` is the stream object, or the dictionary of the stream or inline image. Its entry Filter
// names the filters. In an inline image, the short name of this entry is F. If `params` is null, the
// parameters of the filters come from the dictionary, too.
VELX_API RTStm* LumStreamOpenDecodeChain(LumObj streamOrDict, LumObj params, RTBool decode, RTStm* bottom);

// Opens the filters for stream data in an external file, on top of the stream `bottom`. The dictionary names
// these filters under FFilter instead of Filter. The filters decode the data if `decode` is set, and encode
// it otherwise. Returns the topmost stream, which is `bottom` if there are no filters. If `params` is null,
// the parameters come from the dictionary, too.
RTStm* LumStreamOpenFileFilterChain(LumObj streamOrDict, LumObj params, RTBool decode, RTStm* bottom);

// Returns the value of a Filter entry for the filters `names`: a name, or a new array of names.
LumObj LumNewFilterValue(LumDoc* doc, std::initializer_list<RTAtom> names);
